/** The letters that stand for somebody without a picture; a question mark for whom nobody knows. */
export function initials(name: string): string {
  const words = name.match(/\p{L}+/gu) ?? []
  if (!words.length || /^unknown$/i.test(words[0]!)) return '?'
  const last = words.length > 1 ? words.at(-1)![0] : ''
  return (words[0]![0] + last).toUpperCase()
}

/** Picks one of the grounds for faces; the same name always gets the same. */
export function faceOf(name: string): number {
  if (initials(name) === '?') return 2
  let sum = 0
  for (const letter of name) sum = (sum * 31 + letter.codePointAt(0)!) % 9973
  return [1, 3, 4][sum % 3]
}
