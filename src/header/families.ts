/*
 * Builds the groups of filters that a list offers, as plain data that a screen can draw.
 * `searchConfig` holds a function for each search family, so the stored configuration is read
 * again at each call and not once at loading. Choices take two forms: ready arrays, from
 * configuration or fixed labels, and functions that are asked later for places, staff and venues.
 * The helpers below turn both into fields, whose `name` is the search parameter that a choice is
 * sent under.
 */
import { configuration } from '@/core/configuration'
import { staffUtilService } from '@/shared/directory/staff'
import { venueService } from '@/shared/directory/venues'
import type { FieldChoices, FilterField } from '@/shared/filters/fields'
import { filterPreselection } from '@/shared/lists/lists'
import type { OffenderOptions } from '@/shared/lists/offenderOptions'
import type { LocationRecord } from '@/shared/location/locations'
import { listedChoices, type Choice, type Choices } from '@/shared/rows/choices'
import type { SearchFamily, SearchParams } from '@/shared/search/searchView'
import { venueAreas } from './venueAreas'

/** A group of filters; without a title it stands for itself. */
export interface FilterGroup {
  title?: string
  fields: FilterField[]
}

/**
 * The order matters, since `group` takes these apart by place.
 */
type Filter = readonly [label: string, name: keyof SearchParams, options: FilterField['options']]

/**
 * Without a title the group is shown as its fields alone, so `undefined` has to be passed for it:
 * the filters follow as rest arguments.
 */
const group = (title: string | undefined, ...filters: Filter[]): FilterGroup => ({
  title,
  fields: filters.map(([label, name, options]) => ({ label, name, options })),
})

/**
 * A group of one field that takes a single choice. `excludes` names the fields whose choices are
 * dropped when this one changes, as the category is when another type of resources is chosen.
 */
const one = (
  label: string,
  name: keyof SearchParams,
  options: Choice[],
  ...excludes: (keyof SearchParams)[]
): FilterGroup => ({
  fields: [{ label, name, options, single: true, excludes }],
})

/**
 * From the name of a map to its entries; a text may be wrapped in a record with a `name`.
 */
type Incidents = Record<string, Record<string, string | { name: string }> | undefined>

/** The choices of a map of the server's, from key to text. */
function incidents(map: string): Choice[] {
  // A map that the device doesn't have gives an empty list, so a filter can be built before the
  // configuration is there.
  const texts = configuration.get<Incidents>('INCIDENT_FILTERS')?.[map] ?? {}
  // The keys of an object are strings, so the ids are too: `{ 1: 'Open' }` gives the id '1', not
  // 1. Keys that are whole numbers come in ascending order, however the map was written.
  return Object.entries(texts).map(([id, text]) => ({
    id,
    label: typeof text === 'object' ? text.name : String(text),
  }))
}

function offenders(list: keyof OffenderOptions): Choice[] {
  // Anything but an array, also a list that isn't stored, gives no choices.
  const options = configuration.get<OffenderOptions>('advanceFilter')?.[list]
  return Array.isArray(options) ? options.map(({ keys, val }) => ({ id: keys, label: val })) : []
}

/** Kinds that are the same everywhere, numbered from 1. */
const kinds = (...labels: string[]): Choice[] => labels.map((label, index) => ({ id: index + 1, label }))

/**
 * A stored record whose column names differ from table to table.
 */
type Row = Record<string, string | number>

/**
 * The choices of a stored table; `id` and `label` name the columns to read. The id keeps its type,
 * while the label is made a string.
 */
function stored(name: Parameters<typeof configuration.get>[0], id: string, label: string): Choice[] {
  const rows = configuration.get<Row[]>(name) ?? []
  return rows.map((row) => ({ id: row[id], label: String(row[label]) }))
}

/** Levels come as records, or as mere names that are known by their place. */
function accessLevels(): Choice[] {
  const levels = configuration.get<(Row | string)[]>('staffAccessLevel') ?? []
  // A mere name gets its index as its id, counted from 0, unlike `kinds`: in a list of names the
  // fourth has the id 3. So the order of such a list must not be changed before it gets here.
  return levels.map((level, id) =>
    typeof level === 'string' ? { id, label: level } : { id: level.id_ulv, label: String(level.level_ulv) },
  )
}

/**
 * `read` picks one sort of place from the preselection. The wait for it stays inside the function,
 * so the groups themselves can be built without waiting.
 */
const placed = (read: (places: LocationRecord) => Choice[]) =>
  listedChoices(async () => read(await filterPreselection.get()))

/**
 * Staff are searched for by the typed text, a page at a time. `signal` lets the caller give up a
 * search, and `total` goes back beside the rows because a page alone doesn't tell how many there
 * are.
 */
const staff: Choices = async (text, start, limit, signal) => {
  const { rows, total } = await staffUtilService.search(text, { start, limit, signal })
  return { rows: rows.map(({ id, name }) => ({ id, label: name })), total }
}

/**
 * Works like `staff`, but a venue has its name in `venue_name`.
 */
const venues: Choices = async (text, start, limit, signal) => {
  const { rows, total } = await venueService.search(text, { start, limit, signal })
  return { rows: rows.map(({ id, venue_name }) => ({ id, label: venue_name })), total }
}

/**
 * A function and not a constant, so that the maps are read when a list asks for its filters.
 */
const incidentType = () =>
  group(
    'Incident Type',
    ['Category', 'by_category', incidents('category')],
    ['Outcome', 'by_outcome', incidents('outcome')],
    ['Type', 'by_type', incidents('type')],
  )

const reporter = () =>
  group(
    'Reporter',
    ['Access Level', 'by_access_level', incidents('access_level')],
    ['Reporter', 'by_reporter', staff],
  )

/**
 * A preselection without organisations gives an empty list, by the default in the parameter; the
 * places below do the same.
 */
const organisation = () =>
  group(undefined, [
    'Organisation',
    'organisation',
    placed(({ organisations = [] }) => organisations.map(({ id, name }) => ({ id, label: name }))),
  ])

/**
 * Regions, countries and zones come from the same preselection, each with column names of its own.
 * Venues are searched for on request, and their areas come from a list apart.
 */
const location = () =>
  group(
    'Location',
    [
      'Region',
      'region',
      placed(({ regions = [] }) => regions.map(({ id_rgs, name_rgs }) => ({ id: id_rgs, label: name_rgs }))),
    ],
    [
      'Country',
      'country',
      placed(({ country = [] }) => country.map(({ id_cnt, name_cnt }) => ({ id: id_cnt, label: name_cnt }))),
    ],
    [
      'Zone',
      'zone',
      placed(({ zones = [] }) => zones.map(({ pk_zone, zone_name }) => ({ id: pk_zone, label: zone_name }))),
    ],
    ['Venue', 'venue', venues],
    [
      'Venue Areas',
      'by_venu_details',
      listedChoices(async () =>
        (await venueAreas.get()).map(({ id_vna, title_vna }) => ({ id: id_vna, label: title_vna })),
      ),
    ],
  )

/**
 * The ready ranges and two days of one's own, in one group.
 */
const dates = (): FilterGroup => {
  const { title, fields } = group('Date/Time Range', [
    'Date/Time Range',
    'by_date_range',
    incidents('date_range'),
  ])
  // A field with a `kind` has no `options`: its value is entered, not picked from a list.
  const day = (label: string, name: keyof SearchParams): FilterField => ({ label, name, kind: 'date' })
  return {
    title,
    fields: [
      ...fields,
      day('Custom Date From', 'by_custom_date_from'),
      day('Custom Date To', 'by_custom_date_to'),
    ],
  }
}

/**
 * The two ends of a range are separate fields, so either can be given alone.
 */
const losses = (): FilterField[] => [
  { label: 'Total Loss Value (From)', name: 'by_total_loss_min', kind: 'amount' },
  { label: 'Total Loss Value (To)', name: 'by_total_loss_max', kind: 'amount' },
]

/**
 * The order must match the labels of the type under `resources` in `searchConfig`, because a
 * choice there is known by its number: 1 is the document and 5 the faq.
 */
const resources = ['document', 'video', 'link', 'news', 'faq'] as const
/**
 * The part of the column names that differs by kind.
 */
const fieldsOf = { document: 'dwnctg', video: 'vdoctg', link: 'lksctg', news: 'nwsctg', faq: 'faqctg' }

/** The categories of the kind of resources that is chosen; without one those of documents. */
function resourceCategories({ type = [] }: FieldChoices): Choice[] {
  // Ids count from 1 and the array from 0. With Faq chosen, id 5 gives index 4, so the rows come
  // from `faqCategories`, with the columns `id_faqctg` and `category_faqctg`. With nothing chosen,
  // 1 stands in.
  const kind = resources[Number(type[0]?.id ?? 1) - 1]
  return stored(`${kind}Categories`, `id_${fieldsOf[kind]}`, `category_${fieldsOf[kind]}`)
}

/** What each list can be filtered by, as the device knows it now. Some choices depend on others. */
export const searchConfig: Record<SearchFamily, (chosen: FieldChoices) => FilterGroup[]> = {
  incident: () => [
    group(undefined, ['Status', 'by_status', incidents('status')]),
    incidentType(),
    group(
      'Importance',
      ['Severity', 'by_severity', incidents('severity')],
      ['Priority', 'by_priority', incidents('priority')],
    ),
    reporter(),
    organisation(),
    location(),
    dates(),
  ],
  // Takes the fields without their title, so they aren't headed 'Incident Type' here.
  activitywall: () => [
    { fields: incidentType().fields },
    group(undefined, ['Severity', 'by_severity', incidents('severity')]),
  ],
  // The group of dates is taken apart to put the loss values behind its fields, under the same
  // title.
  offender: () => {
    const { title, fields } = dates()
    return [
      group(
        'Importance',
        ['Severity', 'severity', offenders('severity')],
        ['Category', 'category', offenders('category')],
      ),
      group(
        'Characteristics',
        ['Ethnicity', 'ethnicity', offenders('ethnicity')],
        ['Gender', 'gender', offenders('gender')],
        ['Height', 'height', offenders('height')],
        ['Build', 'build', offenders('build')],
        ['Hair Colour', 'hair_colour', offenders('haircolour')],
        ['Facial Hair', 'facial_hair', offenders('facialhair')],
        ['Tattoos', 'tattoos', offenders('position')],
        ['Piercings', 'piercings', offenders('piercings')],
        ['Scarification', 'scarification', offenders('position')],
      ),
      incidentType(),
      reporter(),
      organisation(),
      location(),
      { title, fields: [...fields, ...losses()] },
    ]
  },
  // The numbers follow the order of the labels: Victims is 1 and Witness is 2.
  victimwitness: () => [
    one('Type', 'type', kinds('Victims', 'Witness')),
    group(undefined, ['Category', 'category', stored('victimWitnessCatagory', 'id_uct', 'title_uct')]),
    incidentType(),
    reporter(),
    organisation(),
    location(),
  ],
  // Both filters number their choices from 1, which is no clash, since they are sent under
  // different names.
  vehicles: () => [
    group(
      'Type',
      ['Offender', 'offender_vehicle_type', kinds('Vehicle', 'Equipment')],
      ['Plate', 'by_plate_type', kinds('Full Plate', 'Partial Plate')],
    ),
    incidentType(),
    reporter(),
    organisation(),
    location(),
  ],
  staffdirectory: () => [
    group(
      'Staff Type',
      ['Category', 'category', stored('staffCategorys', 'id_uct', 'title_uct')],
      ['Access Level', 'access_level', accessLevels()],
    ),
    organisation(),
    location(),
  ],
  venuedirectory: () => [
    group(
      'Venue Type',
      ['Category', 'category', stored('venueCategories', 'id_venuectg', 'category_venuectg')],
      ['Sector', 'sector', stored('venueSectors', 'sector_id', 'sector_title')],
    ),
    organisation(),
    location(),
  ],
  alertNotificatin: () => [one('Type', 'type', kinds('Alerts', 'Notifications', 'In-Mail', 'Comms'))],
  // This entry uses what is chosen, so it has to be called again after a change of type to get the
  // matching categories.
  resources: (chosen) => [
    // Each kind has categories of its own.
    one('Type', 'type', kinds('Document', 'Video', 'Link', 'News', 'Faq'), 'category'),
    group(undefined, ['Category', 'category', resourceCategories(chosen)]),
    organisation(),
    location(),
  ],
  // Shown as 'Status', but sent as `type`.
  tasks: () => [
    one('Status', 'type', kinds('Assigned', 'Overdue', 'In-Progress', 'Completed')),
    organisation(),
    location(),
  ],
}
