import { listed, readSheet, sameHeader } from '../../../src/shared/csvImport/sheet'
import { Refusal } from '../../refusal'
import type { Importer } from './column'
import type { Kind } from './kinds'

export const headerOf = ({ columns }: Kind) => Object.values(columns).map(({ name }) => name)

/** Files all records of a CSV text, or none of them when any is wrong. */
export function importCsv(importer: Importer, kind: Kind, csv: string): void {
  const { header, records, problems } = readSheet(csv)
  if (!sameHeader(header, headerOf(kind))) throw new Refusal(422, 'These are not the right columns.')
  if (problems.length) throw new Refusal(422, listed(problems))

  const attempt = (place: string, work: () => unknown) => {
    try {
      work()
    } catch (failure) {
      if (!(failure instanceof Refusal)) throw failure
      problems.push(`${place}: ${failure.error}`)
    }
  }
  importer.store.transaction(() => {
    for (const { row, cells } of records) {
      const before = problems.length
      const record: Record<string, unknown> = {}
      Object.entries(kind.columns).forEach(([field, column], place) => {
        const cell = cells[place]?.trim()
        attempt(`Row ${row}, ${column.name}`, () => {
          if (cell) record[field] = column.read(cell, importer)
          else if (column.required) throw new Refusal(422, 'this is missing.')
        })
      })
      if (problems.length === before) attempt(`Row ${row}`, () => kind.save(importer, record))
    }
    if (problems.length) throw new Refusal(422, listed(problems))
  })
}
