import type { Id } from '@/core/ids'
import { listed, type Question } from './question'

/** What an incident is, as far as it decides which questions are asked; -1 while not chosen. */
export interface Classification {
  category: Id
  outcome: Id
  type: Id
}

/** Where it happened. */
export interface Place {
  venue?: Id
  /** The venue's organisations, between commas. */
  organisations?: string
  /** The organisation that the person chose for a venue of several. */
  chosenOrganisation?: Id
}

/** Whether a question belongs to a category, one of its outcomes and one of that outcome's types. */
export function concerns(question: Question, { category, outcome, type }: Classification): boolean {
  if ([category, outcome, type].some((id) => Number(id) < 0)) return false
  return (
    question.categories.includes(String(category)) &&
    (question.types.get(String(outcome))?.includes(String(type)) ?? false)
  )
}

/** Whether a question is asked at this place; one without limits, or a place still unknown, always allows it. */
export function allowedAt(question: Question, place: Place): boolean {
  return allowsOrganisation(question.organisations, place) && allowsVenue(question.venues, place.venue)
}

function allowsOrganisation(allowed: string[] | undefined, place: Place): boolean {
  if (!allowed) return true
  const organisations = listed(place.organisations)
  const organisation = organisations.length > 1 ? place.chosenOrganisation : organisations[0]
  return !(Number(organisation) > 0) || allowed.includes(String(organisation))
}

function allowsVenue(allowed: string[] | undefined, venue: Id | undefined): boolean {
  return !allowed || !(Number(venue) > 0) || allowed.includes(String(venue))
}

/** The questions that the incident form asks by itself; children come with an answer. */
export function questionsOfForm(
  questions: Iterable<Question>,
  classification: Classification,
  place: Place,
): Question[] {
  return [...questions].filter(
    (question) => !question.isChild && concerns(question, classification) && allowedAt(question, place),
  )
}
