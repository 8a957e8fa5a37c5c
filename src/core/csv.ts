import papa from 'papaparse'

/** A CSV file begins with it, so that spreadsheets read it as UTF-8. */
export const CSV_BEGIN = '\ufeff'

/**
 * What a spreadsheet would take for a formula stays a text behind an apostrophe, also where its cell has several lines. One
 * that stood there already gets another, so that reading takes away no more than was added.
 */
export const csvRows = (rows: unknown[][]) => papa.unparse(rows, { escapeFormulae: /^'*[=+\-@\t\r\n]/ })

/** A cell as it was before it became part of a file. */
export const readCell = (cell: string) => cell.replace(/^'(?='*[=+\-@\t\r\n])/, '')
