import { Loaded } from '@/core/loaded'
import { Screen } from '@/core/screen'
import { carryOut } from '@/ui/carryOut'
import type { OpenIncident } from '../incident'

/** A part of the incident's page in which people change something. */
export abstract class Panel extends Screen {
  /** What the server is working on; nobody can ask for it twice. */
  busy: string[] = []

  constructor(protected readonly incident: () => OpenIncident) {
    super()
  }

  isBusy(what: unknown): boolean {
    return this.busy.includes(String(what))
  }

  /** Does something, or says why it could not be done. Resolves with whether it was. */
  protected async act(what: unknown, work: () => Promise<unknown>, renew?: () => unknown): Promise<boolean> {
    const name = String(what)
    if (this.isBusy(name)) return false
    this.busy.push(name)
    const isDone = await carryOut(work, renew)
    this.busy = this.busy.filter((other) => other !== name)
    return isDone
  }

  /** The same for what changes the incident: the page then shows how it is now. */
  protected change(what: unknown, work: () => Promise<unknown>): Promise<boolean> {
    return this.act(what, work, this.incident().reload)
  }
}

/** Rows that came with the incident, for the list that shows them. */
export function rowsThere<Row>(rows: Row[] = []): Loaded<Row[]> {
  return Object.assign(new Loaded(async () => rows), { value: rows, state: 'there' as const })
}
