/*
 * Registers the addresses from which devices fetch the organisation's configuration, either whole
 * or one document at a time. Tables map a path to a function of the signed-in user, and loops turn
 * them into routes, so the documents are built at the time of the request. Small documents are
 * returned as objects, large ones as JSON text through sendJson. The whole configuration gathers
 * much the same documents under names of its own and is skipped when the device's date shows that
 * nothing changed since.
 */
import { jsonOf, sendJson } from '../cached'
import { dropdowns, victimCategories, warningMarkers } from '../data/fixed/choices'
import { settings } from '../data/fixed/settings'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'
import {
  incidentSearch,
  offenderSearch,
  resourceCategoryList,
  resourceKinds,
  staffCategoryList,
  staffLevels,
} from './configuration/choices'
import { classification } from './configuration/classification'
import { incidentColumns } from './configuration/columns'
import { incidentLabels, labelsOf } from './configuration/labels'
import { menuConfiguration } from './configuration/menu'
import {
  areasOf,
  countriesOf,
  locationFilters,
  policeForcesOf,
  sectorsOf,
  venueCategoriesOf,
  venueList,
} from './configuration/places'
import { quickAddTypes } from './configuration/quickAdd'
import { keyholderList, presence, staffList } from './configuration/staff'
import { userRecord } from './configuration/user'

/** What a device keeps of the organisation: all at once, and each document by itself. */
export default function routes(app: Service): void {
  const { store } = app

  app.get('/api/v1/GetAllConfig', async ({ user, input }, reply) => {
    // With refresh the date is not looked at. The number 1 in place of an object tells the device
    // to keep what it has.
    if (!input.refresh && unchangedSince(store, user, input.date)) return { data: 1 }
    // The parts are JSON text already: the inner call joins them into one object, the outer one
    // puts that under data.
    return sendJson(reply, jsonOf({ data: jsonOf(fullConfiguration(store, user)) }))
  })

  // Documents that are answered under data. Those that ignore the user are the same for everybody;
  // the others are worked out again for each request, so a changed right shows at once.
  const inData: Record<string, (user: SignedIn) => unknown> = {
    GetAppMenuConfig: (user) => menuConfiguration(store, user),
    GetUserConfig: (user) => userRecord(store, user),
    ListIncidentReportFieldLabels: (user) => incidentLabels(store, user),
    OffenderSearchConfig: () => offenderSearch,
    ListPoliceandAuthority: (user) => policeForcesOf(store, user),
    ListVenueSector: (user) => sectorsOf(store, user),
    ListVenueCategories: (user) => venueCategoriesOf(store, user),
    listStaffLevels: () => staffLevels,
    'list-countries': () => countriesOf(store),
    listWarningMarkers: () => warningMarkers,
    ListVictimsCategories: () => victimCategories,
    // Witnesses share the categories of victims.
    ListWitnessCategories: () => victimCategories,
    ...Object.fromEntries(
      resourceKinds.map((kind) => [`list-${kind}-categories`, () => resourceCategoryList(kind)]),
    ),
  }
  for (const [path, document] of Object.entries(inData)) {
    app.get(`/api/v1/${path}`, async ({ user }) => ({ data: document(user) }))
  }

  // These four stand outside the table because their answers are not wrapped in data at the top
  // level.
  app.get('/api/v1/Listcot', async ({ user }) => classification(store, user))
  app.get('/api/v1/Listvsp', async ({ user }) => ({ SWAS: { data: areasOf(store, user) } }))
  app.get('/api/v1/GetAllFieldLabels', async ({ user }) => labelsOf(store, user))
  app.get('/api/v1/listStaffCategories', async ({ user }) => staffCategoryList(store, user))

  /** Large ones, as JSON text. */
  const texts: Record<string, (user: SignedIn) => string> = {
    GenerateIncidentReport: (user) => incidentForm(store, user),
    GenerateDynamicQuestions: (user) => questions(store, user),
    GenerateFilters: (user) => locationFilters(store, user),
    IncidentSearchConfig: (user) => jsonOf({ data: incidentSearch(store, user) }),
    'ListVenues/all': (user) => jsonOf({ data: venueList(store, user) }),
    'ListVenues/myvenues/all': (user) => jsonOf({ data: venueList(store, user) }),
    'ListStaffMembers/all': (user) =>
      jsonOf({
        data: staffList(store, user),
        count: JSON.stringify(presence(store, user)),
        show_location_filter: '1',
      }),
  }
  for (const [path, text] of Object.entries(texts)) {
    // Some screens post where others get.
    app.route({
      method: ['GET', 'POST'],
      url: `/api/v1/${path}`,
      // The text goes out as it is, without being parsed and written again.
      handler: async ({ user }, reply) => sendJson(reply, text(user)),
    })
  }
  // A level that is not a number becomes 0: "3" filters by 3, "abc" gives NaN and so 0.
  app.get<With<'level'>>('/api/v1/ListStaffMembers/AccessLevel/:level', async ({ user, params }, reply) =>
    sendJson(reply, jsonOf({ data: staffList(store, user, 'access_level', Number(params.level) || 0) })),
  )

  app.get('/api/v2/configuration/quick-add', async ({ user }) => ({ data: quickAddTypes(store, user) }))
  // Turns the map of flags into a list: { a: true } becomes [{ flag: 'a', value: true }].
  app.get('/api/v2/configuration/feature-flag', async ({ user }) => ({
    data: Object.entries(settings[user.organisation].flags).map(([flag, value]) => ({ flag, value })),
  }))
  app.get('/api/v2/configuration/civil-recovery', async ({ user }) => ({
    data: settings[user.organisation].civilRecovery,
  }))
  app.get('/api/v2/configuration/incident-report', async ({ user }) => incidentColumns(store, user))
}

/** Whether a device that asked at this local time, "2027-01-31 9:05:07", still has everything. */
function unchangedSince(store: Store, user: SignedIn, date: unknown): boolean {
  // Splitting at whatever is not a digit accepts padded and unpadded parts alike: "2027-01-31
  // 9:05:07" gives 2027, 1, 31, 9, 5, 7.
  const [year, month, day, hour, minute, second] = String(date ?? '')
    .split(/\D/)
    .map(Number)
  // Months count from 0 here, so January is passed as 0. The time is read in the service's own
  // time zone. A missing or incomplete date leaves parts undefined and the result NaN.
  const asked = new Date(year, month - 1, day, hour, minute, second).getTime()
  // The later of two times: the organisation's last change and the one that concerns this person
  // alone, such as a newly assigned venue. The signed-in user is expected to have a row.
  const { changed } = store.one<{ changed: number }>(
    `SELECT max(changed, own_changed) AS changed FROM users JOIN organisations ON organisations.id = org_id
     WHERE users.id = ?`,
    [user.id],
  )!
  // NaN compares as false, so an unusable date leads to the full configuration. Dates carry whole
  // seconds: a change at 9:05:07.400 counts as later than a question from 9:05:07 and is sent,
  // rather than missed.
  return asked >= changed
}

/**
 * An organisation without a stored form gets an empty object, which keeps the text valid JSON.
 */
const incidentForm = (store: Store, user: SignedIn) =>
  store.one<{ record: string }>('SELECT record FROM incident_configuration WHERE org_id = ?', [
    user.organisation,
  ])?.record ?? '{}'

/**
 * json() embeds each record as an object instead of a quoted string. The aggregate returns a row
 * even without questions, then with an empty array, so the result is never undefined.
 */
const questions = (store: Store, user: SignedIn) =>
  store.one<{ text: string }>(
    'SELECT json_group_array(json(record) ORDER BY position) AS text FROM questions WHERE org_id = ?',
    [user.organisation],
  )!.text

/** All that a device keeps of the organisation; each part as JSON text. */
function fullConfiguration(store: Store, user: SignedIn): Record<string, string> {
  const own = settings[user.organisation]
  // Devices get these switches as text, not as booleans.
  const grid = (isChosen: boolean) => (isChosen ? '1' : '0')
  // Plain values, turned into text below. Names and wrapping belong to this document and can
  // differ from the single routes: staff categories are listStaffCategory here, and sectors come
  // without data around them.
  const parts = {
    AppMenuConfig: menuConfiguration(store, user),
    AgGridConfig: {
      aggrid_configuration: grid(own.grids.directories),
      aggrid_configuration_incident_list: grid(own.grids.incidents),
    },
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
  // Only the plain parts go through JSON.stringify. The last four are JSON text already and would
  // end up as quoted strings if they were among the parts.
  return {
    ...Object.fromEntries(Object.entries(parts).map(([name, part]) => [name, JSON.stringify(part)])),
    GenerateIncidentReport: incidentForm(store, user),
    keyholders: keyholderList(store, user),
    ListVenues: jsonOf({ data: venueList(store, user) }),
    IncidentSearchConfig: jsonOf({ data: incidentSearch(store, user) }),
  }
}
