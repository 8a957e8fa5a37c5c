import { listOf, same } from '../../../src/core/compare'
import { laidOver, lineName, numberedApart, type NamesOf } from '../../../src/core/laidOver'
import { withGoods } from './goods'
import { entriesOf, kinds, lastVenue, namesOf, recordOf, temporaryIdOf, type NamedEntry } from './named'
import type { SentReport } from './record'

/** A list within a report, of which others may have added or taken out some entries. */
interface List<Entry> {
  of: (report: SentReport) => Entry[] | undefined
  put: (report: SentReport, entries: Entry[]) => Partial<SentReport>
  namesOf: NamesOf<Entry>
  /** What the list belongs to, such as a venue; that of another one is another list. */
  within?: (report: SentReport) => unknown
  /** Each device numbers the entries for itself. */
  numbered?: boolean
}

const list = <Entry>(one: List<Entry>) => one as unknown as List<object>

type Entry = Record<string, unknown>

const member = (name: string, namesOf: NamesOf<Entry>, more: Partial<List<Entry>> = {}) =>
  list<Entry>({
    of: (report) => (report[name] ? listOf(report[name] as Entry[]) : undefined),
    put: (_report, entries) => ({ [name]: entries }),
    namesOf,
    ...more,
  })

const answers = member('dynamicQues', ({ parentQuestioId }) => [parentQuestioId])

/** What refers to offenders stands beside them: what the police did, and who pays. */
interface AboutOffenders {
  offender?: { actionTaken?: Record<string, unknown> | '' } | null
  civilRecovery?: { civilRecOffender?: unknown[] | '' }
}

export const lists = [
  answers,
  member('linked_vehicle_incident', ({ key }) => [key]),
  member('linked_equipment_incident', (line) => [lineName(line)], { numbered: true }),
  member('KeyholderData', ({ staff_id }) => [staff_id], { within: lastVenue }),
  member('keyholder', ({ user_id }) => [user_id], { within: lastVenue }),
  ...['fileid', 'delete_images', 'venues'].map((name) => member(name, (id) => [id])),
  ...kinds.map((kind) =>
    list<NamedEntry>({
      of: (report) => (kind.of(report) === undefined ? undefined : entriesOf(kind, report)),
      put: (report, entries) => kind.put(report, entries, new Map()),
      namesOf: (entry) => namesOf(kind, entry),
    }),
  ),
  list({
    of: ({ linkedStaff }) => linkedStaff && listOf(linkedStaff.linkedStaff),
    put: (_report, linkedStaff) => ({ linkedStaff: { isSet: true, linkedStaff } }),
    namesOf: ({ value }) => [value],
  }),
  list({
    of: ({ product }) => product && listOf(product.allProduct),
    put: ({ product }, lines) => ({ product: withGoods(product, lines) }),
    namesOf: (line) => [lineName(line)],
    numbered: true,
  }),
  list<[offender: string, action: unknown]>({
    of: (report) => Object.entries((report as AboutOffenders).offender?.actionTaken || {}),
    put: ({ offender }, actions) => ({
      offender: {
        ...(offender as object),
        actionTaken: actions.length ? Object.fromEntries(actions) : '',
      },
    }),
    namesOf: ([offender]) => [offender],
  }),
  list<unknown>({
    of: (report) => (report as AboutOffenders).civilRecovery?.civilRecOffender || [],
    put: ({ civilRecovery }, civilRecOffender) => ({
      civilRecovery: { ...(civilRecovery as object), civilRecOffender },
    }),
    namesOf: (id) => [id],
  }),
]

/** What says something only together: the area of one venue is none of another. */
const together = [
  ['categoryID', 'outcomeID', 'typeId', 'subTypes'],
  ['date', 'finish_date'],
  ['KeyholderData', 'keyholder'],
  [
    ...['locationType', 'venueID', 'swasAreaID', 'swasSubAreaId', 'venues', 'regions', 'polygon_points'],
    ...['all_locations', 'distanceType', 'postcode', 'radius', 'notes', 'addLocationFields'],
    ...['currentLatLong', 'userSelectedOrg'],
  ],
]

/** By these the device pairs what it sent. */
const own = ['incidentTempId', 'form_key', 'incidentId', 'insertType', 'timeOfIncidentCreatae']

const text = (value: unknown) => JSON.stringify(value)

/** The same report, where those whom its device wrote down are called as the records that they have become since. */
const withRecordsOf = (now: SentReport, report: SentReport): SentReport =>
  kinds.reduce((renamed, kind) => {
    const filed = entriesOf(kind, now).filter((entry) => entry.key != null && recordOf(kind, entry))
    const records = new Map(filed.map((entry) => [String(entry.key), recordOf(kind, entry)]))
    const entries = entriesOf(kind, renamed).map((entry) => {
      const record = recordOf(kind, entry) || records.get(temporaryIdOf(kind, entry))
      return record ? { ...entry, [kind.idName]: record } : entry
    })
    return records.size && entries.length ? { ...renamed, ...kind.put(renamed, entries, records) } : renamed
  }, report)

/**
 * What a device has changed since it last sent a report whole, laid over the report as it is now: the device doesn't
 * know that others have worked on it.
 */
export function changesIn(sent: SentReport, before: SentReport, now: SentReport): SentReport {
  const [record, earlier] = [sent, before].map((report) => withRecordsOf(now, report))
  const names = Object.keys(record)
    .filter((name) => text(record[name]) !== text(earlier[name]))
    .flatMap((name) => together.find((group) => group.includes(name)) ?? name)
  const changes: SentReport = Object.fromEntries([...own, ...names].map((name) => [name, record[name]]))
  const isOne = ({ within }: List<object>) =>
    !within || [now, earlier].every((report) => same(within(report), within(record)))
  for (const one of lists.filter(isOne)) {
    const [there, here, was = []] = [now, record, earlier].map(one.of)
    // Another type asks other questions.
    if (!there || !here || (one === answers && names.includes('typeId'))) continue
    const mine = one.numbered ? numberedApart(there, here, was) : here
    const joined = laidOver(there, mine, was, one.namesOf)
    const result = { ...now, ...changes }
    if (text(joined) !== text(one.of(result))) Object.assign(changes, one.put(result, [...joined]))
  }
  return changes
}
