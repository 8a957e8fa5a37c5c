import type { Id } from '@/elements/select/choice'

export type Type = 'single' | 'multiple'
export type ModelType = 'object' | 'id'

type One<Row, Model extends ModelType> = Model extends 'id' ? Id : Row

/** What a picker's model holds: a record or its id, or a list of them for "multiple". */
export type Picked<Row, Amount extends Type, Model extends ModelType> = Amount extends 'multiple'
  ? One<Row, Model>[]
  : One<Row, Model> | null | undefined
