import { reactive } from 'vue'
import { address, constanObject } from '@/core/addresses'
import { modules } from '@/core/modules'
import { fetchJson } from '@/shared/search/rows/requests'

/** How many notes incidents have; the service is asked once for each that somebody sees. */
export class NoteCounts {
  private readonly texts = reactive(new Map<string, string>())
  private asked = new Set<string>()

  of(incident: unknown): string {
    const id = String(incident)
    if (!this.asked.has(id)) {
      this.asked.add(id)
      void this.ask(id)
    }
    return this.texts.get(id) ?? 'Loading...'
  }

  /** Asks anew for whatever is shown. */
  refresh(): void {
    this.asked = new Set()
    this.texts.clear()
  }

  private async ask(id: string): Promise<void> {
    const { asked } = this
    const url = address(constanObject.GetCommsDetails, modules.incidentReport, id)
    const answer = await fetchJson<{ data?: { list_data?: unknown[] } }>(url).catch(() => undefined)
    if (asked === this.asked) this.texts.set(id, String(answer?.data?.list_data?.length ?? '-'))
  }
}
