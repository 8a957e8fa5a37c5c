import { listOf } from '@/core/compare'
import type { CacheTable } from '@/core/tables'
import { getAdvanceSearchConfig } from '../lists/offenderOptions'

/** The server's full configuration: one part for each thing that the pages keep. */
export type Parts = Record<string, unknown>

/** What tables hold, by their names. */
export type Documents = Partial<Record<CacheTable, unknown>>

export interface Answer {
  /** As it came: the full configuration, or one part of it. */
  content: Blob
  /** The name of that one part. */
  part?: string
}

const within =
  (...path: string[]) =>
  (part: unknown) =>
    path.reduce<unknown>((value, name) => (value as Record<string, unknown> | undefined)?.[name], part)
const whole = within()
const list =
  (...path: string[]) =>
  (part: unknown) => {
    const rows = within(...path)(part) as unknown[] | undefined
    return rows === undefined ? undefined : listOf(rows)
  }

/** Everything, with lists in the members of these names, however the server sent them. */
function withLists(...names: string[]): (part: unknown) => unknown {
  const read = (value: unknown): unknown => {
    if (!isRecord(value)) return value
    if (Array.isArray(value)) return value.map(read)
    const members = Object.entries(value).map(([name, member]) => {
      const isList = names.includes(name) && (isRecord(member) || member === '')
      return [name, read(isList ? listOf(member) : member)]
    })
    return Object.fromEntries(members)
  }
  return read
}

/** Which part fills which table, and what of the part is kept. */
const keeps: [part: string, table: CacheTable, kept: (part: unknown) => unknown][] = [
  ['AppMenuConfig', 'appMenuConfig', whole],
  ['AgGridConfig', 'agGridConfig', whole],
  ['dropdown_list', 'DropdownLists', whole],
  [
    'Listcot',
    'reportCategories',
    withLists(
      'category',
      'outcome',
      'type',
      'outcomeId',
      'typeId',
      'catId',
      'hideFields',
      'read_only_access_level',
      'assigned_swas',
      'assigned_sectors',
      'assigned_levels',
      'user_location_tracking',
    ),
  ],
  ['ListIncidentReportFieldLabels', 'ListIncidentReportFieldLabels', whole],
  [
    'GenerateIncidentReport',
    'incidentConfig',
    withLists(
      'incident_report_tabs_sequence',
      'fieldset_sequence',
      'field_sequence',
      'outcome_type_link',
      'fieldset_id',
      'fields_to_show',
      'restrict_location_data',
    ),
  ],
  ['GetAllFields', 'AllFieldLabels', whole],
  ['keyholders', 'keyholders', whole],
  ['ListVictimsCategories', 'victimWitnessCatagory', list()],
  ['sos_settings', 'sosSettings', withLists('sos_details_cot', 'options', 'slider_sos_incident')],
  ['listWarningMarkers', 'markers', whole],
  ['OffenderSearchConfig', 'advanceFilter', (part) => getAdvanceSearchConfig(part as Parts)],
  ['GetUserConfig', 'userInfo', withLists('venues_assigned', 'staffs_assigned')],
  ['Listvsp', 'listSwasArea', list('SWAS', 'data')],
  ['ListPoliceandAuthority', 'ListPoliceandAuthority', list('data')],
  ['ListVenues', 'listVenues', list('data')],
  ['enable_quick_add', 'quickADD', whole],
  ['location_comments_incident_reports', 'locationComments', whole],
  ['IncidentSearchConfig', 'INCIDENT_FILTERS', within('data')],
  ['list_document_categories', 'documentCategories', list()],
  ['list_faq_categories', 'faqCategories', list()],
  ['list_link_categories', 'linkCategories', list()],
  ['list_news_categories', 'newsCategories', list()],
  ['list_video_categories', 'videoCategories', list()],
  ['listStaffCategory', 'staffCategorys', list()],
  ['listStaffLevels', 'staffAccessLevel', within('data')],
  ['ListVenueSector', 'venueSectors', list()],
  ['ListVenueCategories', 'venueCategories', list('data')],
  ['GenerateFilters', 'countryStateVenuZoneCity', whole],
]

/** A copy without the nulls that stand where records belong: no reader of a list or menu expects one there. */
export function withoutGaps<T>(value: T): T
export function withoutGaps(value: unknown): unknown {
  if (!isRecord(value)) return value
  // In a list of texts a null holds the place of its neighbours.
  if (Array.isArray(value)) return (value.some(isRecord) ? value.filter(isThere) : value).map(withoutGaps)
  const members = Object.entries(value).filter(([, member]) => isThere(member))
  return Object.fromEntries(members.map(([name, member]) => [name, withoutGaps(member)]))
}

const isThere = (value: unknown) => value !== null
const isRecord = (value: unknown): value is object => typeof value === 'object' && isThere(value)

/** The tables that an answer fills. */
export async function documentsIn({ content, part }: Answer): Promise<Documents> {
  const document = JSON.parse(await content.text())
  const parts: Parts | undefined = part ? { [part]: document } : document.data
  if (!parts) throw new Error('The server sent none.')
  return documentsOf(withoutGaps(parts))
}

/** The tables that parts fill. A part that is left out keeps what the device has. */
export function documentsOf(parts: Parts): Documents {
  return Object.fromEntries(
    keeps
      .map(([part, table, kept]) => [table, part in parts ? kept(parts[part]) : undefined] as const)
      .filter(([, document]) => document !== undefined),
  )
}
