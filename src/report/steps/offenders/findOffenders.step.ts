/*
 * Lets the writer of a report find an offender in the register or write down a new one, and turns
 * either into an entry of the report. FindStep does the work; what is here tells it which
 * register, record and form to use. An entry comes from a record through entryOfRecord or from the
 * form through entryOfForm, and fieldsOf leads back from an entry to the form.
 */
import { keys } from '@/core/keys'
import { fields } from '@/shared/questions/formFields'
import {
  reportedOffender,
  type OffenderDetail,
  type OffenderRow,
} from '@/shared/registers/offenders/offender'
import {
  blankOffender,
  offenderForm,
  sentOffender,
  type OffenderFields,
} from '@/shared/registers/offenders/offenderForm'
import record from '@/shared/registers/offenders/record'
import { offenders } from '@/shared/registers/offenders/register'
import { namedOffenders, type Offender } from '../../model/parts/offenders'
import { defineStep } from '../contract'
import { FindStep } from '../find/findStep'
import { atVenueOf, ownVenues, venuesOfNew } from '../find/nearby'

/** Within a report, whoever signed in at an identity service sees no map of the places. */
const shownHere: typeof record = {
  ...record,
  // A record view without sections stays without them, and one with sections loses only 'places'.
  view(detail) {
    const view = record.view(detail)
    const isHosted = !!keys.get('idToken_aws')
    return { ...view, sections: view.sections?.filter(({ name }) => !isHosted || name !== 'places') }
  },
}

export class FindOffendersStep extends FindStep<OffenderRow, OffenderDetail, OffenderFields, Offender> {
  readonly kind = {
    register: offenders,
    record: shownHere,
    form: { ...offenderForm, blank: () => this.blank },
    named: namedOffenders,
    entryOfRecord: (detail: OffenderDetail): Offender => reportedOffender(detail) as Offender,
    entryOfForm: (entered: OffenderFields) =>
      ({
        ...sentOffender(entered),
        venues_usr: ownVenues(entered.venues_usr, this.form.report),
        dob_usr: entered.dob_usr && `${entered.dob_usr}T00:00:00.000Z`,
      }) as Offender,
    // Nothing else: what the report says of them may change while the form is open.
    fieldsOf: (offender: Offender): OffenderFields => {
      // The names in the blank form decide what is taken over. A value that is null or missing
      // becomes the blank one, while 0 stays as it is.
      const asked = Object.entries(this.blank).map(([name, blank]) => [name, offender[name] ?? blank])
      // This undoes what entryOfForm does to the date: '1990-05-01T00:00:00.000Z' becomes
      // '1990-05-01' again.
      return { ...Object.fromEntries(asked), dob_usr: offender.dob_usr?.slice(0, 10) ?? '' }
    },
    none: 'Please add/select an offender.',
    nextNames: 'Next and Save name this person as an offender in the report.',
  }
  protected readonly selected = fields.selectedOffenders
  protected override readonly leavesAtOnce = true

  get way() {
    return this.form.report.namesBy.offenders
  }

  protected override get given() {
    return { venues_usr: venuesOfNew(this.form.report) }
  }

  /**
   * Worked out at each reading, so the venues follow the report. They come last and so win over
   * those of blankOffender.
   */
  private get blank(): OffenderFields {
    return { ...blankOffender(), ...this.given }
  }

  /** Whoever did it there has often been there before. */
  protected override get nearby() {
    return atVenueOf(this.form.report)
  }
}

export default defineStep({
  field: fields.findOffenders,
  step: FindOffendersStep,
  view: () => import('./FindOffendersStep.vue'),
})
