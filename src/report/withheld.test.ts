/*
 * Checks how rights to people shape an incident's form and what is sent from it. permit writes a
 * right into the service's store and signs the test account in again; inForm then opens a wizard,
 * lets the test change the form, sends it and returns the incident's number. The tests compare
 * what the form offers with what the store holds afterwards, so each inForm has to be over before
 * the store is read.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { randomKey } from '@/core/ids'
import { modules } from '@/core/modules'
import { outbox } from '@/shared/device/outbox/outbox'
import { fields } from '@/shared/questions/formFields'
import { service, signIn } from '../../tests/support/service'
import { layOver } from './layOver'
import { nameIn } from './model/namedRecords'
import { namedVictims } from './model/parts/victims'
import type { ReportForm } from './model/reportForm'
import { submitUnchecked } from '../../tests/support/report/submitUnchecked'
import type { FindPeopleStep } from './steps/people/findPeople.step'
import type { SelectedPeopleStep } from './steps/people/selectedPeople.step'
import { ReportWizard, type Wanted } from './wizard'

const MARA = 'mara.osei@example.org'
const [ADD_ONLY, READ_ONLY, NO_ACCESS, FULL] = [6, 3, 4, 1]

/**
 * Puts the code under each module's key in the account's permissions, and signs in after the last
 * one, so that the new session begins with all of them.
 */
async function permit(code: number, ...registers: number[]): Promise<void> {
  for (const module of registers) {
    const sql = 'UPDATE users SET permissions = json_set(permissions, ?, ?) WHERE email = ?'
    service.store.run(sql, [`$."${module}"`, code, MARA])
  }
  await signIn(MARA)
}

beforeEach(() => {
  outbox.layOver = layOver
  return signIn()
})
// The changed rights lie in the service's store and beforeEach doesn't reset them, so they are
// given back here.
afterEach(() => permit(FULL, modules.offender, modules.victimWitness, modules.vehicle))

/**
 * Opens, works, sends, and insists on 'saved' before it leaves. The number is read last because a
 * new report has none until the service has answered. A test that wants a submission passes
 * submitUnchecked instead of the default save.
 */
async function inForm(
  wanted: Wanted,
  work: (form: ReportForm) => unknown,
  send = (form: ReportForm) => form.save(),
): Promise<number> {
  const wizard = new ReportWizard(wanted)
  await wizard.opening.refresh()
  const form = wizard.form!
  await work(form)
  await send(form)
  expect(form.delivery?.result).toBe('saved')
  wizard.leave()
  return Number(form.report.incidentId)
}

const theft = { category: '1', outcome: '14', type: '101' }
const written = (report: ReportForm['report'], ...names: string[]) => {
  for (const firstname_usr of names) {
    // A new id and a fresh form_key for each name keep people written in one go apart from each
    // other.
    nameIn(namedVictims, report, { id_usr: report.newPersonId(), firstname_usr, form_key: randomKey() })
  }
}

/** A submitted incident with these victims. */
const incident = (...names: string[]) =>
  inForm(theft, ({ report }) => written(report, ...names), submitUnchecked)

const sentOf = (id: number) =>
  JSON.parse(service.store.one<{ sent: string }>('SELECT sent FROM incidents WHERE id = ?', [id])!.sent)

it('whoever may not look at people corrects an incident without the pages about them', async () => {
  const id = await incident('Una')
  const before = sentOf(id).victim
  // The incident was written under the sign-in of beforeEach; from here on the account without
  // access corrects it. What the service holds about its victim must come through that save
  // unchanged.
  await permit(NO_ACCESS, modules.victimWitness, modules.offender)
  await inForm({ incident: id }, (form) => {
    const asked = form.onTheWay.flatMap((page) => page.fields)
    const { victims, selectedWitnesses, offenders, products, civilRecovery, policeAction } = fields
    for (const field of [victims, selectedWitnesses, offenders, products, civilRecovery, policeAction]) {
      expect(asked).not.toContain(field)
    }
    expect(asked).toContain(fields.vehicles)
    expect(form.report.people).toEqual([])
    form.report.report_title = 'Corrected'
  })
  expect(sentOf(id)).toMatchObject({ report_title: 'Corrected', victim: before })
})

it('whoever may only add people finds, corrects and adds their own there, and each stays one person', async () => {
  const id = await incident('Theirs')
  await permit(FULL, modules.victimWitness)
  await inForm({ incident: id }, ({ report }) => written(report, 'Una'))
  const count = () => service.store.count('people')
  const before = count()

  await permit(ADD_ONLY, modules.victimWitness)
  await inForm({ incident: id }, async (form) => {
    const { report } = form
    const [una, ...others] = namedVictims.of(report)
    // The empty rest shows that the victim written before permit changed the account isn't offered
    // here.
    expect([una.firstname_usr, others]).toEqual(['Una', []])
    const selected = form.stepOf<SelectedPeopleStep>(fields.selectedVictims)!
    expect(selected.mayCorrect(una)).toBe(true)
    selected.correct(una)
    const finder = form.stepOf<FindPeopleStep>(fields.findVictims)!
    await expect.poll(() => finder.editor).toBeTruthy()
    // The editor's record is loaded before the name is changed, so that the loading can't come
    // after the writing.
    await finder.editor!.record.refresh()
    finder.editor!.fields.firstname_usr = 'May'
    await form.next()
    written(report, 'New')
  })
  // Una's correction to May adds no row and New adds one, hence one more than before.
  expect(count()).toBe(before + 1)

  // What others wrote down isn't offered to those who may only look.
  await permit(READ_ONLY, modules.victimWitness)
  await inForm({ incident: id }, (form) => {
    const selected = form.stepOf<SelectedPeopleStep>(fields.selectedVictims)!
    const entries = namedVictims.of(form.report)
    expect(entries.map(({ firstname_usr: name }) => name)).toEqual(['Theirs', 'May', 'New'])
    expect(entries.some((one) => selected.mayCorrect(one))).toBe(false)
  })
})

it.each([ADD_ONLY, NO_ACCESS])(
  'whoever goes on with a report, not knowing that it has arrived, corrects its people: %i',
  async (code) => {
    await permit(code, modules.victimWitness)
    const id = await inForm(
      theft,
      async (form) => {
        const { report } = form
        written(report, 'Una', 'Wes')
        await form.save()
        // The service stores this submission but its answer gets lost, so the form believes it
        // failed. The name is then corrected, and inForm submits the same report a second time.
        service.loseNextAnswer('insertincident')
        await submitUnchecked(form)
        expect(form.delivery?.result).toBe('failed')
        namedVictims.of(report)[0].firstname_usr = 'May'
      },
      submitUnchecked,
    )
    const { victimDetails } = sentOf(id).victim
    // The array has to match in length too: two people, one of them corrected, and none doubled by
    // the second submission.
    expect(victimDetails).toMatchObject([{ firstname_usr: 'May' }, { firstname_usr: 'Wes' }])
  },
)
