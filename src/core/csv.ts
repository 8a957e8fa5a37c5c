import papa from 'papaparse'

/** A CSV file begins with it, so that spreadsheets read it as UTF-8. */
export const CSV_BEGIN = '\ufeff'

/** What a spreadsheet would take for a formula stays a text, also where its cell has several lines. */
export const csvRows = (rows: unknown[][]) => papa.unparse(rows, { escapeFormulae: /^[=+\-@\t\r]/ })
