/*
 * Runs the three police steps on real report pages, from the answers given to what the report and
 * the outbox then contain. The first group covers whether the police know and attend, the second
 * where an officer's force comes from and which addresses pass, and the last test the actions and
 * sentences per offender. Each test signs in anew and opens its own form, with a title page at the
 * end to show that Next got through.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { fields } from '@/shared/questions/formFields'
import { openPages } from '../../../../tests/support/report/openPages'
import { cutOff, reconnect, signIn } from '../../../../tests/support/service'
import type { Start } from '../../model/reportForm'
import type { PolicePart } from '../../model/parts/police'
import { policeForces } from '../../model/policeForces'
import type { ActionStep } from './action.step'
import type { OfficerStep } from './officer.step'
import type { PoliceStep } from './police.step'

const incident = { incidentId: 1, categoryID: 1, outcomeID: 5, typeId: 10 }
/**
 * One field per page, so the first field of the current page tells how far Next has come.
 */
const pages = [[fields.police], [fields.policeOfficer], [fields.policeAction], [fields.title]]
beforeEach(() => signIn())

describe('whether the police know', () => {
  it('and whether they come has to be said, and why if they don’t', async () => {
    const { form, report, step } = await openPages<PoliceStep>(pages)
    // Presses Next and returns the field now on show with the names of the errors. Staying on the
    // same field means that the step held the form up.
    const next = async () => {
      await form.next()
      return [form.page?.fields[0], Object.keys(step.errors)]
    }
    expect(await next()).toEqual([fields.police, ['answer']])
    step.say('yes')
    expect(await next()).toEqual([fields.police, ['attending']])
    step.say('no')
    expect(await next()).toEqual([fields.police, ['reason']])
    // A reason of blanks only is trimmed away and still counts as missing.
    step.explain(' ')
    expect(await next()).toEqual([fields.police, ['reason']])
    step.explain('Nothing was taken')
    // With 'no', the officer and action pages are passed over and the title comes next.
    expect(await next()).toEqual([fields.title, []])
    expect(report.securityIncident).toMatchObject({ isPoliceInform: 'no', respondingOfficer: '' })
  })

  it('keeps what was entered below an answer when somebody slips', async () => {
    const { step, report } = await openPages<PoliceStep>(pages)
    step.say('no')
    step.explain('Too late')
    step.say('yes')
    // The reason is gone from the report under 'yes', yet it was set aside and returns with the
    // second 'no'.
    expect(report.securityIncident?.whyNot).toBe('')
    step.say('no')
    expect(report.securityIncident?.whyNot).toBe('Too late')
  })

  // Rows without a second entry expect undefined, meaning that nobody has answered yet. The string
  // '0' is there because it has to read as 'no', unlike ''.
  it.each<[said: object, attending?: string]>([
    [{ police_attending: 'no' }, 'no'],
    [{ isPoliceAttending: true }, 'yes'],
    [{ isPoliceAttending: '0' }, 'no'],
    [{ isPoliceAttending: '' }],
    [{}],
  ])('reads from %j that they come: %s', async (said, attending) => {
    const stored = { ...incident, securityIncident: { isPoliceInform: 'yes' as const, ...said } }
    const { step } = await openPages<PoliceStep>(pages, { start: { stored } })
    expect(step.attending).toBe(attending)
  })
})

describe('the officer', () => {
  const informed = { isPoliceInform: 'yes' as const, isPoliceAttending: true }
  // The force is given as the string '3' while the expected id_pat is the number 3, so matching
  // must not depend on the type.
  const venue = { id: 3, police_force: '3' }
  const stored = { ...incident, isDraft: 0, locations: { venueId: 3 }, venue }

  // Opens the officer page with the forces already in the configuration. A new report gets the
  // police answer and the venue afterwards; a stored one brings its own. The returned force
  // function reads the responding officer's force afresh at each call.
  async function open(start: Start = {}) {
    const known = { policeForces: await policeForces.get() }
    const opened = await openPages<OfficerStep>(
      [[fields.policeOfficer], [fields.policeAction], [fields.title]],
      { start, ...known },
    )
    const { step, report } = opened
    if (!start.stored) Object.assign(report, { securityIncident: informed, venue })
    return { ...opened, force: () => step.forceOf(step.officers[0]) }
  }

  it('comes from the force of the venue unless somebody knows better, also without a network', async () => {
    // Loads the forces while there is still a connection, so that they are at hand after the cut.
    await policeForces.get()
    cutOff()
    const { form, report, step, force, outbox } = await open()
    step.write({ police_log_number: '17' })
    await form.next()
    report.report_title = 'At the gate'
    // Submits and reads the first outbox row, which is what would be sent. It is called again
    // after each change to see the effect on the same report.
    const sent = async () => {
      await form.submit()
      return (outbox.rows[0].json_data as { securityIncident?: PolicePart }).securityIncident
    }
    const officer = { police_log_number: '17', selectedRespondingOfficer: { id_pat: 3 } }
    expect([force()?.id_pat, await sent()]).toMatchObject([3, { ...informed, respondingOfficer: officer }])
    // Nobody has chosen a force so far, so the new venue's force 1 replaces the 3 taken from the
    // first venue.
    report.chooseVenue({ id: 4, police_force: '1' })
    expect(await sent()).toMatchObject({ respondingOfficer: { selectedOfficerInCharge: { id_pat: 1 } } })
    // From here the responding officer's force is explicitly null. Going back to the first venue
    // fills in 3 for the officer in charge only.
    step.chooseForce(step.officers[0], null)
    report.chooseVenue(venue)
    expect(await sent()).toMatchObject({
      respondingOfficer: { selectedRespondingOfficer: null, selectedOfficerInCharge: { id_pat: 3 } },
    })
    // Restores the connection, which the tests after this one rely on.
    await reconnect()
  })

  it('of a stored report stays as it was, with the force’s present name', async () => {
    const before = { selectedRespondingOfficer: { id_pat: '3', name_pat: 'Old name' } }
    const securityIncident = { ...informed, respondingOfficer: before }
    const { form, force } = await open({ stored: { ...stored, securityIncident } })
    // Entering the step refreshes the forces without waiting, so the name is polled rather than
    // read once.
    await expect.poll(() => force()?.name_pat !== 'Old name').toBeTruthy()
    await form.next()
    expect(form.isWritten).toBe(true)
    // A stored report without an officer gets no force from its venue: the force stays undefined
    // even after the list has loaded.
    const without = await open({ stored: { ...stored, securityIncident: informed } })
    await policeForces.get()
    await without.form.next()
    expect([without.force(), without.form.isWritten]).toEqual([undefined, true])
  })

  it('has an address that can be one, or none', async () => {
    const { form, step } = await open()
    step.write({ responding_officer_email: 'jo@' })
    await form.next()
    expect([form.page?.fields, Object.keys(step.errors)]).toEqual([
      [fields.policeOfficer],
      ['responding_officer_email'],
    ])
    // Emptying the field lifts the error, as an address is optional.
    step.write({ responding_officer_email: '' })
    await form.next()
    expect(form.page?.fields).toEqual([fields.title])
  })
})

it('what the police did is kept for each offender, with the term of a sentence', async () => {
  const { report, step } = await openPages<ActionStep>([[fields.policeAction], [fields.title]])
  // Without an offender part the list is empty. It is filled by assigning the part, and the
  // entries taken from it below are the ones the step changes.
  expect(step.offenders).toEqual([])
  // The second offender has id 0, which must work as a key although it is falsy.
  report.offender = {
    isOffenderInvolved: 'yes',
    whyNot: '',
    offenderDetails: [{ id_usr: 7, firstname_usr: 'Al' }, { id_usr: 0 }],
  }
  const [al, unknown] = step.offenders
  step.act(al, { id: 2, name: 'Cautioned' })
  step.act(unknown, { id: 1, name: 'Arrested' })
  step.sentence(al, 'yes')
  step.limit(al, 'month', '6')
  expect(report.offender).toMatchObject({
    offenderDetails: [{ id_usr: 7, sentenced: 'true', year: '0', month: '6', day: '0' }, { id_usr: 0 }],
    actionTaken: { 7: 2, 0: 1 },
  })
  // Taking the sentence back resets the term: the 6 months become '0'.
  step.sentence(al, 'no')
  expect(al).toMatchObject({ sentenced: 'false', month: '0' })
})
