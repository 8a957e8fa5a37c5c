import type { fields } from '../../../src/shared/questions/formFields'
import type { Type } from '../fixed/classification'

type Field = keyof typeof fields

/** Begins a new page among the fields. */
export const PAGE_BREAK = 0

/** A part of the incident form that asks the form's own fields. Each stands in a file of form/. */
export interface Fieldset {
  /** "st7" is civil recovery, "st18" keyholders: the form itself hides and shows these two. */
  id: string
  tab: 'Overview' | 'Details' | 'Finish'
  /** Orders the parts of a tab. The questions about the incident stand at 50. */
  place: number
  title: string
  fields: (Field | typeof PAGE_BREAK)[]
  required?: Field[]
  /** The types of incidents that it belongs to; all unless said otherwise. */
  types?: Type[]
}

export const defineFieldset = (fieldset: Fieldset): Fieldset => fieldset
