import { EMAIL } from '../../../src/core/contacts'
import { readMoment, readTime } from '../../../src/core/dates'
import { plainText, typedText } from '../../../src/core/plainText'
import { byName, type Clause } from '../../clauses'
import { Refusal } from '../../refusal'
import { ofOrganisation, visibleVenues } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

/** Where the records of a file go, and who sends them. */
export interface Importer {
  store: Store
  user: SignedIn
  /** The file was taken already, perhaps by an earlier version: its records are filed by the rules of then. */
  isTaken?: boolean
  /** The incidents whose trails say already that the file has changed them. */
  changed?: Set<number>
}

/** A column of a file: its name and what its cells mean. A cell that means nothing is refused. */
export interface Column<Value = unknown, Required = boolean> {
  name: string
  required: Required
  read(cell: string, importer: Importer): Value
}

type Read<Value> = Column<Value>['read']

export const column = <Value>(name: string, read: Read<Value>) => ({ name, read, required: false as const })

export const required = <Value>(optional: Column<Value>) => ({ ...optional, required: true as const })

/** A record as its columns have it; empty cells are left out. */
export type Row<Columns> = {
  [Field in keyof Columns]: Columns[Field] extends Column<infer Value, infer Required>
    ? Required extends true
      ? Value
      : Value | undefined
    : never
}

export const text: Read<string> = (cell) => cell

/** An address as forms take it too. */
export const email: Read<string> = (cell) => {
  if (EMAIL.test(cell)) return cell
  throw new Refusal(422, `"${cell}" is no e-mail address.`)
}

export function oneOf(choices: Record<number, string>): Read<number> {
  return (cell) => {
    const found = Object.entries(choices).find(([, name]) => plainText(name) === plainText(cell))
    if (found) return Number(found[0])
    throw new Refusal(422, `"${cell}" is none of ${Object.values(choices).join(', ')}.`)
  }
}

/** Something of the organisation by its name. */
export function named(table: 'areas' | 'categories' | 'outcomes' | 'types'): Read<number> {
  return (cell, { store, user }) => {
    const { sql, values } = ofOrganisation(user)
    const find = (called: Clause) =>
      store.all<{ id: number }>(`SELECT id FROM ${table} WHERE ${sql} AND ${called.sql}`, [
        ...values,
        ...called.values,
      ])
    const [found] = byName(find, 'name', cell)
    if (found) return found.id
    throw new Refusal(422, `"${cell}" is unknown.`)
  }
}

interface Venue {
  id: number
  code: string
  site_number: string
}

/** A venue that the person may choose: by its name, or else by its code or site number. */
export const venue: Read<number> = (cell, { store, user, isTaken }) => {
  const { sql, values } = visibleVenues(store, user)
  const find = (called: Clause) =>
    store.all<Venue>(`SELECT id, code, site_number FROM venues WHERE ${sql} AND ${called.sql} ORDER BY id`, [
      ...values,
      ...called.values,
    ])
  const meant = (text: string) => {
    const named = byName(find, 'name', text)
    return named.length
      ? named
      : find({ sql: '? COLLATE NOCASE IN (code, site_number)', values: [typedText(text)] })
  }
  const found = meant(cell)
  if (!found.length) throw new Refusal(422, `"${cell}" is unknown.`)
  // Another of that name may have opened since the file was taken.
  if (found.length === 1 || isTaken) return found[0].id
  const leadsTo = (id: number, text: string) => text !== '' && meant(text).every((one) => one.id === id)
  const codes = found.flatMap(
    ({ id, code, site_number }) => [code, site_number].find((text) => leadsTo(id, text)) ?? [],
  )
  const ways = [
    codes.length > 0 && `Please write the code of one: ${codes.join(', ')}.`,
    codes.length < found.length && 'A venue without a code of its own needs one first.',
  ]
  throw new Refusal(422, [`"${cell}" may be several venues.`, ...ways].filter(Boolean).join(' '))
}

/** When something happened. */
export const moment: Read<Date> = (cell, { isTaken }) => {
  const [, time = '00:00'] = /T(\d\d:\d\d)/.exec(cell) ?? []
  // Nobody can say what a bare number counts.
  const found = /^\d+$/.test(cell) ? undefined : readMoment(cell)
  if (!found || (!isTaken && !readTime(time))) {
    throw new Refusal(422, `"${cell}" is no date such as 31-01-2027 16:42.`)
  }
  if (!isTaken && found.isAfter(new Date())) throw new Refusal(422, 'This time is in the future.')
  return found.toDate()
}

export const count: Read<number> = (cell) => {
  if (/^\d{1,6}$/.test(cell)) return Number(cell)
  throw new Refusal(422, `"${cell}" is no whole number.`)
}

/** An amount in pounds, kept in pence. */
export const money: Read<number> = (cell) => {
  const [, pounds, pence = ''] =
    /^£?\s*(\d{1,7})(?:\.(\d{1,2}))?$/.exec(cell.replace(/,(?=\d{3})/g, '')) ?? []
  if (pounds) return Number(pounds) * 100 + Number(pence.padEnd(2, '0'))
  throw new Refusal(422, `"${cell}" is no amount such as 12.50.`)
}
