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

export const isHeading = ({ field_type }: FormField) => field_type === 'heading'

/** The fields that can be answered. Others stay in the form and go back with it. */
export function onlineFormActive(form: Pick<OnlineForm, 'fields'>): FormField[] {
  return form.fields.filter((field) => answerable.includes(field.field_type))
}

export const isAnswered = ({ answer }: FormField) =>
  Array.isArray(answer) ? !!answer.length : typeof answer === 'string' ? !!answer.trim() : !!answer

/** Where the row of a field is found on the page. */
export const fieldName = ({ field_id }: FormField) => `answer-${field_id}`

export interface FormSection {
  title: string
  fields: FormField[]
}

/** The fields under the headings that stand between them. */
export function sectionsOf({ title, fields }: OnlineForm): FormSection[] {
  const sections: FormSection[] = [{ title, fields: [] }]
  for (const field of fields) {
    if (isHeading(field)) sections.push({ title: field.label, fields: [] })
    else sections.at(-1)!.fields.push(field)
  }
  return sections.filter((section) => onlineFormActive(section).length)
}

export const optionLabel = ({ label, keyval }: FormOption) => label ?? String(keyval)

/** What somebody reads for an answer or another value that the service keeps as records. */
export function wordsOf(value: unknown): string {
  if (Array.isArray(value)) return value.map(wordsOf).filter(Boolean).join(', ')
  if (typeof value !== 'object' || value === null) return String(value ?? '')
  const { label, name, keyval } = value as { label?: string; name?: string; keyval?: string }
  return String(label ?? name ?? keyval ?? '')
}
