import type { Outcome, Type } from '../fixed/classification'

/** Something that happens again and again, as people would report it. */
export interface Story {
  type: Type
  outcome: Outcome
  /** From 1 to 3: its priority and its severity. */
  weight: 1 | 2 | 3
  /** Areas of venues in which it happens. */
  at: string[]
  /** Here and in the other texts {place} stands for the area, {goods} for what was taken and {time} for when it began. */
  title: string
  text: string
  /** Goods were involved. */
  goods?: true
  /** By the question's id. */
  answers?: Record<number, string | string[]>
  /** Between which hours, where that matters. */
  hours?: [from: number, to: number]
  /** How often it happens for each time that the others do. */
  often?: number
}
