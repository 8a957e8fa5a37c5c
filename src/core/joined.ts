import { present } from './clock'
import type { RowPage } from './loaded'
import { inTime } from './patience'

/** Parts of one list all hear when it was begun, so that "today" means the same in each. */
type Load<Row> = (start: number, limit: number, signal: AbortSignal, began: Date) => Promise<RowPage<Row>>

/** As many known rows are asked for again: that they come shows that nothing is passed over behind them. */
const OVERLAP = 5

/**
 * Reads a list in parts while it changes. Services know rows only by their places, and these move whenever a row comes
 * or goes in front of them. Here they are known by their ids, so that each one that stays in the list comes once. The
 * places that are asked for are those at which the rows are shown. Who starts anew takes a new one.
 */
export class JoinedRows<Row> {
  /** By the places at which they are shown. */
  private ids: unknown[] = []
  private places = new Map<unknown, number>()
  /** How much further down the service has the rows than they are shown. */
  private shift = 0
  private reading: Promise<unknown> = Promise.resolve()
  private readonly began = present()

  constructor(private readonly load: Load<Row>) {}

  /** Rows behind or in front of others that are known join these; all others come from where the service has them. */
  read(start: number, limit: number, signal: AbortSignal): Promise<RowPage<Row>> {
    const read = async () => {
      signal.throwIfAborted()
      if (start && start - 1 in this.ids) return this.behind(start, limit, signal)
      if (start && start + limit in this.ids) return this.inFront(start, limit, signal)
      return this.keep(start, await this.load(Math.max(0, start + this.shift), limit, signal, this.began))
    }
    // Each part has to know those that were asked for before, unless the server doesn't answer to one.
    const page = inTime(this.reading).then(read, read)
    this.reading = page
    return page
  }

  private async behind(start: number, limit: number, signal: AbortSignal): Promise<RowPage<Row>> {
    const found: { row: Row; place: number }[] = []
    const taken = new Set<unknown>()
    const isKnown = (id: unknown) => this.placeOf(id) < start || taken.has(id)
    let at = start + this.shift
    let overlap = OVERLAP
    let back = limit
    for (;;) {
      const from = Math.max(0, at - overlap)
      const asked = limit - found.length + OVERLAP
      const page = await this.load(from, asked, signal, this.began)
      const ids = page.rows.map((row) => idOf(row, page))
      const { seam, joins } = seamIn(ids.map(isKnown))
      if (!joins && overlap && from && ids.length) {
        at = from - back
        back *= 2
        continue
      }
      const before = found.length
      for (let index = seam; index < ids.length; index++) {
        if (isKnown(ids[index])) continue
        taken.add(ids[index])
        found.push({ row: page.rows[index], place: from + index })
      }
      at = from + ids.length
      // A service may give fewer at once than were asked for, and none of them new.
      overlap = found.length > before ? OVERLAP : 0
      const ended = !ids.length || at >= (page.total ?? (ids.length < asked ? at : Infinity))
      if (found.length < limit && !ended) continue
      const next = found.splice(limit)[0]?.place ?? at
      this.shift = next - start - found.length
      return this.keep(start, { ...page, rows: found.map(({ row }) => row) })
    }
  }

  private async inFront(start: number, limit: number, signal: AbortSignal): Promise<RowPage<Row>> {
    const usual = this.shift
    for (;;) {
      const from = Math.max(0, start + this.shift)
      const page = await this.load(from, limit + OVERLAP, signal, this.began)
      const seam = page.rows.findIndex((row) => this.placeOf(idOf(row, page)) >= start + limit)
      if (seam === limit || (seam >= 0 && seam < limit && !from)) {
        return this.keep(start, { ...page, rows: page.rows.slice(0, limit) })
      }
      if (seam < 0 && page.rows.length < limit + OVERLAP) {
        // None of them is left.
        this.shift = usual
        return this.keep(start, await this.load(Math.max(0, start + usual), limit, signal, this.began))
      }
      this.shift = from - start + (seam < 0 ? limit : seam - limit)
    }
  }

  private placeOf(id: unknown): number {
    return this.places.get(id) ?? NaN
  }

  /** Answers as if nothing had changed in front of the rows. */
  private keep(start: number, page: RowPage<Row>): RowPage<Row> {
    if (page.key) {
      for (const [index, row] of page.rows.entries()) {
        this.ids[start + index] = idOf(row, page)
        this.places.set(idOf(row, page), start + index)
      }
    }
    return { ...page, total: page.total === undefined ? undefined : page.total - this.shift }
  }
}

const idOf = <Row>(row: Row, { key }: RowPage<Row>): unknown => row[key as keyof Row]

/**
 * Where the known rows in front end and the new ones begin. Some may have moved to the other side, so the most count; a
 * new one in front is likelier than a known one behind. A single known row joins nothing.
 */
export function seamIn(known: boolean[]): { seam: number; joins: boolean } {
  let [seam, most, balance] = [0, 0, 0]
  for (const [index, isKnown] of known.entries()) {
    balance += isKnown ? 2 : -1
    if (balance > most) [seam, most] = [index + 1, balance]
  }
  return { seam, joins: most > 2 }
}
