import papa from 'papaparse'
import { Refusal } from '../../refusal'

type Row = (string | number)[]

const signs: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
const escaped = (value: unknown) => String(value).replace(/[&<>"]/g, (sign) => signs[sign])

function xml(title: string, [names, ...rows]: Row[]): string {
  const row = (cells: Row) =>
    cells.map((cell, place) => `<value name="${escaped(names[place])}">${escaped(cell)}</value>`).join('')
  const body = rows.map((cells) => `  <row>${row(cells)}</row>\n`).join('')
  return `<?xml version="1.0" encoding="UTF-8"?>\n<table title="${escaped(title)}">\n${body}</table>\n`
}

/** A table as a file of the format that its number names: 1 CSV, 2 XML. The first row has the names of the columns. */
export function tableFile(format: string, title: string, rows: Row[]): { type: string; text: string } {
  if (format === '1') return { type: 'text/csv; charset=utf-8', text: papa.unparse(rows) }
  if (format === '2') return { type: 'application/xml; charset=utf-8', text: xml(title, rows) }
  throw new Refusal(422, 'There is no such format.')
}
