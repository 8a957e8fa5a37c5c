import type { Id } from '@/core/ids'
import type { AsksInjuries } from '@/shared/questions/injuries/reported'
import { fullName } from '@/shared/records/record'
import type { NamedRecords } from '../namedRecords'
import { definePart, type ReportList } from '../reportPart'

export type YesNo = 'yes' | 'no'

/** An offender, victim or witness as the report holds them: a row of a list, or a record with all its members. */
export interface Person {
  /** 0 or less for somebody added without a network; see `Report.newPersonId`. */
  id_usr?: Id
  /** That temporary id, once the person has become a record. */
  key?: Id
  firstname_usr?: string | null
  lastname_usr?: string | null
  /** How many photos the server has. */
  images?: Id
  /** The temporary ids of photos that go out with the report. */
  fileid?: Id[]
  /** Whether somebody said that this person was injured: 1 or 0; missing until then. */
  is_injury?: Id
  [member: string]: unknown
}

export type Way = 'Add' | 'List'

declare module '../reportPart' {
  interface ReportState {
    /** How the writer wants to name the people involved: from the list, or as new ones. */
    namesBy: { offenders?: Way; victims?: Way; witnesses?: Way }
    /** Of which category the writer looks for people first. */
    soughtCategory: { victims?: Id; witnesses?: Id }
    asksInjuries?: AsksInjuries
    /** The last temporary id that somebody got; 1 before the first. */
    lastPersonId: number
  }
}

export default definePart({
  start: () => ({ asksInjuries: undefined, namesBy: {}, soughtCategory: {}, lastPersonId: 1 }),
  send: () => ({}),
})

/** How people are named in a report, whatever they did. */
export const namedPeople = {
  idName: 'id_usr',
  idOf: ({ id_usr }) => id_usr,
  isNew: ({ id_usr }) => Number(id_usr) <= 0,
  withNewId: (person, report) => ({ ...person, id_usr: report.newPersonId() }),
  titleOf: ({ firstname_usr, middlename_usr, lastname_usr }) =>
    fullName(firstname_usr, middlename_usr, lastname_usr),
} satisfies Partial<NamedRecords<Person>>

/** What was written down here has a key of its own, under which it is known when it has become a record. */
export const listOfNamed = <Entry extends { key?: unknown }>({
  of,
  put,
  idOf,
}: NamedRecords<Entry>): ReportList<Entry> => ({
  of,
  put,
  namesOf: (entry) => [idOf(entry), entry.key],
})

/** Record screens write this into what nobody entered; it must not go back as a value. */
export const NOT_ENTERED = '<b>Not Entered</b>'

export function withoutFillers<Entry extends object>(entry: Entry): Entry {
  return Object.fromEntries(
    Object.entries(entry).map(([name, value]) => [name, value === NOT_ENTERED ? '' : value]),
  ) as Entry
}
