import type { Id } from '@/core/ids'

/** A choice of a field. */
export interface FormOption {
  keyval: Id
  label?: string
}

export interface FormField {
  field_id?: Id
  field_type: string
  label: string
  options?: FormOption[]
  /** A text, the chosen option, or for a "checkbox" all ticked ones in the order in which they were ticked. */
  answer?: string | FormOption | FormOption[]
}

/** A questionnaire that the service attaches to a kind of note, a task or a conference. */
export interface OnlineForm {
  title: string
  fields: FormField[]
}

const answerable = ['select', 'input', 'textarea', 'checkbox', 'radio']

/** The fields that can be answered. Others stay in the form and go back with it. */
export function onlineFormActive(form: OnlineForm): FormField[] {
  return form.fields.filter((field) => answerable.includes(field.field_type))
}

export const optionLabel = ({ label, keyval }: FormOption) => label ?? String(keyval)

/** What somebody reads for an answer or another value that the service keeps as records. */
export function wordsOf(value: unknown): string {
  if (Array.isArray(value)) return value.map(wordsOf).filter(Boolean).join(', ')
  if (typeof value !== 'object' || value === null) return String(value ?? '')
  const { label, name, keyval } = value as { label?: string; name?: string; keyval?: string }
  return String(label ?? name ?? keyval ?? '')
}
