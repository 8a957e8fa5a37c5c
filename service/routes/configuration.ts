import { settings } from '../data/settings'
import { dropdowns, victimCategories, warningMarkers } from '../data/choices'
import { widgets } from '../data/widgets'
import { classification } from '../configuration/classification'
import {
  incidentSearch,
  offenderSearch,
  resourceCategoryList,
  resourceKinds,
  staffCategoryList,
  staffLevels,
} from '../configuration/choices'
import { incidentColumns } from '../configuration/columns'
import { incidentLabels, labelsOf } from '../configuration/labels'
import { menuConfiguration } from '../configuration/menu'
import { areasOf, policeForcesOf, sectorsOf, venueCategoriesOf, venueList } from '../configuration/places'
import { quickAddTypes } from '../configuration/quickAdd'
import { keyholderList } from '../configuration/staff'
import { userRecord } from '../configuration/user'
import { jsonOf, sendJson } from '../cached'
import type { Service } from '../server'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'

export default function routes(app: Service): void {
  const { store } = app

  app.get('/api/v1/GetAllConfig', async (request, reply) => {
    const { date, refresh } = request.input
    if (!refresh && unchangedSince(store, request.user.organisation, date)) return { data: 1 }
    return sendJson(reply, jsonOf({ data: jsonOf(fullConfiguration(store, request.user)) }))
  })

  /** Documents that can also be had one by one, in `data`. */
  const documents: Record<string, (user: SignedIn) => unknown> = {
    GetAppMenuConfig: (user) => menuConfiguration(store, user),
    GetUserConfig: (user) => userRecord(store, user),
    OffenderSearchConfig: () => offenderSearch,
    ListPoliceandAuthority: (user) => policeForcesOf(store, user),
    listStaffLevels: () => staffLevels,
    listWarningMarkers: () => warningMarkers,
    ListVictimsCategories: () => victimCategories,
    ListWitnessCategories: () => victimCategories,
    listDashboardWidgets: () => widgets,
    ...Object.fromEntries(
      resourceKinds.map((kind) => [`list-${kind}-categories`, () => resourceCategoryList(kind)]),
    ),
  }
  for (const [path, document] of Object.entries(documents)) {
    app.get(`/api/v1/${path}`, async (request) => ({ data: document(request.user) }))
  }

  app.get('/api/v1/Listcot', async (request) => classification(store, request.user))
  app.get('/api/v1/Listvsp', async (request) => ({ SWAS: { data: areasOf(store, request.user) } }))
  app.get('/api/v1/GetAllFieldLabels', async (request) => labelsOf(store, request.user))
  app.get('/api/v1/ListIncidentReportFieldLabels', async (request) => ({
    data: incidentLabels(store, request.user),
  }))
  app.get('/api/v1/listStaffCategories', async (request) => staffCategoryList(store, request.user))
  app.get('/api/v1/GenerateIncidentReport', async (request, reply) =>
    sendJson(reply, incidentForm(store, request.user)),
  )
  app.get('/api/v1/GenerateDynamicQuestions', async (request, reply) => {
    const { text } = store.one<{ text: string }>(
      'SELECT json_group_array(json(record) ORDER BY position) AS text FROM questions WHERE org_id = ?',
      [request.user.organisation],
    )!
    return sendJson(reply, text)
  })
  app.get('/api/v1/IncidentSearchConfig', async (request, reply) =>
    sendJson(reply, jsonOf({ data: incidentSearch(store, request.user) })),
  )

  app.get('/api/v2/configuration/quick-add', async (request) => ({
    data: quickAddTypes(store, request.user),
  }))
  app.get('/api/v2/configuration/feature-flag', async (request) => ({
    data: Object.entries(settings[request.user.organisation]!.flags).map(([flag, value]) => ({
      flag,
      value,
    })),
  }))
  app.get('/api/v2/configuration/civil-recovery', async (request) => ({
    data: settings[request.user.organisation]!.civilRecovery,
  }))
  app.get('/api/v2/configuration/incident-report', async (request) => incidentColumns(store, request.user))
}

/** Whether a device that asked at this local time, "2027-01-31 9:05:07", still has everything. */
function unchangedSince(store: Store, organisation: number, date: unknown): boolean {
  const [year, month, day, hour, minute, second] = String(date ?? '')
    .split(/\D/)
    .map(Number)
  const asked = new Date(year!, month! - 1, day, hour, minute, second).getTime()
  const { changed } = store.one<{ changed: number }>('SELECT changed FROM organisations WHERE id = ?', [
    organisation,
  ])!
  return asked >= changed
}

const incidentForm = (store: Store, user: SignedIn) =>
  store.one<{ record: string }>('SELECT record FROM incident_configuration WHERE org_id = ?', [
    user.organisation,
  ])?.record ?? '{}'

/** All that a device keeps of the organisation; each part as JSON text. */
function fullConfiguration(store: Store, user: SignedIn): Record<string, string> {
  const own = settings[user.organisation]!
  const grids = own.grids ? '1' : '0'
  const parts = {
    AppMenuConfig: menuConfiguration(store, user),
    AgGridConfig: { aggrid_configuration: grids, aggrid_configuration_incident_list: grids },
    dropdown_list: dropdowns,
    Listcot: classification(store, user),
    ListIncidentReportFieldLabels: { data: incidentLabels(store, user) },
    GetAllFields: labelsOf(store, user),
    ListVictimsCategories: victimCategories,
    sos_settings: own.sos,
    listWarningMarkers: warningMarkers,
    OffenderSearchConfig: offenderSearch,
    GetUserConfig: userRecord(store, user),
    Listvsp: { SWAS: { data: areasOf(store, user) } },
    ListPoliceandAuthority: { data: policeForcesOf(store, user) },
    enable_quick_add: own.quickAdd ? '1' : '0',
    location_comments_incident_reports: Number(own.locationComments),
    ...Object.fromEntries(
      resourceKinds.map((kind) => [`list_${kind}_categories`, resourceCategoryList(kind)]),
    ),
    listStaffCategory: staffCategoryList(store, user),
    listStaffLevels: { data: staffLevels },
    ListVenueSector: sectorsOf(store, user),
    ListVenueCategories: { data: venueCategoriesOf(store, user) },
  }
  return {
    ...Object.fromEntries(Object.entries(parts).map(([name, part]) => [name, JSON.stringify(part)])),
    GenerateIncidentReport: incidentForm(store, user),
    keyholders: keyholderList(store, user),
    ListVenues: jsonOf({ data: venueList(store, user) }),
    IncidentSearchConfig: jsonOf({ data: incidentSearch(store, user) }),
  }
}
