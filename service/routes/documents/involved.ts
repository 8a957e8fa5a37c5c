/*
 * Writes two parts of an incident's PDF straight into the paper that the caller hands over:
 * people() lays out offenders, victims and witnesses, vehicles and injuries, and whatWasDone() the
 * action of the police and the civil recovery. A section gets its heading only when there is
 * something to put under it. Along the way both add module numbers to tells.modules. These are
 * kept with the document, and whoever opens it later needs the right to view each of them.
 */
import { modules } from '../../../src/core/modules'
import { shownDate } from '../../../src/core/dates'
import { listOf } from '../../../src/core/compare'
import type { IncidentDetailRecord } from '../../../src/shared/registers/incidents/details'
import {
  claimedFrom,
  claimFacts,
  claimsOf,
  isWorthNothing,
  totalOf,
} from '../../../src/shared/registers/incidents/told/claims'
import { injuriesOf, injuryHeadings } from '../../../src/shared/registers/incidents/told/injuries'
import {
  banOf,
  clothingOf,
  offenderName,
  outcomeOf,
  personOf,
} from '../../../src/shared/registers/incidents/told/offenders'
import { policeOf, tellsAction } from '../../../src/shared/registers/incidents/told/police'
import { money, type Wording } from '../../../src/shared/registers/incidents/told/wording'
import { offenderChoices } from '../../data/fixed/choices'
import type { Paper } from '../../pdf/paper'
import type { Told } from './made'
import { line, printed, text } from './words'

/** Where the portraits of an offender lie. */
type Pictures = (offender: number) => string[]

/** Who was involved, and how they were hurt. */
export function people(
  paper: Paper,
  record: IncidentDetailRecord,
  words: Wording,
  tells: Told,
  pictures: Pictures,
): void {
  const { label } = words
  const offenders = listOf(record.linked_offenders)
  const vehicles = listOf(record.linked_vehicles)
  // Victims and witnesses share one table, victims first. Each row gets its kind here, because
  // once the lists are joined nothing else in the table would say which of the two a person is.
  const involved = [
    ...listOf(record.linked_victim).map((person) => ({ ...person, kind: label('incident', 2610, 'Victim') })),
    ...listOf(record.linked_witness).map((person) => ({
      ...person,
      kind: label('witness', 2641, 'Witness'),
    })),
  ]
  if (offenders.length) {
    // Added only when an offender is really told of, so a document without any stays readable for
    // people who may not view offenders.
    tells.modules.push(modules.offender)
    paper.heading('Offenders')
    for (const one of offenders) {
      paper.name(offenderName(one))
      // text() turns an empty value into undefined. For the ban, banOf() comes first; without one
      // the answer is "No", except for the category compared here, where the value stays undefined
      // so that the paper doesn't deny a ban.
      paper.facts([
        ...printed(outcomeOf(one, words)),
        { label: label('incident', 92, 'Status'), value: text(one.fk_offender_status) },
        {
          label: label('incident', 2686, 'Banned'),
          // Who is filed under "Banned" may be so without any report.
          value:
            banOf(one, words, shownDate) ??
            (one.offender_category === offenderChoices.category[4] ? undefined : 'No'),
        },
        { label: label('incident', 111, 'Action taken'), value: text(one.police_action_taken) },
        { label: 'Clothing', value: text(clothingOf(one)) },
        ...printed(personOf(one, words)),
      ])
      paper.pictures(pictures(Number(one.ofndr_id)).map((source) => ({ source, caption: 'Portrait' })))
    }
  }
  if (involved.length) {
    tells.modules.push(modules.victimWitness)
    paper.heading('Victims and witnesses')
    paper.table(
      [
        { label: 'Name', share: 3, value: ({ Name }) => Name || label('incident', 2400, 'Unknown') },
        { label: '', share: 1.2, value: ({ kind }) => kind },
        { label: 'Telephone', share: 2, value: ({ p_tel, p_phone }) => line('\n', p_tel, p_phone) },
        { label: 'E-mail', share: 3, value: ({ p_email }) => text(p_email) },
      ],
      involved,
    )
  }
  if (vehicles.length) {
    tells.modules.push(modules.vehicle)
    paper.heading(label('incident', 2501, 'Vehicles'))
    paper.table(
      [
        {
          label: 'Number plate',
          share: 1,
          // text() makes an empty plate undefined, so that "Unknown" can stand in for it. line()
          // then drops an empty plate type, which leaves no blank second line in the cell.
          value: (one) => line('\n', text(one.licence_plate_vtk) ?? 'Unknown', one.plate_type),
        },
        {
          label: 'Vehicle',
          share: 2,
          // Empty parts vanish together with their space: "blue", "" and "van" become "blue van".
          value: (one) => line(' ', one.colour_vtk, one.make_vtk, one.model_vtk),
        },
      ],
      vehicles,
    )
  }
  const headings = injuryHeadings(words)
  for (const { name, regions, care } of injuriesOf(record, words)) {
    paper.heading(`${label('incident', 2737, 'Injuries')}: ${name}`)
    paper.table(
      [
        { label: headings.name, share: 1.5, value: (region) => region.name },
        { label: headings.hurt, share: 1.5, value: ({ hurt }) => hurt },
        { label: headings.places, share: 2.5, value: ({ places }) => places },
        { label: headings.details, share: 3.5, value: ({ details }) => text(details) },
      ],
      regions,
    )
    paper.facts(printed(care))
  }
}

/** What the police and the organisation did about it. */
export function whatWasDone(paper: Paper, record: IncidentDetailRecord, words: Wording, tells: Told): void {
  const { label } = words
  // Ends before anything is written or noted, so claims are left out as well when there is no
  // action to tell.
  if (!tellsAction(record, words)) return
  const police = policeOf(record.incident_details, words)
  if (police.length) paper.heading(label('incident', 2717, 'Police'))
  for (const { title, facts } of police) {
    if (title) paper.name(title)
    paper.facts(printed(facts))
  }
  const claims = claimsOf(record)
  if (!claims.length) return
  // Claims name offenders, so their readers need that right too. people() may have added the same
  // number before; a repeated one doesn't change the outcome of the later check.
  tells.modules.push(modules.offender)
  const isNothing = isWorthNothing(claims)
  const total = isNothing ? label('incident', 2735, 'No goods to recover') : money(totalOf(claims))
  paper.heading(`${label('incident', 2434, 'Civil recovery')}: ${total}`)
  // When the claims are worth nothing, the heading already says so in place of a sum, and no claim
  // is listed below it.
  for (const claim of isNothing ? [] : claims) {
    const offender = claimedFrom(record, claim)
    paper.name(offender ? offenderName(offender) : 'Unknown')
    paper.facts(printed(claimFacts(claim, words)))
  }
}
