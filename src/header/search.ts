import { reactive } from 'vue'
import { address, constanObject } from '@/core/addresses'
import { listOf, same } from '@/core/compare'
import { failureText } from '@/core/failure'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { label } from '@/core/labels'
import { Latest } from '@/core/latest'
import { Loaded } from '@/core/loaded'
import { modules } from '@/core/modules'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { permission } from '@/core/rights'
import type { FoundRow, SearchAnswer } from '@/elements/header/searchAnswer'
import { IncidentReport } from '@/shared/registers/incidents/incidentReport'
import { onNotificationGCM } from '@/shared/application/messages/receive'
import { atReport } from '@/shared/application/navigation/home'
import { placeOf, roleOf } from '@/shared/application/navigation/modules'
import { canOpenRecord } from '@/shared/application/navigation/openRecord'
import { router } from '@/shared/application/navigation/router'
import { searchView } from '@/shared/search/searchView'

/** What can be found, by the names that the server gives the modules, with what a group of it is called. */
const foundKinds: Record<string, [module: Id, title: string] | undefined> = {
  incident: [modules.incidentReport, 'Incidents'],
  offender: [modules.offender, 'Offenders'],
  vehicle: [modules.vehicle, 'Vehicles'],
  victim: [modules.victimWitness, 'Victims'],
  witness: ['257w', 'Witnesses'],
  staff: ['145c', 'Staff'],
  venue: ['33c', 'Venues'],
  'In-Mail': [modules.inMail, 'Messages'],
  Notifications: [36, 'Alerts'],
  comms: [modules.comms, 'Comms'],
  document: [modules.documentsLibrary, 'Documents'],
  link: [modules.linksManager, 'Links'],
  faq: [modules.faqManager, 'FAQs'],
}

/** How a group of what was found is shown. */
export function headingOf(module: string): { title: string; icon: string } {
  const [id, title] = foundKinds[module] ?? ['', module]
  const role = same(id, 36) ? 'alertNotification' : roleOf(id)
  return { title, icon: (role && placeOf(role)?.icon) ?? 'label' }
}

const moduleOf = ({ module = '' }: FoundRow) => foundKinds[module]?.[0] ?? ''

export const iconOf = ({ module = 'incident' }: FoundRow) => headingOf(module).icon

/** What was found: an incident says nothing of its module. */
function recordOf(found: FoundRow): FoundRow {
  return found.module ? found : { ...found, module: 'incident', id: found.inc_id }
}

const MOST_RECENT = 10

/** The search of the whole application. */
class HeaderSearch {
  /** What was looked for in all modules; its results take the place of the screen. */
  headerSearchText = ''
  showSearchResults = false
  recentSearches = keys.read<FoundRow[]>('recentSearches') ?? []
  readonly searchResults = new Loaded<FoundRow[]>((signal) =>
    this.findEverywhere(this.headerSearchText, signal),
  )
  private readonly searches = new Latest()

  constructor() {
    const search = reactive(this) as this
    // Whatever opens is to be seen.
    router.afterEach(() => search.cancelSearch())
    return search
  }

  get placeholder(): string {
    return `${label('app_common', 3454, 'Search')} ${label('app_common', 2309)}`.trim()
  }

  /** The incidents that fit a text, the newest first. A newer search ends an older one. */
  searchIncidents(name: string): Promise<SearchAnswer> {
    const search = { country: 0, region: 0, zone: 0, venue: 0, name }
    return this.searches.run((signal) =>
      IncidentReport.getIncidentReportList(0, {}, 1, { search }, signal).then(
        ({ data }) => {
          const rows = listOf(data)
          if (rows.length) return { status: 'success', title: 'Incidents', data: rows }
          return this.findOthers(name, signal)
        },
        (failure) => ({ status: 'error', data: failureText(failure) }),
      ),
    )
  }

  /** Where no incident fits, people, plates or messages may. */
  private async findOthers(name: string, signal: AbortSignal): Promise<SearchAnswer> {
    // Without an answer the search of everything is still offered below.
    const rows = atReport() ? [] : await this.findEverywhere(name, signal).catch(() => [])
    return {
      status: 'success',
      title: 'No incident, but these fit',
      data: rows.length ? rows : 'No incident fits this.',
    }
  }

  /** Looks through all modules. */
  async searchTextUpdated(text: string): Promise<void> {
    if (text !== this.headerSearchText) this.searchResults.value = undefined
    this.headerSearchText = text
    this.showSearchResults = true
    await this.searchResults.refresh()
  }

  private async findEverywhere(text: string, signal: AbortSignal): Promise<FoundRow[]> {
    const { family, filters } = searchView.value
    const url = address(constanObject.centralizedSearch, {
      'search[name]': text,
      module: filters && family,
    })
    const { data } = await webRequestObject.postRequest<{ data: FoundRow[] }>(
      'GET',
      url,
      null,
      WebRequestType.HEADER_SEARCH,
      { signal },
    )
    return listOf(data)
  }

  /** Back to the screen. */
  cancelSearch(): void {
    this.showSearchResults = false
  }

  /** Whether there is a screen for what was found. */
  opens(found: FoundRow): boolean {
    const record = recordOf(found)
    return canOpenRecord(moduleOf(record), record.id ?? '')
  }

  /** Opens what was found, and remembers it. */
  async viewAction(found: FoundRow): Promise<void> {
    const record = recordOf(found)
    const others = this.recentSearches.filter(
      ({ id, module }) => !same(id, record.id) || module !== record.module,
    )
    this.recentSearches = [record, ...others].slice(0, MOST_RECENT)
    keys.write('recentSearches', this.recentSearches)
    this.cancelSearch()
    await onNotificationGCM({ modid: String(moduleOf(record)), id: String(record.id) })
  }
}

export const headerSearch = new HeaderSearch()

/** Those who may only add reports have nothing to search. */
export const seesSearch = () => !same(permission('incidentReport'), 6)
