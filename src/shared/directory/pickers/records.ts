import { reactive } from 'vue'
import type { Id } from '@/core/ids'

/** The records that the ids of a form stand for. */
export class KnownRecords<Row extends object> {
  private readonly rows = new Map<string, Row>()

  constructor(
    private readonly fetch: (ids: Id[]) => Promise<Row[]>,
    private readonly idOf: (row: Row) => Id,
  ) {
    return reactive(this) as this
  }

  get(id: Id): Row | undefined {
    return this.rows.get(String(id))
  }

  add(rows: readonly Row[]): void {
    for (const row of rows) this.rows.set(String(this.idOf(row)), row)
  }

  /** Fetches the records that aren't known yet. */
  async learn(ids: readonly Id[]): Promise<void> {
    const unknown = ids.filter((id) => !this.get(id))
    if (unknown.length) this.add(await this.fetch(unknown))
  }
}
