/*
 * Collects the police references and the details of two officers, each with a police force, into
 * the respondingOfficer record of the security incident. Reading goes through officerOf, which
 * works from the report and the configuration, and every change goes through write, which merges
 * it into what is there. Entering the step refreshes the list of forces, from which forceOf takes
 * the current entry for a stored choice. Nothing here is required; only e-mail addresses are
 * checked.
 */
import { same } from '@/core/compare'
import { within, type Find } from '@/elements/select/options'
import { ValidationTypeTable } from '@/shared/questions/check'
import { fields } from '@/shared/questions/formFields'
import { officerOf } from '../../model/implied'
import type { PoliceForce, RespondingOfficer } from '../../model/parts/police'
import { policeForces } from '../../model/policeForces'
import { defineStep, ReportStep, type Missing } from '../contract'

interface Input {
  name: keyof RespondingOfficer & string
  label: string
  type?: 'email' | 'tel'
}

interface Officer {
  title: string
  force: 'selectedRespondingOfficer' | 'selectedOfficerInCharge'
  inputs: Input[]
}

const { fits: isAddress, text: noAddress } = ValidationTypeTable[4]!

/**
 * Offered as the first force. Its empty id makes chooseForce store null instead of this object.
 */
const nobody: PoliceForce = { id_pat: '', name_pat: 'Not known' }

/** What the police have written the incident down as, and who deals with it. All of it may come later. */
export class OfficerStep extends ReportStep {
  readonly references: Input[] = [
    { name: 'police_log_number', label: this.label('Police log number', 35) },
    { name: 'police_crime_reference_number', label: this.label('Crime reference', 36) },
  ]
  readonly officers: Officer[] = [
    {
      title: this.label('Responding officer', 110),
      force: 'selectedRespondingOfficer',
      inputs: this.inputsOf(
        'responding_officer_name',
        'responding_officer_collar_number',
        'responding_officer_telephone',
        'responding_officer_email',
      ),
    },
    {
      title: this.label('Officer in charge', 2464),
      force: 'selectedOfficerInCharge',
      inputs: this.inputsOf(
        'incharge_officername',
        'incharge_collar_number',
        'incharge_telephone',
        'incharge_email',
      ),
    },
  ]
  readonly forceLabel = this.label('Police force', 43)

  private inputsOf(
    name: Input['name'],
    collar: Input['name'],
    telephone: Input['name'],
    email: Input['name'],
  ): Input[] {
    return [
      { name, label: this.label('Name', 42) },
      { name: collar, label: this.label('Collar number', 41) },
      { name: telephone, label: this.label('Telephone', 45), type: 'tel' },
      { name: email, label: this.label('E-mail', 44), type: 'email' },
    ]
  }

  /**
   * Not awaited, so the step can be used at once. When the refresh fails, the empty handler leaves
   * the configured forces as they were.
   */
  override enter() {
    // The list may have changed since somebody signed in; what the device has does as well.
    policeForces.refresh().then(
      (policeForces) => this.form.configure({ policeForces }),
      () => {},
    )
  }

  readonly findForces: Find<PoliceForce> = async (...page) => {
    const forces = await policeForces.get()
    // The list is put together on each search, so forces refreshed meanwhile are found.
    return within(() => [nobody, ...forces], nameOf)(...page)
  }

  get officer(): RespondingOfficer {
    return officerOf(this.form.report, this.form.configuration)
  }

  forceOf({ force }: Officer): PoliceForce | undefined {
    const chosen = this.officer[force]
    const { policeForces = [] } = this.form.configuration
    // The configured entry comes first because it has the force's present name. A force no longer
    // in the list still shows as it was stored, and null becomes undefined.
    return policeForces.find(({ id_pat }) => same(id_pat, chosen?.id_pat)) ?? chosen ?? undefined
  }

  chooseForce({ force }: Officer, chosen: PoliceForce | null | undefined): void {
    // Null is written out rather than the key left away: a force that was explicitly cleared is
    // then not filled in again from the venue.
    this.write({ [force]: chosen?.id_pat ? chosen : null })
  }

  /**
   * The spread order matters: the defaults apply only where the part lacks those keys, and within
   * the officer record the change wins over earlier values. The fallback to an empty object also
   * covers the '' that the question about the police leaves there.
   */
  write(change: RespondingOfficer): void {
    const { report } = this.form
    const { securityIncident: part } = report
    report.securityIncident = {
      // Whoever names an officer says that the police know.
      ...{ isPoliceInform: 'yes', whyNot: '' },
      ...part,
      respondingOfficer: { ...(part?.respondingOfficer || {}), ...change },
    }
    this.form.banner = []
  }

  override missing(): Missing {
    const addresses = this.officers.flatMap(({ inputs }) => inputs.filter(({ type }) => type === 'email'))
    return Object.fromEntries(
      addresses.map(({ name }) => {
        // An empty or blank address passes, while 'jo@' gets the message. Both officers' e-mail
        // fields are checked, each under its own name.
        const address = String(this.officer[name] ?? '').trim()
        return [name, !!address && !isAddress.test(address) && noAddress]
      }),
    )
  }
}

export const nameOf = ({ name_pat }: PoliceForce) => name_pat ?? ''

export default defineStep({
  field: fields.policeOfficer,
  step: OfficerStep,
  view: () => import('./OfficerStep.vue'),
})
