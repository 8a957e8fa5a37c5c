import type { Id } from '@/core/ids'
import type { Problems } from '@/shared/forms/form'
import { hinted } from '@/shared/forms/recordForm/fields'
import { RecordForm } from '@/shared/forms/recordForm/recordForm'
import { blankOffender, offenderForm, type OffenderFields } from '@/shared/registers/offenders/offenderForm'

/** Papers without a number can't be looked up later. */
const isUnnumbered = ({ form_identity }: OffenderFields) =>
  form_identity.some(
    (paper) =>
      (paper.form_identity_usr || paper.form_identity_other?.trim()) && !paper.form_identity_refernce?.trim(),
  )

/** The form of the register, which asks for more than a report does. */
export function formFor(id?: Id, linked?: Id, venue?: Id): RecordForm<OffenderFields> {
  const form = new RecordForm<OffenderFields>(
    {
      ...offenderForm,
      place: linked ? `offender ${linked}` : venue ? `venue ${venue}` : undefined,
      blank: () => ({
        ...blankOffender(),
        linkedOffenderId: linked,
        ...(venue && { venues_usr: [venue] }),
      }),
      sections(entered, isNew) {
        const hint = linked
          ? 'This offender will be linked with the one whose page you came from.'
          : undefined
        return hinted(offenderForm.sections(entered, isNew), hint)
      },
      check(entered): Problems {
        return {
          ...offenderForm.check!(entered),
          ...(isUnnumbered(entered) && {
            form_identity: 'Please enter the reference number of each document.',
          }),
          // A face or a scar will do, but an empty record helps nobody.
          ...(!form.begun &&
            form.id === undefined && {
              firstname_usr: 'Please enter something by which this offender can be recognised.',
            }),
        }
      },
    },
    id,
  )
  return form
}
