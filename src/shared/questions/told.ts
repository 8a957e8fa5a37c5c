import { shownByServer } from '@/core/dates'
import type { DynamicAnswerEntry } from './answers'
import { controlsOf, pickedFormats, readDate } from './dates'
import type { Question } from './question'
import { asksWhen } from './questionTypes'

/**
 * An answer in words, as it was given: the text that is sent of a date depends on what somebody picked last. Moments are
 * told by the server's clock, and formatted text stays formatted.
 */
export function toldAnswer(
  question: Pick<Question, 'type' | 'format'>,
  { answer, dateAnswer }: Pick<DynamicAnswerEntry, 'answer' | 'dateAnswer'>,
): string {
  const { type, format } = question
  const texts = [answer].flat().filter((text): text is string => typeof text === 'string' && !!text)
  const [text] = texts
  if (text && type === 'line' && pickedFormats.includes(format)) return shownByServer(text) || text
  if (!text || !asksWhen(type)) return texts.join(', ')
  const { dt, hrSelect, minSelect } = { ...readDate(text), ...dateAnswer }
  const { date, time } = controlsOf(question) ?? { date: true, time: true }
  return [date && dt, time && hrSelect && `${hrSelect}:${minSelect}`].filter(Boolean).join(' ')
}
