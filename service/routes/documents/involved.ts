import { isOn, same } from '../../../src/core/compare'
import { shownDate } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import type { StoredInjury } from '../../../src/shared/questions/injuries/answers'
import type { IncidentDetailRecord } from '../../../src/shared/registers/incidents/details'
import type { Fact, Paper } from '../../pdf/paper'
import type { Told } from './made'
import { line, money, text, yes } from './words'

/** Where the portraits of an offender lie. */
type Pictures = (offender: number) => string[]

const regions = [
  [1, 'Head'],
  [2, 'Left arm'],
  [3, 'Right arm'],
  [4, 'Body'],
  [5, 'Left leg'],
  [6, 'Right leg'],
] as const

const helped = (injury: StoredInjury, who: string) => line(', ', 'Yes', injury[who])
const choice = (value: unknown) => (same(value, 2) ? 'Not sure' : yes(isOn(value)))

/** Who was involved, and how they were hurt. */
export function people(paper: Paper, record: IncidentDetailRecord, tells: Told, pictures: Pictures): void {
  const { linked_offenders: offenders = [], linked_vehicles: vehicles = [] } = record
  const involved = [
    ...(record.linked_victim ?? []).map((person) => ({ ...person, kind: 'Victim' })),
    ...(record.linked_witness ?? []).map((person) => ({ ...person, kind: 'Witness' })),
  ]
  if (offenders.length) {
    tells.modules.push(modules.offender)
    paper.heading('Offenders')
    for (const one of offenders) {
      paper.name(one.name || 'Unknown')
      paper.facts([
        { label: 'Category', value: text(one.offender_category) },
        { label: 'Status', value: text(one.fk_offender_status) },
        { label: 'Gender', value: text(one.gender) },
        { label: 'Born', value: shownDate(text(one.dob_usr)) },
        { label: 'Banned', value: yes(one.is_currently_banned) },
        { label: 'Address', value: line(', ', one.address_usr, one.address_2_usr, one.address_3_usr) },
        { label: 'Telephone', value: text(one.telephone_usr) },
        { label: 'Police action', value: text(one.police_action_taken) },
        { label: 'Result', value: text(one.result_action_taken) },
      ])
      paper.pictures(pictures(Number(one.ofndr_id)).map((source) => ({ source, caption: 'Portrait' })))
    }
  }
  if (involved.length) {
    tells.modules.push(modules.victimWitness)
    paper.heading('Victims and witnesses')
    paper.table(
      [
        { label: 'Name', share: 3, value: ({ Name }) => Name || 'Unknown' },
        { label: '', share: 1.2, value: ({ kind }) => kind },
        { label: 'Telephone', share: 2, value: ({ p_tel, p_phone }) => line('\n', p_tel, p_phone) },
        { label: 'E-mail', share: 3, value: ({ p_email }) => text(p_email) },
      ],
      involved,
    )
  }
  if (vehicles.length) {
    tells.modules.push(modules.vehicle)
    paper.heading('Vehicles')
    paper.table(
      [
        {
          label: 'Number plate',
          share: 1,
          value: ({ licence_plate_vtk }) => text(licence_plate_vtk) ?? 'Unknown',
        },
        {
          label: 'Vehicle',
          share: 2,
          value: (one) => line(' ', one.colour_vtk, one.make_vtk, one.model_vtk),
        },
      ],
      vehicles,
    )
  }
  for (const injury of record.injury ?? []) {
    paper.heading(`Injuries: ${text(injury.Name) ?? 'Unknown'}`)
    paper.facts([
      ...regions.map(([region, name]) => ({
        label: name,
        value: isOn(injury[`option_${region}`]) ? text(injury[`details_${region}`]) || 'Injured' : undefined,
      })),
      { label: 'First aid', value: isOn(injury.first_aid) ? helped(injury, 'first_aid_administered') : 'No' },
      { label: 'Loss of consciousness', value: choice(injury.loss_cons) },
      { label: 'Resuscitation', value: choice(injury.require_resec) },
      {
        label: 'Taken from the scene',
        value: isOn(injury.scene_taken) ? helped(injury, 'scene_taken_hosp') : 'No',
      },
    ])
  }
}

/** What the police and the organisation did about it. */
export function whatWasDone(paper: Paper, record: IncidentDetailRecord, tells: Told): void {
  const one = record.incident_details
  const police: Fact[] = [
    { label: 'Police log number', value: text(one.police_log_number) },
    { label: 'Crime reference', value: text(one.police_crime_reference_number) },
    { label: 'Police force', value: text(one.incharge_police_force) },
    {
      label: 'Responding officer',
      value: line(
        '\n',
        one.responding_officer_name,
        one.responding_officer_collar_number,
        one.responding_officer_telephone,
      ),
    },
    {
      label: 'Officer in charge',
      value: line('\n', one.incharge_officername, one.incharge_collar_number, one.incharge_telephone),
    },
  ]
  if (police.some(({ value }) => value)) {
    paper.heading('Police')
    paper.facts(police)
  }
  const claims = record.Civil_recovery_offenders ?? []
  if (!claims.length) return
  tells.modules.push(modules.offender)
  const nameOf = (id: unknown) =>
    record.linked_offenders?.find(({ ofndr_id }) => same(ofndr_id, id))?.name || 'Unknown'
  paper.heading('Civil recovery')
  paper.table(
    [
      { label: 'From', share: 3, value: ({ ofndr_id }) => nameOf(ofndr_id) },
      { label: 'Status', share: 2, value: ({ civil_recovery_status }) => civil_recovery_status },
      {
        label: 'Goods',
        share: 1,
        number: true,
        value: (claim) => money(claim.civil_recovery_product_stock_value),
      },
      {
        label: 'Claimed',
        share: 1,
        number: true,
        value: ({ civil_recovery_value }) => money(civil_recovery_value),
      },
    ],
    claims,
  )
}
