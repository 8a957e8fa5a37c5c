/** The moment of a query, as the database writes moments. */
export const NOW = "datetime('now', 'localtime')"
/** Of a row of `users`. */
export const fullName = "trim(first_name || ' ' || last_name)"

const signs: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', nbsp: ' ' }

export const readSigns = (markup: string) =>
  markup.replace(/&(\w+);/g, (written, name: string) => signs[name] ?? written)

/** Formatted text without its format. */
export const plain = (markup: string) =>
  readSigns(markup.replace(/<[^>]*>/g, ' '))
    .replace(/\s+/g, ' ')
    .replace(/ (?=[.,])/g, '')
    .trim()
