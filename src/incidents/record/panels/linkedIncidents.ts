/*
 * Looks for incidents by a typed reference and keeps the links of the open one. Typing goes
 * through search, which stores the text and refreshes the results once it is long enough. Linking
 * and unlinking run through the panel's change, so the rows are not edited here but read from the
 * record that is loaded afterwards.
 */
import { address, constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { Sent } from '@/shared/forms/entries/entry'
import type { JoinedIncident } from '@/shared/registers/incidents/details'
import { IncidentReport, type FoundIncident } from '@/shared/registers/incidents/incidentReport'
import { tell } from '@/ui/notices'
import { mayLink } from '../incident'
import { Panel } from './panel'

const SHORTEST = 3

/** The other incident of a link: the server has its id under one of two names. */
export const otherOf = ({ linked_inc, inc_id }: JoinedIncident): Id => linked_inc ?? inc_id ?? 0

/** The incidents that belong to this one: finding, linking and unlinking them. */
export class LinkedIncidents extends Panel {
  /** What was typed of a reference. */
  reference = ''
  /**
   * The loader takes no text of its own: it reads the reference at the moment it runs, so search
   * has to store the text before it refreshes.
   */
  readonly found = new Loaded((signal) => this.find(signal))

  get rows(): JoinedIncident[] {
    return this.incident().record.linked_incident ?? []
  }

  get mayLink(): boolean {
    return mayLink(this.incident().record)
  }

  /** Nothing is looked for until three letters or digits stand there. */
  get isSearching(): boolean {
    // Signs don't count: “IR-” leaves two characters and is too short, “IR-2” leaves three and is
    // looked for.
    return this.reference.replace(/[^0-9a-z]/gi, '').length >= SHORTEST
  }

  /**
   * Text that is too short leaves the earlier results as they are, so whoever shows them has to
   * ask isSearching as well.
   */
  async search(text: string): Promise<void> {
    this.reference = text
    if (this.isSearching) await this.found.refresh()
  }

  /**
   * The open incident is taken out of the results, so that it is not offered as a link to itself.
   */
  private async find(signal: AbortSignal): Promise<FoundIncident[]> {
    const data = await IncidentReport.getIncidentRefList(this.reference, signal)
    return data.filter(({ incId }) => !same(incId, this.incident().id))
  }

  isLinked(id: Id): boolean {
    return this.rows.some((row) => same(otherOf(row), id))
  }

  /**
   * The other incident's id is the busy name here and in unlink, so the same incident can't be
   * linked and unlinked at once. The second call gives up without a request.
   */
  async link(id: Id): Promise<void> {
    const { id: own } = this.incident()
    const typed = this.reference
    const isLinked = await this.change(id, async () => {
      const url = address(constanObject.INCIDENT_LINK, own)
      const link = { link_inc_id: id, ...Sent.once() }
      await webRequestObject.postRequest('POST', url, link, WebRequestType.INCIDENT_LINK)
      tell('The incidents are linked.', 'success')
    })
    // The field is emptied only if it still holds what stood there at the press. Text typed while
    // the request ran is kept, and so is the reference after a failure.
    if (isLinked && this.reference === typed) this.reference = ''
  }

  async unlink(row: JoinedIncident): Promise<void> {
    const { id: own } = this.incident()
    const other = otherOf(row)
    await this.change(other, async () => {
      const url = address(constanObject.INCIDENT_UNLINK, own, other)
      await webRequestObject.postRequest('DELETE', url, null, 'unlinkIncident')
      tell(`${row.reference_no ?? 'The incident'} is no longer linked.`, 'success')
    })
  }
}
