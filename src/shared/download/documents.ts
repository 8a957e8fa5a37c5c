import type { CacheTable } from '@/core/tables'
import { getAdvanceSearchConfig } from '../lists/offenderOptions'

/** The server's full configuration: one part for each thing that the pages keep. */
export type Parts = Record<string, unknown>

const within =
  (...path: string[]) =>
  (part: unknown) =>
    path.reduce<unknown>((value, name) => (value as Record<string, unknown> | undefined)?.[name], part)
const whole = within()

/** Which part fills which table, and what of the part is kept. */
const keeps: [part: string, table: CacheTable, kept: (part: unknown) => unknown][] = [
  ['AppMenuConfig', 'appMenuConfig', whole],
  ['AgGridConfig', 'agGridConfig', whole],
  ['dropdown_list', 'DropdownLists', whole],
  ['Listcot', 'reportCategories', whole],
  ['ListIncidentReportFieldLabels', 'ListIncidentReportFieldLabels', whole],
  ['GenerateIncidentReport', 'incidentConfig', whole],
  ['GetAllFields', 'AllFieldLabels', whole],
  ['keyholders', 'keyholders', whole],
  ['ListVictimsCategories', 'victimWitnessCatagory', whole],
  ['sos_settings', 'sosSettings', whole],
  ['listWarningMarkers', 'markers', whole],
  ['OffenderSearchConfig', 'advanceFilter', (part) => getAdvanceSearchConfig(part as Parts)],
  ['GetUserConfig', 'userInfo', whole],
  ['Listvsp', 'listSwasArea', within('SWAS', 'data')],
  ['ListPoliceandAuthority', 'ListPoliceandAuthority', within('data')],
  ['ListVenues', 'listVenues', within('data')],
  ['enable_quick_add', 'quickADD', whole],
  ['location_comments_incident_reports', 'locationComments', whole],
  ['IncidentSearchConfig', 'INCIDENT_FILTERS', within('data')],
  ['list_document_categories', 'documentCategories', whole],
  ['list_faq_categories', 'faqCategories', whole],
  ['list_link_categories', 'linkCategories', whole],
  ['list_news_categories', 'newsCategories', whole],
  ['list_video_categories', 'videoCategories', whole],
  ['listStaffCategory', 'staffCategorys', whole],
  ['listStaffLevels', 'staffAccessLevel', within('data')],
  ['ListVenueSector', 'venueSectors', whole],
  ['ListVenueCategories', 'venueCategories', within('data')],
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

/** The tables that an answer fills. A part that it leaves out keeps what the device has. */
export function documentsOf(parts: Parts): Partial<Record<CacheTable, unknown>> {
  return Object.fromEntries(
    keeps
      .map(([part, table, kept]) => [table, part in parts ? kept(parts[part]) : undefined] as const)
      .filter(([, document]) => document !== undefined),
  )
}
