import type { Id } from '@/core/ids'
import { personKinds, type PersonKind } from '@/shared/registers/victimsWitnesses/person'
import { personForm, type PersonFields } from '@/shared/registers/victimsWitnesses/personForm'
import { showKind } from './register'
import { RecordForm } from '@/shared/forms/recordForm/recordForm'

/** Asked of somebody new; whoever is in a list stays in it. */
type RegisterFields = PersonFields & { kind?: PersonKind }

/** The form of the register, which also asks of which kind somebody is. */
export function formFor(kind: PersonKind, id?: Id, venue?: Id): RecordForm<RegisterFields> {
  const form = personForm(kind)
  if (id !== undefined) return new RecordForm(form, id)
  const options = (Object.keys(personKinds) as PersonKind[]).map((one) => ({
    id: one,
    label: personKinds[one].title,
  }))
  const made: RecordForm<RegisterFields> = new RecordForm<RegisterFields>({
    ...form,
    place: venue ? `venue ${venue}` : undefined,
    blank: () => ({ ...form.blank(), ...(venue && { venues_usr: [venue] }) }),
    async insert(entered, sent) {
      const id = await form.insert!(entered, sent)
      showKind(kind)
      return id
    },
    sections: (entered) => [
      // Somebody whose pictures still have to go has their place already.
      ...(made.id === undefined
        ? [{ fields: [{ name: 'kind', label: 'Who is it?', as: 'buttons', options, wide: true } as const] }]
        : []),
      ...form.sections(entered),
    ],
  })
  return made
}
