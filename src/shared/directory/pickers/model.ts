import type { Id } from '@/core/ids'
import type { HVLConditionList } from '@/shared/search/conditions/conditions'

export type Type = 'single' | 'multiple'
export type ModelType = 'object' | 'id'

type One<Row, Model extends ModelType> = Model extends 'id' ? Id : Row

/** What a picker's model holds: a record or its id, or a list of them for "multiple". */
export type Picked<Row, Amount extends Type, Model extends ModelType> = Amount extends 'multiple'
  ? One<Row, Model>[]
  : One<Row, Model> | null | undefined

export interface PickerProps<Amount extends Type, Model extends ModelType> {
  type?: Amount
  /** Whether the model holds records or ids. */
  modelType?: Model
  /** Shows how many are chosen in place of their names. */
  showAsCount?: boolean
  uniqueId?: string
  /** Stands in the field while nothing is chosen. */
  placeHolder?: string
  /** Stands in the field above what is chosen; leave it out below a label of the form's. */
  label?: string
  disabled?: boolean
  /** What everything offered must be, such as `myVenues()`, `myStaff()`, `venuesHere()` or `venueConditions(filter)`. */
  conditions?: HVLConditionList
}
