import { address, constanObject } from '@/core/addresses'
import type { LabelTexts } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { position } from '@/core/position'
import { webRequestObject, type RequestOptions } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { readApart } from '@/shared/device/download/readApart'
import type { LocationRecord } from '@/shared/search/location/locations'
import { CachedList } from './cachedList'
import { getAdvanceSearchConfig } from './offenderOptions'

/** A venue as the lists for the device hold it. */
export interface StoredVenue {
  id: Id
  venue_name: string
  venue_code?: string
  venue_site_number?: string
  [field: string]: unknown
}

/** A staff member as the lists for the device hold them. */
export interface StoredStaff {
  id_usr: Id
  firstname_usr: string
  lastname_usr: string
  job_usr?: string
  [field: string]: unknown
}

/** Every venue that the user may report about. */
export const venueList = new CachedList<StoredVenue[]>('listVenues', async (options) => {
  const url = constanObject.VENUE_LIST
  return (await get<{ data: StoredVenue[] }>(url, WebRequestType.VENUE_LIST, options)).data
})

/** What the form for incidents is made of. Screens that lead there make sure that the device has it. */
export const incidentConfiguration = new CachedList<object>('incidentConfig', (options) =>
  get(constanObject.GENERATE_INCIDENT_REPORT, WebRequestType.INCIDENT_CONFIG, options),
)

/** The organisation's rules for civil recovery. Until they have come once, screens go by the general ones. */
export const civilRecoveryRules = new CachedList<object>('civilRecoveryConfig', async () => {
  const url = address(constanObject.CONFIGURATION, 'civil-recovery')
  return (await get<{ data: object }>(url, WebRequestType.INCIDENT_CONFIG)).data
})

/** The staff who can be linked to a report or written to. */
export const linkedStaffList = new CachedList<StoredStaff[]>('linkedStaffList', async (options) => {
  const url = constanObject.LinkedStaffMember
  return (await get<{ data: StoredStaff[] }>(url, WebRequestType.LinkedStaffMember, options, {})).data
})

/** The choices of offender forms and filters; once stored, `configuration.get('advanceFilter')` has them at once. */
export const offenderOptions = new CachedList('advanceFilter', async () => {
  const url = constanObject.SEARCH_CINFIG_URL
  const answer = await get<{ data: Record<string, unknown> }>(url, WebRequestType.OFFENDER_SEARCH)
  return getAdvanceSearchConfig(answer.data)
})

/**
 * Countries, regions, zones, venues and the other choices of location filters, with the user's preselection, which
 * depends on where the device is.
 */
export const filterPreselection = new CachedList<LocationRecord>(
  'countryStateVenuZoneCity',
  async (options) => {
    // To about a kilometre: whoever opens the application at the same place asks only whether something has changed.
    const [latitude, longitude] = [position.latitude, position.longitude].map((degrees) =>
      degrees === '' ? '' : degrees.toFixed(2),
    )
    const url = address(constanObject.FILTER_DATA, { latitude, longitude })
    const content = await webRequestObject.getKeptDocument(url, WebRequestType.FilterData, options)
    const documents = await readApart({ content, part: 'GenerateFilters' })
    return documents.countryStateVenuZoneCity as LocationRecord
  },
)

/** The organisation's texts. Once stored, `label` has them; the main page makes sure of it when it opens. */
export const fieldLabels = new CachedList<LabelTexts>('AllFieldLabels', (options) =>
  get(constanObject.GetAllFieldLabels, WebRequestType.LinkedStaffMember, options, {}),
)

export const incidentFieldLabels = new CachedList<{ data: LabelTexts[string] }>(
  'ListIncidentReportFieldLabels',
  (options) => get(constanObject.ListIncidentReportFieldLabels, WebRequestType.FilterData, options),
)

function get<Answer>(
  url: string,
  requestType: number,
  options?: RequestOptions,
  parameters?: object,
): Promise<Answer> {
  return webRequestObject.postRequest<Answer>('GET', url, parameters, requestType, options)
}
