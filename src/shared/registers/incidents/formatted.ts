/** What people type may hold a "<" too; only these are meant as formatting. */
export const isFormatted = (text: string) =>
  /<(\/(a|b|div|em|i|li|ol|p|span|strong|u|ul)|br)\b[^<>]*>/i.test(text)

/** Whether the formatting says where lines end; otherwise they end where somebody ended them. */
export const hasLines = (text: string) => /<(br|div|li|p)\b/i.test(text)
