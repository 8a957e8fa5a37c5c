import { shallowRef } from 'vue'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'

/** A record that somebody wants in their report, with the number of its module and what the report takes of it. */
export interface AttachedRecord {
  module: Id
  id: Id
  record: object
}

const NAME = 'attachedRecords'
const stored = () => keys.read<AttachedRecord[]>(NAME) ?? []

/** They wait on the device until a report opens, and go when the person signs out. */
const attached = shallowRef(stored())
// A report in another tab may take them.
addEventListener('storage', ({ key }) => key === NAME && (attached.value = stored()))

function keep(records: AttachedRecord[]): void {
  attached.value = records
  keys.write(NAME, records)
}

const without = (records: AttachedRecord[], module: Id, id: Id) =>
  records.filter((one) => !same(one.module, module) || !same(one.id, id))

export const isAttached = (module: Id, id: Id) =>
  attached.value.some((one) => same(one.module, module) && same(one.id, id))

/** What was known of the record before goes. */
export function attach(added: AttachedRecord): void {
  keep([...without(stored(), added.module, added.id), added])
}

export const detach = (module: Id, id: Id) => keep(without(stored(), module, id))

/** Hands over what waits of a module, to the report that has just opened. */
export function takeAttached(module: Id): AttachedRecord[] {
  const taken = stored().filter((one) => same(one.module, module))
  if (taken.length) keep(stored().filter((one) => !same(one.module, module)))
  return taken
}
