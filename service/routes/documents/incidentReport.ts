import { join } from 'node:path'
import { shownTime } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import type { AnsweredQuestion, AnswerRow, IncidentDetailRecord } from '../../../src/shared/incidents/details'
import { Paper, type Fact } from '../../pdf/paper'
import type { StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { notesWith, type StoredNote } from '../comms/handOut'
import { trailOf } from '../incidentChanges/trail'
import { incidentDetails } from '../incidents/details'
import { filesOf, isPicture } from '../reports/files'
import type { Told } from './made'

/** What can be made of an incident. Notes and changes are for colleagues only. */
export const templates = [
  { id_it: 1, name_it: 'full report', kind: 'Incident report', isInternal: true },
  { id_it: 2, name_it: 'report for the police', kind: 'Incident report for the police', isInternal: false },
]

type Template = (typeof templates)[number]

/** Words that have one, with a mark between them. */
const line = (mark: string, ...words: unknown[]) =>
  words
    .map((word) => String(word ?? '').trim())
    .filter(Boolean)
    .join(mark)
const text = (value: unknown) => line('', value) || undefined
const money = (value: unknown) => (value == null || value === '' ? undefined : `£${Number(value).toFixed(2)}`)
const yes = (flag: unknown) => (Number(flag) ? 'Yes' : 'No')

/** An incident as a document to hand over, with all that whoever asks may see of it. */
export async function incidentReport(
  store: Store,
  folder: string,
  user: SignedIn,
  incident: StoredIncident,
  template: Template,
  origin: string,
): Promise<{ file: Buffer; tells: Told }> {
  const record = incidentDetails(store, user, incident, origin) as unknown as IncidentDetailRecord
  const { name: organisation } = store.one<{ name: string }>('SELECT name FROM organisations WHERE id = ?', [
    user.organisation,
  ])!
  const details = record.incident_details
  const title = line(': ', details.incident_category, details.reference_no)
  const made = `Made by ${user.name} on ${shownTime(new Date())}`
  const paper = new Paper(
    title,
    organisation,
    line(' · ', organisation, details.reference_no, made, 'Confidential'),
  )

  paper.head(organisation, template.kind)
  paper.title(title, line(' · ', details.incident_title, line(': ', details.Outcome, details.Type)))
  overview(paper, record)
  whatHappened(paper, record)
  const told: Told = { modules: [], incidents: [] }
  people(paper, record, told)
  whatWasDone(paper, record)
  files(paper, store, folder, incident)
  signature(paper, record)
  linked(paper, record, told)
  if (template.isInternal) internal(paper, store, user, incident, told)
  return { file: await paper.finish(), tells: told }
}

function overview(
  paper: Paper,
  { incident_details: one, multiple_location: venues = [] }: IncidentDetailRecord,
): void {
  const isPlace = !one.venue && one.latitude && one.longitude
  paper.facts([
    { label: 'Status', value: text(one.statusName) },
    { label: 'Priority', value: text(one.incident_priority) },
    { label: 'Severity', value: text(one.severityName) },
    { label: 'Start', value: shownTime(one.date) },
    { label: 'Finish', value: shownTime(one.finish_date) },
    { label: 'Reported', value: shownTime(one.created_time) },
    { label: 'Reported by', value: line('\n', one.reported_by, one.reported_level) },
    { label: 'Telephone', value: text(one.reported_telephone ?? one.reported_mobile) },
    { label: 'E-mail', value: text(one.reported_email) },
  ])
  paper.heading('Where')
  paper.facts([
    {
      label: venues.length > 1 ? 'Venues' : 'Place',
      value:
        venues.length > 1
          ? venues.map(({ name, postcode }) => line(', ', name, postcode)).join('\n')
          : line(
              '\n',
              one.venue || one.name,
              one.unknown_location_note !== one.name && one.unknown_location_note,
            ),
    },
    {
      label: 'Address',
      value: line('\n', one.address, one.address2, one.address3, line(' ', one.county, one.postcode)),
    },
    { label: 'Site code', value: line(' / ', one.venue_code, one.venue_site_number) },
    { label: 'Position', value: isPlace ? `${one.latitude}, ${one.longitude}` : undefined },
  ])
}

function whatHappened(paper: Paper, record: IncidentDetailRecord): void {
  const { description } = record.incident_details
  const answers = (record.dyn_question_answer ?? []).flatMap(told)
  const { products = [], ...sums } = record.linked_products ?? {}
  if (description?.trim() || answers.length) paper.heading('What happened')
  if (description?.trim()) paper.paragraph(description.replace(/<br ?\/?>/g, '\n'))
  paper.facts(answers)
  if (!products.length) return
  paper.heading('Goods')
  paper.table(
    [
      {
        label: 'Product',
        share: 5,
        value: (one) =>
          line('\n', one.product_name, line(' · ', one.product_type, one.product_brand, one.product_code)),
      },
      { label: 'Size', share: 1.2, value: ({ product_size }) => text(product_size) },
      { label: 'Value', share: 1.4, number: true, value: ({ unit_value }) => money(unit_value) },
      { label: 'Quantity', share: 1.2, number: true, value: ({ quantity }) => text(quantity) },
      { label: 'Recovered', share: 1.4, number: true, value: ({ recovered_qty }) => text(recovered_qty) },
      { label: 'Damaged', share: 1.3, number: true, value: ({ damaged_qty }) => text(damaged_qty) },
    ],
    products,
  )
  paper.facts([
    { label: 'Total value', value: money(sums.total_products_value) },
    { label: 'Recovered', value: money(sums.recovered_products_value) },
    { label: 'Damaged', value: money(sums.damaged_products_value) },
  ])
}

/** The questions that were answered, whatever shape their answers have. */
function told({ question = '', answer, group_title }: AnsweredQuestion): Fact[] {
  if (!Array.isArray(answer)) return [{ label: question, value: text(answer) }]
  return answer.map((row) => ({ label: row.question || question || group_title || '', value: answerOf(row) }))
}

function answerOf({ answer, multi, day, startH, startM, endH, endM, how }: AnswerRow): string | undefined {
  if (day) return line(' ', day, `${startH}:${startM} – ${endH}:${endM}`, how)
  if (multi?.length) return multi.map(({ file_name }) => file_name ?? 'File').join(', ')
  const words = [answer].flat().filter((word) => typeof word === 'string' || typeof word === 'number')
  return words.join(', ') || undefined
}

function people(paper: Paper, record: IncidentDetailRecord, tells: Told): void {
  const { linked_offenders: offenders = [], linked_vehicles: vehicles = [] } = record
  const involved = [
    ...(record.linked_victim ?? []).map((person) => ({ ...person, kind: 'Victim' })),
    ...(record.linked_witness ?? []).map((person) => ({ ...person, kind: 'Witness' })),
  ]
  if (offenders.length) {
    tells.modules.push(modules.offender)
    paper.heading('Offenders')
    for (const one of offenders) {
      paper.facts([
        { label: 'Name', value: one.name || line(' ', one.firstname_usr, one.lastname_usr) || 'Unknown' },
        { label: 'Category', value: text(one.offender_category) },
        { label: 'Status', value: text(one.fk_offender_status) },
        { label: 'Gender', value: text(one.gender) },
        { label: 'Born', value: text(one.dob_usr) },
        { label: 'Banned', value: yes(one.is_currently_banned) },
        { label: 'Address', value: line(', ', one.address_usr, one.address_2_usr, one.address_3_usr) },
        { label: 'Telephone', value: text(one.telephone_usr) },
        { label: 'Police action', value: text(one.police_action_taken) },
        { label: 'Result', value: text(one.result_action_taken) },
      ])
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
}

function whatWasDone(paper: Paper, record: IncidentDetailRecord): void {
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
  const nameOf = (id: unknown) => {
    const person = record.linked_offenders?.find(({ ofndr_id }) => String(ofndr_id) === String(id))
    return person?.name || line(' ', person?.firstname_usr, person?.lastname_usr) || 'Unknown'
  }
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

/** Pictures as they are, and the names of everything else that belongs to the report. */
function files(paper: Paper, store: Store, folder: string, { id }: StoredIncident): void {
  const all = filesOf(store, id)
  if (!all.length) return
  const pictures = all.filter(isPicture)
  paper.heading(pictures.length ? 'Pictures' : 'Files')
  const unshown = paper.pictures(
    pictures.map(({ content, name }) => ({ source: join(folder, content), caption: name })),
  )
  const others = [...unshown, ...all.filter((file) => !isPicture(file)).map(({ name }) => name)]
  if (others.length) paper.paragraph(`Kept with the report: ${others.join(', ')}`)
}

function signature(paper: Paper, { incident_details: one }: IncidentDetailRecord): void {
  const drawing = /^data:image\/(?:png|jpe?g);base64,(.+)$/.exec(one.digital_signature ?? '')?.[1]
  if (!drawing) return
  paper.heading('Signature')
  paper.drawing(Buffer.from(drawing, 'base64'))
  paper.paragraph(line(', ', one.reported_by, shownTime(one.signature_time)), { size: 9 })
}

function linked(paper: Paper, { linked_incident: incidents = [] }: IncidentDetailRecord, tells: Told): void {
  if (!incidents.length) return
  tells.incidents.push(...incidents.map(({ linked_inc, inc_id }) => Number(linked_inc ?? inc_id)))
  paper.heading('Linked incidents')
  paper.table(
    [
      { label: 'Reference', share: 1.3, value: ({ reference_no }) => reference_no },
      { label: 'What', share: 4, value: ({ type, outcome }) => line(' · ', type, outcome) },
      { label: 'Date', share: 1.8, value: ({ date }) => shownTime(date) },
      { label: 'Status', share: 1.2, value: ({ status }) => status },
    ],
    incidents,
  )
}

function internal(paper: Paper, store: Store, user: SignedIn, { id }: StoredIncident, tells: Told): void {
  const notes = user.may(modules.comms, 'view')
    ? store.all<StoredNote>(
        `${notesWith} WHERE module = ? AND record_id = ? ORDER BY added, comms_notes.id`,
        [modules.incidentReport, id],
      )
    : []
  if (notes.length) {
    tells.modules.push(modules.comms)
    paper.heading('Notes')
    for (const { added, firstname, lastname, text: words } of notes) {
      paper.facts([{ label: `${firstname} ${lastname}, ${shownTime(added)}`, value: words, full: true }])
    }
  }
  const changes = trailOf(store, user, id).reverse()
  if (!changes.length) return
  paper.heading('Changes')
  paper.table(
    [
      { label: 'What', share: 3, value: ({ status }) => status },
      { label: 'Who', share: 2, value: (change) => change.user },
      { label: 'When', share: 1.5, value: ({ date_changed, time }) => `${date_changed} ${time}` },
    ],
    changes,
  )
}
