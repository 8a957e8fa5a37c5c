/*
 * Turns what clients send about a conference into stored columns, for a booking and for the
 * answers afterwards. bridgeColumns only checks and converts, and leaves storing to its caller.
 * answerBridge writes the row itself and adds at most one entry to the trail. Both throw a Refusal
 * before anything is written.
 */
import { isOn, same } from '../../../src/core/compare'
import { readMoment } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import { typedText } from '../../../src/core/plainText'
import { bridgePriorities, bridgeTemplates, commsTaskTypes } from '../../data/fixed/choices'
import { keepChange } from '../../data/recordTrail'
import { Refusal } from '../../refusal'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { textOf } from '../../texts'
import { sentTime } from '../../times'
import { filledBy } from '../records/checklist'
import { checklistFor, type StoredBridge } from './bridge'

type Input = Record<string, unknown>

/** The columns that a booking fills. */
export function bridgeColumns(store: Store, user: SignedIn, input: Input) {
  const title = textOf(input.title_task)
  if (!title) throw new Refusal(422, 'Say what the conference is about.')
  // A time that can't be read leaves its place empty and is refused below, just like one that was
  // not sent.
  const [start, end] = [input.date_task, input.date_deadline].map((time) => readMoment(textOf(time)))
  if (!start || !end) throw new Refusal(422, 'Say when the conference begins and ends.')
  if (!end.isAfter(start)) throw new Refusal(422, 'The conference must end after it begins.')
  // Anything but a list counts as nobody invited; it is not an error.
  const sent = Array.isArray(input.assiend_staff) ? (input.assiend_staff as { id_usr?: unknown }[]) : []
  // Asking the users table drops ids of other organisations, unknown ones and duplicates. An
  // unreadable id becomes 0. For example, '2' and 9 are stored as [2] if the organisation has no
  // user 9.
  const staff = store
    .all<{ id: number }>('SELECT id FROM users WHERE org_id = ? AND id IN (SELECT value FROM json_each(?))', [
      user.organisation,
      JSON.stringify(sent.map((one) => Number(one?.id_usr) || 0)),
    ])
    .map(({ id }) => id)
  // A priority, type or template that is not among the known choices is stored as null and does
  // not stop the booking.
  return {
    title,
    description: textOf(input.description_task),
    start: sentTime(start),
    end: sentTime(end),
    priority:
      Object.keys(bridgePriorities)
        .map(Number)
        .find((id) => same(id, input.priority_task)) ?? null,
    type_id: commsTaskTypes.find(({ id_it }) => same(id_it, input.tcl_task_type))?.id_it ?? null,
    template_id:
      bridgeTemplates.find(({ task_type }) => same(task_type, input.template_id))?.task_type ?? null,
    friendly_name: textOf(input.friendly_name),
    voice_greeting: textOf(input.voice_greeting),
    number: typedText(input.conference_number),
    access_code: textOf(input.conference_access_code),
    is_recorded: Number(isOn(input.record)),
    staff,
  }
}

/** Files what somebody answered about a conference, and perhaps that it is done. */
export function answerBridge(store: Store, user: SignedIn, bridge: StoredBridge, input: Input): void {
  const word = textOf(input.form_status).toLowerCase()
  if (!['in progress', 'completed'].includes(word))
    throw new Refusal(422, 'Say whether the conference is done.')
  const isDone = word === 'completed'
  // The signature is taken out here, so it never reaches the stored record.
  const { signature: _never, ...answers } = input
  const record = JSON.stringify(filledBy(user, checklistFor(bridge), JSON.parse(bridge.record), answers))
  // The comparison is between JSON texts, so the order of keys counts as well.
  const isNew = record !== bridge.record
  // Sending the same thing twice ends here quietly. This has to come before the next check, or a
  // repeated 'completed' would be refused with 409.
  if (!isNew && isDone === !!bridge.completed) return
  if (bridge.completed) throw new Refusal(409, 'This conference has been completed already.')
  // A completed conference never gets this far, so writing null can't undo a completion.
  store.update('bridges', bridge.id, { record, completed: isDone ? sentTime(new Date()) : null })
  const change = { module: modules.conferenceBridge, record_id: bridge.id, user_id: user.id }
  // Completing wins: if the answers changed in the same request, only the status entry is kept.
  if (isDone) keepChange(store, { ...change, kind: 'status', value: 1 })
  else if (isNew) keepChange(store, { ...change, kind: 'answers' })
}
