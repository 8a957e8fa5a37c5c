/** All of an answer. `onMove` hears of each part that comes in. */
export async function contentOf(answer: Response, onMove: () => void): Promise<Blob> {
  const parts: BlobPart[] = []
  const reader = answer.body?.getReader()
  for (let next = await reader?.read(); next && !next.done; next = await reader?.read()) {
    onMove()
    parts.push(next.value)
  }
  return new Blob(parts, { type: answer.headers.get('content-type') ?? '' })
}

export function isJSON(answer: Response): boolean {
  return answer.headers.get('content-type')?.includes('json') ?? false
}

/** Pages, data and the warnings of a script are nothing to read to people. */
export const isRaw = (text: string) => isPage(text) || /^\s*([{[]|<br\b)/i.test(text)

/** Whether a text is a whole page. Remarks and a declaration of XML may stand before it. */
export const isPage = (text: string) =>
  /^\s*<(!doctype|html|head|meta|script)\b/i.test(text.replace(/^(\s*<(!--|\?)[^]*?(--|\?)>)+/, ''))
