import { typedText } from '../src/core/plainText'
import { nameInRecord } from '../src/shared/forms/recordForm/fields'

/** The fields of forms that hold telephone numbers. */
const telephones = ['telephone', 'telephone_usr', 'mobile_usr', 'p_mob_usr', 'p_tph_usr', 'work_ext_usr']

/** What stands in a field of a form, whose sender may have left it out. */
export const textOf = (value: unknown) => String(value ?? '').trim()

/** What somebody entered in a field. Numbers from a phone's contacts bring signs along that nobody sees. */
export const enteredIn = (field: string, value: unknown) =>
  telephones.includes(field) ? typedText(value) : textOf(value)

/** Those of a form's fields that a request names, as somebody entered them, by the names that records have for them. */
export const enteredTexts = (
  sent: Record<string, unknown>,
  fields: readonly string[],
): Record<string, string | undefined> =>
  Object.fromEntries(
    fields
      .filter((field) => sent[field] !== undefined)
      .map((field) => [nameInRecord(field), enteredIn(field, sent[field])]),
  )

/** The moment of a query, as the database writes moments. */
export const NOW = "datetime('now', 'localtime')"
/** Of a row of `users`. */
export const fullName = "trim(first_name || ' ' || last_name)"

const signs: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', nbsp: ' ' }

export const readSigns = (markup: string) =>
  markup.replace(/&(\w+);/g, (written, name: string) => signs[name] ?? written)

/** What stands within words, too. */
const within = /^<\/?(a|b|code|del|em|font|i|ins|mark|s|small|span|strike|strong|sub|sup|u)[\s>]/i

/** Looks at each part once: nobody else is to wait for a text of 100,000 "<". */
function withoutTags(markup: string): string {
  let text = ''
  for (let from = 0; ;) {
    const start = markup.indexOf('<', from)
    const end = start < 0 ? start : markup.indexOf('>', start)
    if (end < 0) return text + markup.slice(from)
    text += markup.slice(from, start)
    if (!within.test(markup.slice(start, start + 9))) text += ' '
    from = end + 1
    const [, unread] = /^<(style|script)\b/i.exec(markup.slice(start, start + 8)) ?? []
    if (!unread) continue
    const closing = new RegExp(`</${unread}`, 'gi')
    closing.lastIndex = from
    const found = closing.exec(markup)
    if (!found) return text
    from = found.index
  }
}

/** Formatted text without its format. */
export const plain = (markup: string) =>
  readSigns(withoutTags(markup))
    .replace(/\s+/g, ' ')
    .replace(/ (?=[.,])/g, '')
    .trim()
