import { keys } from '@/core/keys'
import { recordAddress, type ListPart } from '@/shared/navigation/modules'
import { personKinds, type PersonKind, type PersonRow } from '@/shared/people/person'
import { peopleRegister } from '@/shared/people/register'
import { listPeople } from '@/shared/people/requests'
import type { Register } from '@/shared/records/register'

export interface ListedPerson extends PersonRow {
  kind: PersonKind
}

/** What the device remembers as the list that somebody saw last; other screens read it too. */
const lists: Record<PersonKind, string> = { victim: 'moveToVictimList', witness: 'moveToWitnessList' }
const kinds = Object.keys(lists) as PersonKind[]

/** The kind that an address asks for, in any of the words that lead here, or else the one that was seen last. */
export const kindOf = (type = keys.get('listType')): PersonKind =>
  ['witness', lists.witness, personKinds.witness.own].includes(type) ? 'witness' : 'victim'

/** Victims and witnesses, one kind at a time. */
export const people: Register<ListedPerson> = {
  ...peopleRegister('victim'),
  address: ({ kind, id_usr }) => recordAddress(personKinds[kind].module, id_usr)!,
  async load(asked, at, signal) {
    const kind = asked.tab as PersonKind
    const page = await listPeople(kind, asked, at, signal)
    keys.set('listType', lists[kind])
    return { ...page, rows: page.rows.map((row) => ({ ...row, kind })) }
  },
  tabs: (counts) =>
    kinds.map((name) => ({
      name,
      label: personKinds[name].plural,
      count: (counts as Record<PersonKind, number> | undefined)?.[name],
    })),
  tabOf: ({ type }: ListPart) => kindOf(type),
  none: (tab) => peopleRegister(tab as PersonKind).none!(tab),
  parts: { [personKinds.victim.own]: 'My victims', [personKinds.witness.own]: 'My witnesses' },
  reported: undefined,
  imports: ['Victims', 'Witnesses'],
}
