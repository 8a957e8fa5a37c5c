import { keys } from '@/core/keys'
import { recordAddress } from '@/shared/application/navigation/modules'
import { personKinds, type PersonKind, type PersonRow } from '@/shared/registers/victimsWitnesses/person'
import { peopleRegister } from '@/shared/registers/victimsWitnesses/register'
import { listPeople } from '@/shared/registers/victimsWitnesses/requests'
import { forKept } from '@/shared/records/kept'
import type { Register, RegisterList } from '@/shared/records/register'

export interface ListedPerson extends PersonRow {
  kind: PersonKind
}

/** What the device remembers as the list that somebody saw last; other screens read it too. */
const lists: Record<PersonKind, string> = { victim: 'moveToVictimList', witness: 'moveToWitnessList' }
const kinds = Object.keys(lists) as PersonKind[]

/** Brings the list into which somebody goes back to the kind of whom they added there. */
export const showKind = (kind: PersonKind) =>
  forKept<RegisterList<ListedPerson>>(people.role, (list) => void (list.tab !== kind && list.turnToTab(kind)))

export const rememberKind = (kind: PersonKind) => keys.set('listType', lists[kind])

/** The kind that an address asks for, in any of the words that lead here, or else the one that was seen last. */
export function kindOf({ type, id }: { type?: unknown; id?: unknown }): PersonKind {
  const named = (word: unknown) =>
    kinds.find((kind) => [kind, lists[kind], personKinds[kind].own].includes(String(word)))
  // Only of witnesses do addresses say what they are.
  return named(type) ?? (id ? undefined : named(keys.get('listType'))) ?? 'victim'
}

const own = Object.fromEntries(kinds.map((kind) => [personKinds[kind].own, 'My victims & witnesses']))

/** Victims and witnesses, one kind at a time. */
export const people: Register<ListedPerson> = {
  ...peopleRegister('victim'),
  address: ({ kind, id_usr }) => recordAddress(personKinds[kind].module, id_usr)!,
  async load(asked, at, signal) {
    const kind = asked.tab as PersonKind
    const page = await listPeople(kind, asked, at, signal)
    return { ...page, rows: page.rows.map((row) => ({ ...row, kind })) }
  },
  tabs: (counts) =>
    kinds.map((name) => ({
      name,
      label: personKinds[name].plural,
      count: (counts as Record<PersonKind, number> | undefined)?.[name],
    })),
  tabOf: (part) => kindOf(part),
  typeOf: (kind, { type = '' }) => (type in own ? personKinds[kind as PersonKind].own : kind),
  none: (tab) => peopleRegister(tab as PersonKind).none!(tab),
  parts: own,
  reported: undefined,
  imports: ['Victims', 'Witnesses'],
}
