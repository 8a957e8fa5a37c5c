/** How wide a text is, in pixels. */
export type Measure = (text: string) => number

/** As much of a text as fits a width. */
function cut(text: string, width: number, measure: Measure): string {
  if (measure(text) <= width) return text
  let length = text.length - 1
  while (length > 1 && measure(`${text.slice(0, length)}…`) > width) length--
  return `${text.slice(0, length).trimEnd()}…`
}

/** A label in lines that fit a width. What has no room is cut, and `isWhole` says so. */
export function inLines(label: string, width: number, most: number, measure: Measure) {
  const lines: string[] = []
  for (const word of label.split(' ')) {
    const joined = [...lines.slice(-1), word].join(' ')
    if (lines.length && (lines.length === most || measure(joined) <= width)) lines[lines.length - 1] = joined
    else lines.push(word)
  }
  const fitting = lines.map((line) => cut(line, width, measure))
  return { lines: fitting, isWhole: fitting.every((line, index) => line === lines[index]) }
}
