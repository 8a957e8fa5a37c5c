const NOT_ENTERED = '<b>Not Entered</b>'

/** A text of a stored record as its form edits it: some servers mark what is missing, and write "&" as "&amp;". */
export function editedText(text: unknown): string {
  if (text == null || text === NOT_ENTERED) return ''
  return String(text).replaceAll('&amp;', '&').replaceAll('&lt;', '<').replaceAll('&gt;', '>')
}
