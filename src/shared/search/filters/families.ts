import { same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { keys } from '@/core/keys'
import { label } from '@/core/labels'
import { myStaff, staffUtilService, workOf } from '@/shared/directory/staff'
import type { OffenderOptions } from '@/shared/device/lists/offenderOptions'
import { venueAreas } from '@/shared/device/lists/venueAreas'
import { isOfHours } from '@/shared/search/conditions/periods'
import { listedChoices, type Choice, type Choices } from '@/shared/search/rows/choices'
import type { SearchFamily } from '@/shared/search/searchView'
import { levels, type Level } from '@/shared/search/location/locations'
import { periodFields, type FieldChoices, type FilterField } from './fields'
import { ListFilters, type Chosen, type FilterOptions, type FilterSection } from './filters'

/** The key of a choice as its list has it: keys of the server's maps are texts, ids and our own keys are numbers. */
type Key = string | number

/**
 * What lists can be searched by beside places, as the `search` of a list request has it: for each filter with a choice
 * the list of its choices.
 */
interface SearchParams {
  /** Of incidents. */
  by_status?: Key[]
  by_category?: Key[]
  by_outcome?: Key[]
  by_type?: Key[]
  by_severity?: Key[]
  by_priority?: Key[]
  /** Of whoever reported: access levels, and people. */
  by_access_level?: Key[]
  by_reporter?: Key[]
  /** A period of the organisation's; lists of incidents take one alone, or 1 for days of one's own. */
  by_date_range?: Key[] | Key
  /** Days such as "05/03/2024". */
  by_custom_date_from?: [day: string] | string
  by_custom_date_to?: [day: string] | string
  by_total_loss_min?: [amount: string]
  by_total_loss_max?: [amount: string]

  /** Areas within venues. */
  by_venu_details?: Key[]
  by_venueArea?: Key[]
  /** Miles around the device. */
  by_radius?: Key
  sector?: Key[]

  /** Of offenders, by the keys of their search configuration. */
  severity?: Key[]
  offender_type?: Key[]
  ethnicity?: Key[]
  gender?: Key[]
  height?: Key[]
  build?: Key[]
  hair_colour?: Key[]
  facial_hair?: Key[]
  tattoos?: Key[]
  piercings?: Key[]
  scarification?: Key[]
  markers?: Key[]

  /** Of whatever the list shows: offenders, people, staff, venues or resources. */
  category?: Key[]
  /** The kind: 1 victims, 2 witnesses; 1 alerts, 2 notifications, 3 in-mail, 4 comms; and so on. */
  type?: [kind: number]
  /** 1 vehicles, 2 equipment. */
  offender_vehicle_type?: Key[]
  /** 1 whole plates, 2 parts of plates. */
  by_plate_type?: Key[]
  /** Of staff. */
  access_level?: Key[]
}

type Filter = readonly [label: string, name: keyof SearchParams, options: FilterField['options']]

const group = (title: string | undefined, ...filters: Filter[]) => ({
  title,
  fields: filters.map(([label, name, options]) => ({ label, name, options })),
})

/** Of some things servers take no more than four choices each. */
function few(...about: Parameters<typeof group>) {
  const { title, fields } = group(...about)
  return { title, fields: fields.map((field) => ({ ...field, max: 4 })) }
}

const one = (
  label: string,
  name: keyof SearchParams,
  options: Choice[],
  more: Partial<FilterField> = {},
): FilterSection => ({
  fields: [{ label, name, options, single: true, begins: 0, ...more }],
})

type Incidents = Record<string, Record<string, string | { name: string; level?: Key }> | undefined>

/** The choices of a map of the server's, from key to text. */
function incidents(map: string): Choice[] {
  const texts = configuration.get<Incidents>('INCIDENT_FILTERS')?.[map] ?? {}
  return Object.entries(texts).map(([id, text]) => ({
    id,
    label: typeof text === 'object' ? text.name : String(text),
  }))
}

/** Those of the organisation's categories, outcomes and types that are in use. */
function assigned(map: 'category' | 'outcome' | 'type'): Choice[] {
  const used = configuration.get<Record<string, Incidents>>('INCIDENT_FILTERS')?.cot_assigned?.[map] ?? {}
  return incidents(map).filter(({ id }) => Object.hasOwn(used, String(id)))
}

function offenders(list: keyof OffenderOptions): Choice[] {
  const options = configuration.get<OffenderOptions>('advanceFilter')?.[list]
  return Array.isArray(options) ? options.map(({ keys, val }) => ({ id: keys, label: val })) : []
}

/** Kinds that are the same everywhere, numbered from 1. */
const kinds = (...labels: string[]): Choice[] => labels.map((label, index) => ({ id: index + 1, label }))

type Row = Record<string, string | number>

function stored(name: Parameters<typeof configuration.get>[0], id: string, label: string): Choice[] {
  const rows = configuration.get<Row[]>(name) ?? []
  return rows.map((row) => ({ id: row[id], label: String(row[label]) }))
}

/** Levels come as records, or as mere names that are known by their place. */
function accessLevels(): Choice[] {
  const levels = configuration.get<(Row | string)[]>('staffAccessLevel') ?? []
  return levels.map((level, id) =>
    typeof level === 'string' ? { id, label: level } : { id: level.id_ulv, label: String(level.level_ulv) },
  )
}

const staff: Choices = async (text, start, limit, signal) => {
  const { rows, total } = await staffUtilService.search(text, {
    ...{ start, limit, signal, everybody: true },
    conditions: myStaff(),
  })
  return { rows: rows.map((one) => ({ id: one.id, label: one.name, about: workOf(one) })), total }
}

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

/** Whoever may have reported an incident; once access levels are chosen, those on them. */
function reporters(levels: readonly Choice[] = []): FilterField['options'] {
  if (!levels.length) return staff
  const known = Object.entries(configuration.get<Incidents>('INCIDENT_FILTERS')?.reported_by ?? {})
  return levels.flatMap((level) =>
    known.flatMap(([id, one]) =>
      typeof one === 'object' && same(one.level, level.id) ? [{ id, label: one.name }] : [],
    ),
  )
}

/** Places by level, with the areas within venues beside them. */
const location = (...levels: Level[]): FilterSection => ({
  title: 'Location',
  levels,
  fields: [
    {
      label: 'Venue Areas',
      name: 'by_venu_details',
      options: listedChoices(async () =>
        (await venueAreas.get()).map(({ id_vna, title_vna }) => ({ id: id_vna, label: title_vna })),
      ),
    },
  ],
})

const dates = () => {
  const { title, fields } = group('Date/Time Range', [
    'Date/Time Range',
    'by_date_range',
    incidents('date_range'),
  ])
  const excludes = ['by_date_range']
  const day = (label: string, name: keyof SearchParams): FilterField => ({
    ...{ label, name, excludes },
    kind: 'date',
  })
  const days = [day('Custom Date From', 'by_custom_date_from'), day('Custom Date To', 'by_custom_date_to')]
  const periods = fields.map((field) => ({ ...field, excludes: days.map(({ name }) => name) }))
  return { title, fields: [...periods, ...days] }
}

const losses = (): FilterField[] => [
  { label: 'Total Loss Value (From)', name: 'by_total_loss_min', kind: 'amount' },
  { label: 'Total Loss Value (To)', name: 'by_total_loss_max', kind: 'amount' },
]

const resources = ['document', 'video', 'link', 'news', 'faq'] as const
const fieldsOf = { document: 'dwnctg', video: 'vdoctg', link: 'lksctg', news: 'nwsctg', faq: 'faqctg' }

/** The categories of the kind of resources that is chosen; without one those of documents. */
function resourceCategories({ type = [] }: FieldChoices): Choice[] {
  const kind = resources[Number(type[0]?.id ?? 1) - 1]
  return stored(`${kind}Categories`, `id_${fieldsOf[kind]}`, `category_${fieldsOf[kind]}`)
}

/** What each list can be filtered by, as the device knows it now. Some choices depend on others. */
const searchConfig: Record<SearchFamily, (chosen: FieldChoices) => FilterSection[]> = {
  incident({ by_access_level }) {
    const name = (id: number, text: string) => label('incident', id, text)
    const [level, reporter] = few(
      undefined,
      [name(2803, 'Access Level'), 'by_access_level', incidents('access_level')],
      [name(30, 'Reporter'), 'by_reporter', reporters(by_access_level)],
    ).fields
    return [
      few(undefined, [name(29, 'Status'), 'by_status', incidents('status')]),
      few(
        'Incident Type',
        [name(10, 'Category'), 'by_category', incidents('category')],
        [name(11, 'Outcome'), 'by_outcome', incidents('outcome')],
        [name(12, 'Type'), 'by_type', incidents('type')],
      ),
      few(
        'Importance',
        [name(27, 'Severity'), 'by_severity', incidents('severity')],
        [name(28, 'Priority'), 'by_priority', incidents('priority')],
      ),
      { title: 'Reporter', fields: [{ ...level, narrows: reporter.name }, reporter] },
      location(...levels),
      {
        title: name(2790, 'Date Range'),
        fields: periodFields(incidents('date_range'), name(2790, 'Date Range')),
      },
    ]
  },
  activitywall: () => [
    group(
      'Incident Type',
      ['Category', 'by_category', assigned('category')],
      ['Outcome', 'by_outcome', assigned('outcome')],
      ['Type', 'by_type', assigned('type')],
    ),
    {
      title: 'Importance',
      fields: [
        ...group(undefined, ['Severity', 'by_severity', incidents('severity')]).fields,
        ...few(undefined, ['Priority', 'by_priority', incidents('priority')]).fields,
      ],
    },
    {
      title: 'Location',
      levels: levels.filter((level) => level !== 'sector' && level !== 'organisation'),
      fields: [
        ...few(undefined, ['Venue Areas', 'by_venueArea', incidents('venue_area')]).fields,
        { label: 'Within', name: 'by_radius', options: incidents('radius'), single: true },
      ],
    },
    { title: 'Date/Time Range', fields: periodFields(incidents('date_range'), 'Date/Time Range') },
  ],
  offender: () => {
    const { title, fields } = dates()
    return [
      few(
        'Importance',
        ['Severity', 'severity', offenders('severity')],
        ['Category', 'category', offenders('category')],
        ['Type', 'offender_type', offenders('offender_type')],
        ['Warning Marker', 'markers', stored('markers', 'id_marker', 'name')],
      ),
      few(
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
      location(...levels),
      { title, fields: [...fields, ...losses()] },
    ]
  },
  victimwitness: () => [
    one('Type', 'type', kinds('Victims', 'Witness'), {
      begins: Number(keys.get('listType') === 'moveToWitnessList'),
    }),
    group(undefined, ['Category', 'category', stored('victimWitnessCatagory', 'id_uct', 'title_uct')]),
    incidentType(),
    reporter(),
    location(...levels),
  ],
  vehicles: () => [
    group(
      'Type',
      ['Offender', 'offender_vehicle_type', kinds('Vehicle', 'Equipment')],
      ['Plate', 'by_plate_type', kinds('Full Plate', 'Partial Plate')],
    ),
    incidentType(),
    reporter(),
    location(...levels),
  ],
  staffdirectory: () => [
    group(
      'Staff Type',
      ['Category', 'category', stored('staffCategorys', 'id_uct', 'title_uct')],
      ['Access Level', 'access_level', accessLevels()],
    ),
    location(...levels),
  ],
  venuedirectory: () => [
    group(
      'Venue Type',
      ['Category', 'category', stored('venueCategories', 'id_venuectg', 'category_venuectg')],
      ['Sector', 'sector', stored('venueSectors', 'sector_id', 'sector_title')],
    ),
    location(...levels.filter((level) => level !== 'sector')),
  ],
  alertNotificatin: () => [one('Type', 'type', kinds('Alerts', 'Notifications', 'In-Mail', 'Comms'))],
  resources: (chosen) => [
    // Each kind has categories of its own.
    one('Type', 'type', kinds('Document', 'Video', 'Link', 'News', 'Faq'), { excludes: ['category'] }),
    group(undefined, ['Category', 'category', resourceCategories(chosen)]),
    location(...levels),
  ],
  tasks: () => [
    one('Status', 'type', kinds('Assigned', 'Overdue', 'In-Progress', 'Completed')),
    location(...levels),
  ],
}

/** Lists that take a single value as such. */
const ofIncidents: SearchFamily[] = ['incident', 'activitywall']

interface FamilyOptions extends FilterOptions {
  /** Names of fields and levels that the list has no use for. */
  without?: readonly string[]
  /** Choices of the list's own, by the names of their fields. */
  choices?: Record<string, Choice[]>
  /** The list is asked for days, and would show more than the last hour. */
  wholeDays?: boolean
}

const withoutHours = (field: FilterField): FilterField => ({
  ...field,
  options: (field.options as Choice[]).filter(({ id }) => !isOfHours(id)),
})

/**
 * The filter of a list with everything that its family offers. Registers send whatever is chosen as a list, also where
 * only one choice is possible.
 */
export function familyFilters(
  family: SearchFamily,
  changed?: () => unknown,
  { without = [], choices = {}, wholeDays, ...options }: FamilyOptions = {},
): ListFilters {
  const sections = ({ fields }: Chosen) =>
    searchConfig[family](fields).map((section) => ({
      ...section,
      levels: section.levels?.filter((level) => !without.includes(level)),
      fields: section.fields
        ?.filter(({ name }) => !without.includes(name))
        .map((field) => (choices[field.name] ? { ...field, options: choices[field.name] } : field))
        .map((field) => (wholeDays && field.name === 'by_date_range' ? withoutHours(field) : field)),
    }))
  return new ListFilters(sections, changed, { lists: !ofIncidents.includes(family), ...options })
}
