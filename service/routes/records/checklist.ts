import { same } from '../../../src/core/compare'
import { wordsOf, type FormField, type OnlineForm } from '../../../src/shared/forms/onlineForm/onlineForm'
import type { ChangeSince } from '../../../src/shared/records/trail/trail'
import { changedFields } from '../../changes'
import type { Answers, Checklist } from '../../data/fixed/checklists'
import type { SignedIn } from '../../sessions'
import { sentTime } from '../../times'

/** What people did with the checklist of a record, as the record keeps it. */
export interface Filled {
  answers?: Answers
  /** The drawing as a data address. */
  signature?: string
  /** Whose it is. Missing until 2.0. */
  signed_by?: number
  /** Who has answered otherwise since, and when last. */
  changed_since?: ChangeSince[]
}

/** Whether somebody has signed what can't be completed without: nobody signs for others. */
export const isSigned = (
  checklist: Checklist | undefined,
  { signature, signed_by }: Filled,
  user: Pick<SignedIn, 'id'>,
) => checklist?.signature !== 'mandatory' || (!!signature && signed_by === user.id)

/** A checklist as pages show it, with what is there already; also for records without one. */
export function formOf(
  checklist: Checklist | undefined,
  { answers = {}, signature = '', changed_since }: Filled,
) {
  const fields = checklist?.fields ?? []
  const online_form: OnlineForm = {
    title: checklist?.title ?? '',
    fields: fields.map(({ example: _example, ...field }) => ({ ...field, answer: answers[field.field_id] })),
  }
  return {
    online_form,
    display_form: Number(fields.length > 0),
    display_signature: Number(!!checklist?.signature),
    signature_mandatory: Number(checklist?.signature === 'mandatory'),
    signature,
    changed_since,
  }
}

/** An answer as its field takes it: texts as they were written, and choices only if they are offered. */
function answerTo({ field_type, options = [] }: FormField, sent: unknown): FormField['answer'] {
  const chosen = (one: unknown) => {
    const key = typeof one === 'object' && one ? (one as { keyval?: unknown }).keyval : one
    return options.filter(({ keyval }) => same(keyval, key))
  }
  if (field_type === 'checkbox') return [sent].flat().flatMap(chosen)
  if (options.length) return chosen(sent)[0]
  return typeof sent === 'string' ? sent : undefined
}

/** What is there once somebody has sent their answers, and perhaps a signature. */
export function filledBy(
  { id, name }: Pick<SignedIn, 'id' | 'name'>,
  checklist: Checklist | undefined,
  before: Filled,
  input: Record<string, unknown>,
): Filled {
  const { form_response, signature } = changedFields(input)
  const left = String(input.unchanged ?? '').split(',')
  const sent = Array.isArray(form_response)
    ? (form_response as { field_id?: unknown; answer?: unknown }[])
    : []
  const answers = Object.fromEntries(
    (checklist?.fields ?? []).flatMap((field) => {
      if (left.includes(String(field.field_id))) return []
      const response = sent.find((one) => same(one?.field_id, field.field_id))
      return response ? [[field.field_id, answerTo(field, response.answer)]] : []
    }),
  )
  const isDrawn = !!checklist?.signature && String(signature ?? '').startsWith('data:image/')
  // Whoever sends back what a colleague drew has not signed.
  const isNew = isDrawn && signature !== before.signature
  const isOther = Object.entries(answers).some(
    ([field, answer]) => wordsOf(answer) !== wordsOf(before.answers?.[Number(field)]),
  )
  const isOthers = before.signature && before.signed_by !== id
  const earlier = (before.changed_since ?? []).filter((change) => change.name !== name)
  const changed = isOthers && isOther && [...earlier, { name, time: sentTime(new Date()) }]
  return {
    ...before,
    ...(checklist && { answers: { ...before.answers, ...answers } }),
    ...(changed && { changed_since: changed }),
    ...(isNew && { signature: String(signature), signed_by: id, changed_since: undefined }),
  }
}
