import { LONGEST_TITLE } from '../src/core/lengths'
import { Refusal } from './refusal'
import type { Asked } from './server'

/** No record of ours is nearly as deep; what goes through them step by step would find no end. */
const DEEPEST = 100

/** Texts are made of what somebody sent: of a list or a record that refuses the request. A number is a text, too. */
const asText = {
  value(this: object, hint: string) {
    if (hint === 'number') return Array.isArray(this) ? Number(this.join()) : NaN
    throw new Refusal(422, 'A list was sent where a text belongs.')
  },
}

/** Fields by which people find records in lists. */
const titles = [
  ...['name', 'title', 'subject', 'firstname_usr', 'middlename_usr', 'lastname_usr', 'title_task'],
  ...['mail_subject', 'venue_name', 'widget_name', 'friendly_name', 'type_vtk'],
]

/**
 * Looks at all that a request brings before its route does. What devices send from their queue is never refused for a
 * text: there nobody is left to correct it.
 */
export function checkIncoming({ query, body, params, routeOptions }: Asked): void {
  const isQueued = !!routeOptions.config.queued
  // Every object has something of these names, such as "constructor".
  if (Object.values(params as object).some((name) => String(name) in {}))
    throw new Refusal(422, 'There is nothing of that name.')

  let level = [query, body]
  for (let depth = 0; level.length; depth++) {
    if (depth > DEEPEST) throw new Refusal(422, 'What was sent is nested too deeply.')
    const below: unknown[] = []
    for (const value of level) {
      if (typeof value === 'string' && value.includes('\0') && !isQueued)
        throw new Refusal(422, 'A text has characters that nobody can read.')
      if (typeof value !== 'object' || !value || Buffer.isBuffer(value)) continue
      Object.defineProperty(value, Symbol.toPrimitive, asText)
      for (const one of Object.values(value)) below.push(one)
    }
    level = below
  }

  const sent = (body ?? {}) as Record<string, unknown>
  const unchanged = String(sent.unchanged ?? '').split(',')
  const long = titles.filter((name) => {
    const text = sent[name]
    return typeof text === 'string' && text.length > LONGEST_TITLE && !unchanged.includes(name)
  })
  if (long.length && !isQueued) {
    const text = `This may have at most ${LONGEST_TITLE} characters.`
    throw new Refusal(422, Object.fromEntries(long.map((name) => [name, text])))
  }
}
