/*
 * Checks a whole CSV text before any of it is filed, and reads its rows into records. Cells are
 * read first; a row without problems may then be saved in a transaction that is rolled back, to
 * find refusals that only saving brings up. The same Reader serves the later filing, with an
 * importer that marks the file as taken.
 */
import { listed, readSheet, sameHeader, type Sheet } from '../../../src/shared/records/csvImport/sheet'
import { Refusal } from '../../refusal'
import type { Column, Importer } from './column'
import type { Kind } from './kinds'
import { portionsOf } from './portions'

/**
 * The order of the kind's columns is the order in the file; Reader.read matches cells to fields by
 * that same position.
 */
export const headerOf = ({ columns }: Kind) => Object.values(columns).map(({ name }) => name)

type SheetRow = Sheet['records'][number]

/** The records of a CSV text, if all of them can be filed; otherwise the refusal says what is wrong in which rows. */
export async function checkedRecords(importer: Importer, kind: Kind, csv: string): Promise<SheetRow[]> {
  const { header, records, problems } = readSheet(csv)
  if (!sameHeader(header, headerOf(kind))) throw new Refusal(422, 'These are not the right columns.')
  const reader = new Reader(importer, kind)
  const tried = new Set<string>()
  // Problems with the sheet itself are reported alone, without reading cells.
  if (!problems.length) {
    for await (const portion of portionsOf(records)) {
      for (const row of portion) problems.push(...problemsOf(row, reader, tried))
    }
  }
  if (problems.length) throw new Refusal(422, listed(problems))
  return records
}

function problemsOf({ row, cells }: SheetRow, reader: Reader, tried: Set<string>): string[] {
  const { record, problems } = reader.read(cells)
  if (problems.length) return problems.map((problem) => `Row ${row}, ${problem}`)
  const { importer, kind } = reader
  // Rows that agree in the deciding fields are tried once. If rows 2 and 9 agree and saving is
  // refused, only row 2 is named.
  const deciding = JSON.stringify(kind.decidedBy.map((field) => record[field]))
  if (!kind.decidedBy.length || tried.has(deciding)) return []
  tried.add(deciding)
  const problem = refusalOf(() => tryOut(importer, () => kind.save(importer, record)))
  return problem ? [`Row ${row}: ${problem}`] : []
}

interface Cell {
  value?: unknown
  problem?: string
}

/** Reads cells. Most texts of a column come again and again, and each is read once. */
export class Reader {
  private readonly known = new Map<string, Cell>()

  constructor(
    readonly importer: Importer,
    readonly kind: Kind,
  ) {}

  read(cells: string[]) {
    const record: Record<string, unknown> = {}
    const problems: string[] = []
    Object.entries(this.kind.columns).forEach(([field, column], place) => {
      const { value, problem } = this.cell(column, cells[place]?.trim() ?? '')
      if (problem) problems.push(`${column.name}: ${problem}`)
      else record[field] = value
    })
    return { record, problems }
  }

  private cell(column: Column, text: string): Cell {
    if (!text) return { problem: column.required ? 'this is missing.' : undefined }
    // The column belongs in the key because one text can mean different things in two columns.
    // Rows share the cached value, so saving must not alter it.
    const name = `${column.name}\n${text}`
    const known = this.known.get(name)
    if (known) return known
    const cell: Cell = {}
    // A refusal is remembered like a value; any other failure escapes before the cell is stored.
    cell.problem = refusalOf(() => (cell.value = column.read(text, this.importer)))
    this.known.set(name, cell)
    return cell
  }
}

function refusalOf(work: () => unknown): string | undefined {
  try {
    work()
    return undefined
  } catch (failure) {
    if (failure instanceof Refusal) return String(failure.error)
    throw failure
  }
}

/** Does something and undoes it again, to see whether it is refused. */
function tryOut({ store }: Importer, work: () => unknown): void {
  // Compared by identity, so a refusal thrown by the work itself still reaches the caller.
  const undo = new Error('Only tried')
  try {
    store.transaction(() => {
      work()
      throw undo
    })
  } catch (failure) {
    if (failure !== undo) throw failure
  }
}
