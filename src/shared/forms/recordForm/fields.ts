import type { Id } from '@/core/ids'
import { EMAIL } from '@/core/contacts'
import type { Problems } from '@/shared/forms/form'

export interface Choice {
  id: Id
  label: string
}

/** How a field is entered, and what it holds. */
type Kind =
  /** Texts; a day is kept as YYYY-MM-DD. */
  | 'text'
  | 'lines'
  | 'email'
  | 'phone'
  | 'date'
  /** The id of one of `options`, or an empty text: a few side by side, or a list that can be searched. */
  | 'buttons'
  | 'choice'
  /** The ids of several. */
  | 'choices'
  /** A list of ids too, which holds one at most for `venue`. */
  | 'venue'
  | 'venues'
  /** The id of somebody. */
  | 'staff'
  /** Incidents, as `IncidentReference`. */
  | 'incidents'
  /** Numbers: centimetres and kilograms, 0 where nobody knows. */
  | 'height'
  | 'weight'
  /** Any number of records, each with the fields of `columns`. */
  | 'rows'

/** The names of a record's fields. */
export type NameOf<Fields> = keyof Fields & string

/** One thing that a form asks for. `Name` says which fields its record has. */
export interface Field<Name extends string = string> {
  /** The name under which the record has it. */
  name: Name
  label: string
  /** A line of text unless said otherwise. */
  as?: Kind
  options?: readonly Choice[]
  /** Of rows; they may depend on what the row has. */
  columns?: Field[] | ((row: Record<string, unknown>) => Field[])
  /** The first and last day to choose; asked anew each time, since they may go by today. */
  days?: () => { min?: string; max?: string }
  hint?: string
  required?: boolean
  readonly?: boolean
  /** It takes the whole line where others stand side by side. */
  wide?: boolean
}

export interface Section<Name extends string = string> {
  title?: string
  hint?: string
  fields: Field<Name>[]
}

/** What a form asks for, from top to bottom; its pictures come last unless their place is named. */
export type Sections<Name extends string = string> = (Section<Name> | 'pictures')[]

/** The same kind of value in each of some fields. */
export const filledWith = <Name extends string, Value>(
  names: readonly Name[],
  value: (name: Name) => Value,
): Record<Name, Value> => Object.fromEntries(names.map((name) => [name, value(name)])) as Record<Name, Value>

/** Forms send two lines of an address under other names than records have them. */
const inRecords: Partial<Record<string, string>> = {
  address_2usr: 'address_2_usr',
  address_3usr: 'address_3_usr',
}
export const nameInRecord = (field: string) => inRecords[field] ?? field

/** The same with more words at the top. */
export function hinted<Name extends string>(
  [first, ...others]: Sections<Name>,
  hint?: string,
): Sections<Name> {
  if (first === 'pictures') return [first, ...others]
  return [{ ...first, hint: [first.hint, hint].filter(Boolean).join('. ') }, ...others]
}

/** `field-…` replaces the control of the field with that name. */
export type FormSlots = Record<string, (scope: { field: Field }) => unknown>

type Row = Record<string, unknown>

/** The fields of one of the records of a field. */
export const columnsOf = ({ columns = [] }: Field, row: Row) =>
  typeof columns === 'function' ? columns(row) : columns

/** Such a record with another value; what it is no longer asked for goes. */
export function changedRow(field: Field, row: Row, name: string, value: unknown): Row {
  const changed = { ...row, [name]: value }
  const asked = columnsOf(field, changed).map((column) => column.name)
  const gone = columnsOf(field, row).filter((column) => !asked.includes(column.name))
  return { ...changed, ...Object.fromEntries(gone.map((column) => [column.name, ''])) }
}

/** What is wrong with what somebody entered, by field. */
export function problemsOf<Fields extends object>(
  sections: Sections<NameOf<Fields>>,
  entered: Fields,
): Problems {
  const wrong = ({ name, as = 'text', required, label: title }: Field<NameOf<Fields>>) => {
    const value = entered[name] as string | number | readonly Id[] | undefined
    const text = String(value ?? '').trim()
    if (!text) return required ? `${title}: please fill this in.` : undefined
    const isRight = as !== 'email' || EMAIL.test(text)
    return isRight ? undefined : 'Please enter a valid e-mail address.'
  }
  const problems = sections
    .flatMap((section) => (section === 'pictures' ? [] : section.fields))
    .map((field) => [field.name, wrong(field)] as const)
  return Object.fromEntries(problems.filter(([, problem]) => problem))
}
