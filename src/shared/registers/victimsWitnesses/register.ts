/*
 * Describes the list of one kind of person to the shared register: its columns, words and
 * questions, and where its rows come from. The kind decides the address, the module and the
 * wording, while the columns are the same for both.
 */
import { friendlyTime } from '@/core/dates'
import type { Register } from '@/shared/records/register'
import { categoriesOf, nameOf, personKinds, type PersonKind, type PersonRow } from './person'
import { listPeople, loadPerson } from './requests'

/** The list of all victims, or of all witnesses. */
export const peopleRegister = (kind: PersonKind): Register<PersonRow> => ({
  role: 'victimWitness',
  family: 'victimwitness',
  // One list holds one kind.
  without: ['type'],
  rowKey: 'id_usr',
  load: (asked, at, signal) => listPeople(kind, asked, at, signal),
  columns: [
    { name: 'name', label: 'Name', value: nameOf },
    { name: 'categories', label: 'Category', value: categoriesOf },
    { name: 'email_usr', label: 'E-mail', optional: true },
    { name: 'last_updated', label: 'Last changed', value: (row) => friendlyTime(row.last_updated) },
  ],
  words: 'Name or e-mail',
  none: () => `No matching ${personKinds[kind].title} found.`,
  numbered: true,
  notes: {},
  reported: {
    add: `Are you sure you want to add this ${kind}?`,
    remove: `Are you sure you want to remove this ${kind}?`,
    module: personKinds[kind].module,
    // A row holds only part of the record, so the whole person is fetched by id. No signal goes
    // along, so this request can't be aborted from here.
    whole: async ({ id_usr }) => (await loadPerson(kind, id_usr)).person,
  },
})
