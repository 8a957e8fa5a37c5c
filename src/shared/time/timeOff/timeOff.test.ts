/*
 * Drives `TimeOffForm` through whole exchanges with the service of the test support and reads the
 * outcome back through the list. Each test begins with no requests and the officer signed in. The
 * sign-in is shared state: a test that acts as somebody else has to sign in again before it goes
 * on for the officer. Several tests build forms from a row that has since changed, to see what a
 * save then keeps, refuses or takes over.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { service, signIn } from '../../../../tests/support/service'
import { timeOffService, type ListedTimeOff } from './requests'
import type { Kind } from './statuses'
import { TimeOffForm } from './timeOffForm'

const [DANA, RAVI, MARA] = [1, 2, 6]
/**
 * Codes of a holiday's statuses. For an absence 6 means "Open", so `QUERIED` fits holidays only.
 */
const [APPROVED, DECLINED, QUERIED] = [2, 3, 6]
const manager = 'ravi.imlay@example.org'
const officer = 'mara.osei@example.org'

// Nearly all tests ask for days around 1 March 2027, so a request left by another test would get
// new ones refused as overlapping.
beforeEach(async () => {
  service.store.run('DELETE FROM time_off')
  await signIn(officer)
})

/**
 * Lists the officer's requests by default, whoever is signed in, so a manager's view of them is
 * read the same way.
 */
const listed = async (kind: Kind, staff = MARA) => (await timeOffService.list(kind, 'All', staff)).data

/**
 * Saves as whoever is signed in. Taking the first row is enough because each test calls this once,
 * while the table is still empty. `content` is assigned last and so overrides the default type.
 */
async function ask(kind: Kind, content: object = {}): Promise<ListedTimeOff> {
  const form = new TimeOffForm(kind, { day: '2027-03-01' })
  Object.assign(form.content, { type: kind === 'holiday' ? 1 : 11, ...content })
  expect(await form.save()).toBe(true)
  return (await listed(kind))[0]
}

describe('a request of time off', () => {
  test('needs a type and its days, and says so at each field until it has them', async () => {
    const form = new TimeOffForm('holiday')
    // With several days chosen, an end is demanded as well. Going back to a single day below drops
    // that demand, so the save passes without one.
    form.chooseDays(true)
    expect(await form.save()).toBe(false)
    // A function, because the complaints follow the content: once type and start are filled in,
    // only the end is still missing, without another save.
    const complaints = () => (['absent_typ', 'sdate', 'edate'] as const).map((name) => !!form.complaint(name))
    expect(complaints()).toEqual([true, true, true])
    Object.assign(form.content, { type: 1, from: '2027-03-01' })
    expect(complaints()).toEqual([false, false, true])
    form.chooseDays(false)
    expect(await form.save()).toBe(true)

    const inCalendar = new TimeOffForm('absence', { oneLine: true })
    expect(await inCalendar.save()).toBe(false)
    expect(inCalendar).toMatchObject({ refusal: 'Please answer all fields' })
    expect(inCalendar.complaint('sdate')).toBeUndefined()
  })

  // A single day goes by `firstHalf` alone: 0 and 1 make a full day, while over several days the
  // same pair means half a day on the last.
  test.each([
    [false, 1, 1, 'Half a day'],
    [false, 0, 1, 'A full day'],
    [true, 1, 1, 'Half a day on the first and the last day'],
    [true, 0, 1, 'Half a day on the last day'],
    [true, 0, 0, 'Full days'],
  ])('of several days %s, with halves %s and %s, is: %s', (several, firstHalf, lastHalf, length) => {
    const form = new TimeOffForm('holiday')
    Object.assign(form.content, { several, firstHalf, lastHalf })
    expect(form.length).toBe(length)
  })

  test('keeps what was entered when it is refused, and can then be corrected', async () => {
    // Covers 1 to 3 March, so the next form, for 3 March, collides on the last day. Moving it to 4
    // March is enough to free it.
    await ask('absence', { several: true, to: '2027-03-03' })
    const form = new TimeOffForm('absence', { day: '2027-03-03' })
    Object.assign(form.content, { type: 11, reason: { given: 1, text: 'Flu', to: RAVI, on: '2027-03-01' } })
    expect(await form.save()).toBe(false)
    expect(form.refusal).toBe('There is a request for some of these days already.')
    service.cutOff()
    expect(await form.save()).toBe(false)
    expect(form.refusal).toMatch('No connection')
    service.reconnect()
    form.content.from = '2027-03-04'
    expect(await form.save()).toBe(true)
    expect((await listed('absence'))[0]).toMatchObject({
      status: 'Open',
      dates: '4 Mar 2027',
      reason_details: 'Flu',
      reason_given_to: RAVI,
    })
  })

  test('is approved by a manager, and keeps that when its owner moves it', async () => {
    const request = await ask('holiday', { several: true, to: '2027-03-02', firstHalf: 0, lastHalf: 0 })
    expect(request).toMatchObject({
      status: 'Pending',
      working_time_lost: '2 days',
      Allowance_Used: '2 days',
    })

    await signIn(manager)
    const decision = new TimeOffForm('holiday', { request })
    await decision.show()
    expect(decision.ready).toBe(false)
    decision.decide(2)
    // Leaves the request approved but takes it out of the allowance: `Allowance_Used` goes from 2
    // days to 0.
    decision.content.excluded = 1
    expect(decision.ready).toBe(true)
    expect(await decision.save()).toBe(true)

    await signIn(officer)
    const [approved] = await listed('holiday')
    expect(approved).toMatchObject({ status: 'Approved', approved_by: RAVI, Allowance_Used: '0 days' })
    const move = new TimeOffForm('holiday', { request: approved })
    move.chooseDays(false)
    expect(await move.save()).toBe(true)
    // Kept from before the move, to show that the owner's change resets neither the decision nor
    // the exclusion.
    const { approved_by, approved_date, exclude_hl_alloc } = approved
    const [moved] = await listed('holiday')
    expect(moved).toMatchObject({
      status: 'Approved',
      duration: 1,
      approved_by,
      approved_date,
      exclude_hl_alloc,
    })
    expect(await new TimeOffForm('holiday', { request: moved }).remove()).toBe(true)
    expect(await listed('holiday')).toEqual([])
  })

  test('was changed by nobody else where only an answer got lost', async () => {
    const form = new TimeOffForm('holiday', { request: await ask('holiday') })
    await form.show()
    form.content.from = '2027-03-08'
    // The change to 8 March fails for the form only because its answer is lost. The next save must
    // not mistake the form's own change for somebody else's, so it passes with no refusal.
    service.loseNextAnswer('create_holiday')
    expect(await form.save()).toBe(false)
    form.content.from = '2027-03-09'
    expect([await form.save(), form.refusal]).toEqual([true, ''])
    expect(await listed('holiday')).toMatchObject([{ dates: '9 Mar 2027' }])
    form.leave()
  })

  test('is decided as it is now, not as it was when its manager opened it', async () => {
    const seen = await ask('holiday')
    const moved = new TimeOffForm('holiday', { request: seen })
    moved.content.from = '2027-03-08'
    expect(await moved.save()).toBe(true)

    await signIn(manager)
    const form = new TimeOffForm('holiday', { request: seen })
    await form.show()
    form.decide(APPROVED)
    expect(await form.save()).toBe(false)
    expect(form.refusal).toBe('This request was changed meanwhile: it is for 8 Mar 2027 (Pending) now.')
    // The refused form takes over the new day but keeps the chosen status, so saving again
    // approves what the message has just described.
    expect(form.content).toMatchObject({ from: '2027-03-08', status: APPROVED })
    service.cutOff()
    expect(await form.save()).toBe(false)
    // Forgiving drops the connection error only; the notice about the change stays until a save
    // succeeds.
    form.forgive()
    expect(form.refusal).toMatch('changed meanwhile')
    service.reconnect()
    expect(await form.save()).toBe(true)
    expect(await listed('holiday')).toMatchObject([{ dates: '8 Mar 2027', status: 'Approved' }])
    expect(form.refusal).toBe('')

    // Still holds the first row, so the first removal is refused and the second goes through. A
    // third counts as done, since the request is gone already.
    const late = new TimeOffForm('holiday', { request: seen })
    expect([await late.remove(), await listed('holiday')]).toMatchObject([false, [{ status: 'Approved' }]])
    expect([await late.remove(), await listed('holiday')]).toEqual([true, []])
    expect(await late.remove()).toBe(true)
  })

  test('names who decided it last, and nobody for what they only looked at', async () => {
    await ask('holiday')
    const decideAs = async (email: string, ...touched: number[]) => {
      await signIn(email)
      const form = new TimeOffForm('holiday', { request: (await listed('holiday'))[0] })
      await form.show()
      // Only the last status touched is saved. Passing through "Queried" and back to "Approved"
      // therefore leaves the first approver in place, whereas approving a request that was saved
      // as queried names the new one.
      for (const status of touched) form.decide(status)
      expect(await form.save()).toBe(true)
      const [{ status, approved_by, rejected_by, queried_by }] = await listed('holiday')
      return [status, approved_by, rejected_by, queried_by]
    }
    expect(await decideAs(manager, DECLINED, APPROVED)).toEqual(['Approved', RAVI, '', ''])
    const other = 'dana.whitlow@example.org'
    expect(await decideAs(other, QUERIED, APPROVED)).toEqual(['Approved', RAVI, '', ''])
    expect(await decideAs(other, DECLINED, QUERIED)).toEqual(['Queried', RAVI, '', DANA])
    expect(await decideAs(other, APPROVED)).toEqual(['Approved', DANA, '', DANA])
  })

  test('stays decided by whoever was first, where two managers decide the same', async () => {
    const request = await ask('holiday')
    for (const [email, isFirst] of [
      [manager, true],
      ['dana.whitlow@example.org', false],
    ] as const) {
      await signIn(email)
      const form = new TimeOffForm('holiday', { request })
      await form.show()
      form.decide(APPROVED)
      expect(await form.save()).toBe(isFirst)
      // The second manager is refused once for holding an outdated row; the repeated save passes
      // but leaves the first approver's name.
      if (!isFirst) expect(await form.save()).toBe(true)
    }
    expect(await listed('holiday')).toMatchObject([{ approved_by: RAVI }])
  })

  test('keeps the days that its writer chose together, whatever somebody else made of them', async () => {
    const request = await ask('holiday', { several: true, to: '2027-03-03' })
    const [one, other] = [1, 2].map(() => new TimeOffForm('holiday', { request }))
    await other.show()
    one.content.from = '2027-02-22'
    expect(await one.save()).toBe(true)
    other.content.to = '2027-03-05'
    // The start stays 1 March although 22 February was saved meanwhile. Taking that over would
    // join one writer's start to another's end, a period that nobody chose.
    expect([await other.save(), other.content.from]).toEqual([false, '2027-03-01'])
    expect(await other.save()).toBe(true)
    expect(await listed('holiday')).toMatchObject([{ dates: '1 – 5 Mar 2027' }])
  })

  test('keeps what others wrote beside a decision', async () => {
    // Wraps the one request in an array so that `flatMap` can make two forms from the same row.
    const [details, decision] = [await ask('absence', { details: 'Flu' })].flatMap((request) =>
      [1, 2].map(() => new TimeOffForm('absence', { request })),
    )
    await details.show()
    details.content.details = 'Flu, with a note'
    expect(await details.save()).toBe(true)
    await signIn(manager)
    await decision.show()
    decision.decide(7)
    // Passes at the first attempt although the note was added after this form got its row, and
    // must not write the old details back.
    expect(await decision.save()).toBe(true)
    expect(await listed('absence')).toMatchObject([
      { addtnl_details: 'Flu, with a note', status: 'Query Raised', queried_by: RAVI },
    ])
  })

  test('fills the form from an entry of a calendar too', () => {
    // A calendar names the owner `user_id` and puts the code in `status`, where a list has `uid`
    // and `status_`. The days come with times, which the form cuts off.
    const entry = { id: 3, user_id: MARA, status: 7, absence_type: 12, duration: 2 }
    const days = {
      start: '2027-03-01 00:00',
      end: '2027-03-04 24:00',
      queried_by: RAVI,
      queried_date: '2027-03-05 10:30:00',
    }
    const { content, decided } = new TimeOffForm('absence', { request: { ...entry, ...days } })
    expect(content).toMatchObject({ owner: MARA, type: 12, from: '2027-03-01', to: '2027-03-04', status: 7 })
    expect(decided).toMatchObject({ by: RAVI, on: '2027-03-05' })
  })
})

test('colleagues see that somebody is away, but neither why nor who decided, and change nothing', async () => {
  const request = await ask('absence', { reason: { given: 1, text: 'Flu', on: '' } })
  await signIn('sofia.quarrie@example.org')
  const [seen] = await listed('absence')
  expect(seen).toMatchObject({ name: 'Mara Osei', dates: '1 Mar 2027', type: 'Sickness' })
  expect(seen).not.toHaveProperty('reason_details')
  // Uses the row as the officer got it, so the refusals come from who is signed in and not from
  // missing fields.
  const form = new TimeOffForm('absence', { request })
  expect(await form.save()).toBe(false)
  expect(await form.remove()).toBe(false)
  expect(form.refusal).toBe('You are not allowed to change this request.')

  await signIn('lena.marsh@example.org')
  expect(await new TimeOffForm('absence', { day: '2027-03-01', request }).save()).toBe(false)
  await signIn('tom.brandt@example.org')
  // Here the list itself is refused, not merely shortened.
  await expect(listed('absence')).rejects.toThrow('You are not allowed')
})
