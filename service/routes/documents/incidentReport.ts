import { join } from 'node:path'
import { same } from '../../../src/core/compare'
import { shownTime } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import type {
  AnsweredQuestion,
  AnswerRow,
  IncidentDetailRecord,
} from '../../../src/shared/registers/incidents/details'
import type { Grid } from '../../../src/shared/questions/question'
import { questionTypes } from '../../../src/shared/questions/questionTypes'
import { filledDays, hoursOf } from '../../../src/shared/questions/timetable'
import { picturesOf } from '../../data/recordPictures'
import { Paper, PICTURES, type Fact } from '../../pdf/paper'
import type { StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { notesWith, type StoredNote } from '../comms/handOut'
import { referencesIn, trailOf } from '../incidentChanges/trail'
import { plain } from '../../texts'
import { incidentDetails } from '../incidents/details'
import { filesOf, isPicture, maySeeFile, registerOf, type IncidentFile } from '../reports/files'
import { people, whatWasDone } from './involved'
import type { Told } from './made'
import { noteFact } from './notes'
import { line, money, text } from './words'

/** What can be made of an incident. Notes and changes are for colleagues only. */
export const templates = [
  { id_it: 1, name_it: 'full report', kind: 'Incident report', isInternal: true },
  { id_it: 2, name_it: 'report for the police', kind: 'Incident report for the police', isInternal: false },
]

type Template = (typeof templates)[number]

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
  const told: Told = { modules: [], incidents: [] }
  overview(paper, record, hidesPlaces(store, user), told)
  whatHappened(paper, record)
  people(paper, record, told, (offender) => portraits(store, folder, offender))
  whatWasDone(paper, record, told)
  files(
    paper,
    folder,
    filesOf(store, incident.id).filter((file) => maySeeFile(user, file)),
    told,
  )
  signature(paper, record)
  linked(paper, record, told)
  if (template.isInternal) internal(paper, store, user, incident, origin, told)
  return { file: await paper.finish(), tells: told }
}

/** Some organisations tell only roughly where something happened. */
const hidesPlaces = (store: Store, { organisation }: SignedIn) =>
  store.count("incident_configuration WHERE org_id = ? AND record ->> 'restrictOutcode'", [organisation]) > 0

function overview(
  paper: Paper,
  { incident_details: one, multiple_location: venues = [] }: IncidentDetailRecord,
  isRough: boolean,
  tells: Told,
): void {
  const reached = {
    telephone: text(one.reported_telephone ?? one.reported_mobile),
    email: text(one.reported_email),
  }
  // How to reach colleagues is for those who may look them up.
  if (reached.telephone || reached.email) tells.modules.push(modules.staff)
  const isPlace = !isRough && !one.venue && one.latitude && one.longitude
  paper.facts([
    { label: 'Status', value: text(one.statusName) },
    { label: 'Priority', value: text(one.incident_priority) },
    { label: 'Severity', value: text(one.severityName) },
    { label: 'Start', value: shownTime(one.date) },
    { label: 'Finish', value: shownTime(one.finish_date) },
    { label: 'Reported', value: shownTime(one.created_time) },
    { label: 'Reported by', value: line('\n', one.reported_by, one.reported_level) },
    { label: 'Telephone', value: reached.telephone },
    { label: 'E-mail', value: reached.email },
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
              one.name || one.venue,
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
  const description = text(record.incident_details.description)
  const answers = (record.dyn_question_answer ?? []).flatMap(told)
  const { products = [], ...sums } = record.linked_products ?? {}
  if (description || answers.length) paper.heading('What happened')
  if (description) paper.paragraph(description)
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
  const days = filledDays(answer)
  if (days.length) {
    return [
      { label: question, value: days.map((day) => line(' ', day.day, hoursOf(day), day.how)).join('\n') },
    ]
  }
  return answer.map((row) => ({ label: row.question || question || group_title || '', value: answerOf(row) }))
}

function answerOf(row: AnswerRow): string | undefined {
  const { answer, multi, grid } = row
  if (grid) return cellsOf(grid)
  if (multi?.length) return multi.map(({ file_name }) => file_name ?? 'File').join(', ')
  // A drawing stands there as its address.
  const words = [answer]
    .flat()
    .filter((word) => typeof word === 'string' && !/^(data|https?):\S+$/.test(word))
  const all = words.join(', ')
  return text(same(row.question_type, questionTypes.formattedText) ? plain(all) : all)
}

/** The filled cells of a table, row by row, under the names of their columns. */
function cellsOf({ columns, questions }: Grid): string {
  const rows: string[][] = []
  questions.forEach(({ template_column_value: value, template_dropdown_value: choices }, index) => {
    const place = index % columns.length
    if (!place) rows.push([])
    const chosen = choices?.find(({ id }) => same(id, value))?.question_options ?? value
    if (chosen) rows.at(-1)!.push(`${columns[place].template_column_name}: ${chosen}`)
  })
  return rows
    .map((row) => row.join(', '))
    .filter(Boolean)
    .join('\n')
}

/** Photos of somebody; drawings stand in for them where nobody has one. */
const portraits = (store: Store, folder: string, offender: number) =>
  picturesOf(store, 'Offender', offender)
    .filter(({ media_type }) => /jpeg|png/.test(media_type))
    .slice(0, 2)
    .map(({ content }) => join(folder, content))

/** Pictures as they are, and the names of everything else that belongs to the report. */
function files(paper: Paper, folder: string, all: IncidentFile[], tells: Told): void {
  if (!all.length) return
  tells.modules.push(...all.flatMap((file) => registerOf(file) ?? []))
  const pictures = all.filter(isPicture)
  if (pictures.length) paper.heading('Pictures', PICTURES)
  else paper.heading('Files')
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

function internal(
  paper: Paper,
  store: Store,
  user: SignedIn,
  { id }: StoredIncident,
  origin: string,
  tells: Told,
): void {
  const notes = user.may(modules.comms, 'view')
    ? store.all<StoredNote>(
        `${notesWith} WHERE module = ? AND record_id = ? ORDER BY added, comms_notes.id`,
        [modules.incidentReport, id],
      )
    : []
  if (notes.length) {
    tells.modules.push(modules.comms)
    paper.heading('Notes')
    paper.facts(notes.map((note) => noteFact(store, note, origin)))
  }
  tells.incidents.push(...referencesIn(store, user, id).keys())
  // These name whom money is claimed from.
  const claims = "incident_trail WHERE incident_id = ? AND kind = 'recovery'"
  if (user.may(modules.offender, 'view') && store.count(claims, [id])) {
    tells.modules.push(modules.offender)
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
