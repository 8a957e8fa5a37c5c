/*
 * Runs the panels without a page, against the test service and its store. A small object plays the
 * open incident: it holds the record and fetches it anew on reload, which is how a panel's change
 * becomes visible to the checks. Most tests follow one pattern: do something, have the service
 * refuse it or do it twice at once, then compare the record, the notices and the stored rows.
 */
import { beforeEach, expect, test } from 'vitest'
import { modules } from '@/core/modules'
import { IncidentReport, referenceConditions } from '@/shared/registers/incidents/incidentReport'
import { notices } from '@/ui/notices'
import { service, signIn } from '../../../../tests/support/service'
import type { OpenIncident } from '../incident'
import { templatesOf } from '../templates'
import { CivilRecoveryClaims, NOTHING } from './civilRecovery'
import { Endorsement } from './endorsement'
import { LinkedIncidents } from './linkedIncidents'
import { PdfExport } from './pdfExport'
import { Trail } from '@/shared/records/trail/trail'

beforeEach(() => signIn())

/**
 * The id settles the order of incidents with the same date, so the same condition picks the same
 * incident each time.
 */
const idOf = (test: string) =>
  service.store.one<{ id: number }>(`SELECT id FROM incidents WHERE ${test} ORDER BY date DESC, id`)!.id

/** An incident as its page gives it to the panels. */
async function opened(id: number): Promise<() => OpenIncident> {
  // Only what the panels use is there, hence the cast. The reload puts a new record into this same
  // object, so a panel that asks for the incident again sees the change.
  const incident = {
    id,
    record: await IncidentReport.getIncidentReportDetail(id),
    async reload() {
      incident.record = await IncidentReport.getIncidentReportDetail(id)
      return true
    },
  } as OpenIncident
  return () => incident
}

// A reference with signs in it is looked for in two spellings, without them and as typed. One
// without signs gives a single condition, not the same one twice.
test.each([
  ['ir2', ['ir2']],
  ['a-b-1', ['ab1', 'a-b-1']],
])('%j is looked for as %j', (typed, words) =>
  expect(referenceConditions(typed).map(({ value }) => value)).toEqual(words),
)

test('an incident is found by its reference and linked once, or not at all', async () => {
  const incident = await opened(idOf('category_id = 1 AND status = 1'))
  const other = idOf('category_id = 2 AND status = 1')
  const panel = new LinkedIncidents(incident)
  // Two letters are too few, so the loader must not even have started.
  await panel.search('IR')
  expect(panel.found.state).toBe('idle')
  // References count from 20,000 on top of the id: incident 600 is IR-20600.
  await panel.search(`IR-${20_000 + other}`)
  expect(panel.found.value?.map(({ incId }) => incId)).toEqual([other])

  // The refusal is for the next such request alone, so the links further down go through.
  service.refuseNext('LinkIncidents', 500, { error: 'The link could not be kept.' })
  await panel.link(other)
  expect(panel.isLinked(other)).toBe(false)
  expect(notices.at(-1)?.text).toBe('The link could not be kept.')

  // The first call marks the id as busy before it waits for anything. The second, made right after
  // it, finds the mark and sends nothing, which is why one row is expected.
  const linking = Promise.all([panel.link(other), panel.link(other)])
  // Somebody goes on typing meanwhile.
  await Promise.all([panel.search('IR-2'), linking])
  expect(panel.rows.map(({ linked_inc }) => linked_inc)).toEqual([other])
  // The link was made while another text stood in the field, so its success must not empty it.
  expect(panel.reference).toBe('IR-2')
  await panel.unlink(panel.rows[0])
  expect(panel.rows).toEqual([])
})

test('what needs a note is said after it, and nothing is said when the note is given up', async () => {
  const incident = await opened(idOf('category_id = 1 AND status = 1'))
  const panel = new Endorsement(incident)
  const message = () => incident().record.endrose_current_status_message
  const [endorse, sendBack] = panel.buttons
  await panel.press(endorse)
  expect([message(), panel.captionOf(endorse)]).toEqual([
    expect.stringMatching(/^Endorsed by Dana/),
    'Endorsed',
  ])

  await panel.press(sendBack)
  // Closing the form without saving gives the note up, and the status that waited for it is never
  // sent.
  await panel.notes!.close()
  expect(message()).toMatch(/^Endorsed/)

  await panel.press(sendBack)
  panel.notes!.writing!.content.text = 'Who was the second man?'
  // The note itself is accepted and only the status after it is refused. That is the state in
  // between which the following checks are about.
  service.refuseNext('updateIncidentEndorseStatus', 500)
  await panel.notes!.save()
  expect([message(), panel.captionOf(sendBack)]).toEqual([expect.stringMatching(/^Endorsed/), 'Send back'])
  const lack = 'Your note is there, but the incident is not “Sent back” yet.'
  expect(panel.notes!.writing!.failure).toBe(lack)
  panel.notes!.writing!.leave()

  // A new panel stands for coming back to the page later. It has to find the note that was left
  // behind, with the same message, although it shares nothing with the first panel.
  const later = new Endorsement(incident)
  await later.press(sendBack)
  expect(later.notes!.writing!.failure).toBe(lack)
  await expect.poll(() => later.notes!.writing!.arrived).toBe(lack)
  await later.notes!.save()
  expect([message(), later.notes!.writing]).toEqual([expect.stringMatching(/^Sent back by Dana/), undefined])
  // Two saves, but one stored note: the second save sent the missing status and did not write the
  // note again.
  expect(service.store.count("comms_notes WHERE text = 'Who was the second man?'")).toBe(1)
})

test('whoever may write no notes is told that sending back needs one', async () => {
  // The rights are changed before the sign-in, so that the session begins with them.
  service.store.run("UPDATE users SET permissions = json_set(permissions, '$.249', 3) WHERE id = 2")
  await signIn('ravi.imlay@example.org')
  const panel = new Endorsement(await opened(idOf('org_id = 655 AND category_id = 1 AND status = 1')))
  await panel.press(panel.buttons[1])
  expect(notices.at(-1)?.text).toBe('“Send back” needs a note. You may not write any.')
})

test('a document is waited for until it is listed, and a failure ends the waiting', async () => {
  const incident = await opened(idOf('category_id = 1 AND status = 1'))
  const panel = new PdfExport(incident)
  const templates = templatesOf(incident().id)
  await templates.refresh()
  const [template] = templates.value!
  // The refusal must end the waiting; otherwise make would return at once ever after, and the two
  // calls below would do nothing.
  service.refuseNext('generatePDF', 500)
  await panel.make(template)
  expect(panel.waiting).toBe(false)
  await expect.poll(() => panel.files.value).toEqual([])
  // The second call finds the panel waiting and returns, so one document is made and not two.
  await Promise.all([panel.make(template), panel.make(template)])
  await expect.poll(() => panel.files.value).toHaveLength(1)
})

test('the status of a claim is kept with the report', async () => {
  const id = idOf('org_id = 655 AND category_id = 1 AND status = 1')
  const offender = service.store.one<{ id: number }>(
    "SELECT id FROM offenders WHERE org_id = 655 AND last_name <> ''",
  )!.id
  // The recovery of 85 and the stock value of 40 differ on purpose: the total below is 85, so the
  // stock value is not added to it.
  const sent = {
    offender: {
      isOffenderInvolved: 'yes',
      offenderDetails: [{ id_usr: offender, recovery: 85, productStockValue: '40' }],
    },
    civilRecovery: { hasCivilRec: 'yes', civilRecOffender: [offender] },
  }
  // The form's answers have to be stored before the incident is opened, because the panel reads
  // its claims from the record loaded then.
  service.store.update('incidents', id, { sent })
  const incident = await opened(id)
  expect(incident().record.incident_details.tab_action_taken).toBe(1)
  const panel = new CivilRecoveryClaims(incident)
  expect([panel.total, panel.statusOf(panel.claims[0])]).toEqual([85, NOTHING])
  await panel.choose(panel.claims[0], 2)
  expect(panel.statusOf(panel.claims[0])).toBe(2)
  // This is the trail shared by the registers, which is told module and record, and not the panel
  // in this folder.
  const trail = new Trail({ module: modules.incidentReport, record: incident().id })
  await trail.open()
  expect(trail.changes.value![0].status).toMatch(/^Civil recovery from \w.*: /)
  await panel.choose(panel.claims[0], NOTHING)
  expect(panel.statusOf(panel.claims[0])).toBe(NOTHING)
})
