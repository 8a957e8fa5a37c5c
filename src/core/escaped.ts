const signs: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

/** A text as it stands within markup. */
export const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => signs[sign])
