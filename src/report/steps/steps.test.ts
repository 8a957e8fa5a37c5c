/*
 * Drives the steps of a report form through whole pages instead of one by one. openPages and
 * openSample hand back a form with its report, and the tests press next, back, submit or save on
 * it, then read the open page, the step's errors and the report. A press that is refused leaves
 * form.page.fields as it was, so one expected array often checks movement and data together. Where
 * a step asks before something is lost, the test answers questions[0] while the step's promise is
 * still pending. The faked Date, stubbed globals and the configuration are shared by the tests and
 * put back after each.
 */
import dayjs from 'dayjs'
import { afterEach, describe, expect, it, vi } from 'vitest'
import { compareClocks } from '@/core/clock'
import { configuration } from '@/core/configuration'
import { readMoment } from '@/core/dates'
import { keys } from '@/core/keys'
import { readQueue } from '@/shared/device/outbox/queue'
import { fields } from '@/shared/questions/formFields'
import { questions } from '@/ui/dialogs'
import { classification, openPages, shown } from '../../../tests/support/report/openPages'
import { openSample } from '../../../tests/support/report/sampleForm'
import { timeOfParts } from '../rules/times'
import type { ReportForm, Start } from '../model/reportForm'
import { ValidationMessageIncidentCreate } from '../model/reportPages'
import type { AttachmentsStep } from './attachments.step'
import type { ClassificationStep } from './classificationStep'
import type { CommentStep } from './comment.step'
import type { FinishStep } from './finish.step'
import type { QuestionStep } from './question.step'
import type { SignatureStep } from './signature.step'
import type { StartStep } from './start.step'
import type { TitleStep } from './title.step'

// Some tests fake Date, stub APP_CONFIG or replace the configuration; without this the next test
// would start with what they left.
afterEach(async () => {
  vi.useRealTimers().unstubAllGlobals()
  await configuration.clear()
})

describe('category, outcome and type', () => {
  const pages = [[fields.reporter], [fields.category], [fields.outcome], [fields.type], [fields.start]]
  // Looked up at each call, because form.steps holds the steps of the page that is open at that
  // moment.
  const step = (form: ReportForm) => form.steps[0] as ClassificationStep

  it('ask only where there is a choice, on the way back too', async () => {
    const { form, report } = await openPages(pages)
    expect(step(form).cards.map(({ id }) => id)).toEqual([1, 2])
    // Nothing is chosen yet, so this press stays on the page and only brings up the message.
    await form.next()
    expect([form.page?.fields, step(form).errors.choice]).toEqual([
      [fields.category],
      'Please choose a category.',
    ])
    await step(form).choose(2)
    // Category 2 leaves one outcome, 6, with one type, 9. Both are taken unasked, so a single
    // press passes two pages and lands on the start.
    await form.next()
    expect([form.page?.fields, report.outcomeID, report.typeId]).toEqual([[fields.start], 6, 9])
    // The two pages without a choice are passed backwards as well; otherwise Back would end on one
    // that sends people forward again.
    await form.back()
    expect(form.page?.fields).toEqual([fields.category])
  })

  it('say what is missing only after a press of Next', async () => {
    const { form } = await openPages(pages)
    await step(form).choose(1)
    await form.next()
    await step(form).choose(5)
    await form.next()
    // The press before opened the page of types; this one finds nothing chosen there and marks it.
    await form.next()
    expect(step(form).errors.choice).toBe('Please choose a type.')
    // Going away and coming back clears the mark, so the message waits for another press.
    await form.back()
    await form.next()
    expect([form.page?.fields, step(form).errors.choice]).toEqual([[fields.type], undefined])
  })

  it('keep what the new choice above still offers', async () => {
    const { form, report } = await openPages(pages)
    await step(form).choose(1)
    await form.next()
    await step(form).choose(5)
    await form.next()
    await step(form).choose(10)
    await form.back()
    await form.back()
    // Outcome 5 and type 10 belong to category 1. Under category 2 neither fits, so the next press
    // replaces them by 6 and 9.
    await step(form).choose(2)
    await form.next()
    expect([form.page?.fields, report.outcomeID, report.typeId]).toEqual([[fields.start], 6, 9])
  })

  it('ask before answers go that another category has no use for', async () => {
    const { report, step } = await openPages<ClassificationStep>(pages)
    Object.assign(report, { categoryID: 1, outcomeID: 5, typeId: 10 })
    // A written answer makes answers.given true, and that is what a change of category has to ask
    // about.
    report.answers.ask(102)!.write('jo@example.com')
    // The choice stays pending until its question is answered, so its promise is taken first and
    // awaited last. Awaiting it straight away would never end.
    const choose = async (sure: boolean) => {
      const chosen = step.choose(2)
      questions[0].answer(sure)
      await chosen
      return [report.categoryID, report.typeId, report.answers.given]
    }
    expect(await choose(false)).toEqual([1, 10, true])
    // After a yes the type is -1, which means none chosen. Type 9 is not filled in here, since
    // that happens only on the way through the later pages.
    expect(await choose(true)).toEqual([2, -1, false])
  })

  it('wait for the answer of somebody who goes on at once', async () => {
    const { form, report, step } = await openPages<ClassificationStep>(pages.slice(1))
    Object.assign(report, { categoryID: 1, outcomeID: 5, typeId: 10 })
    report.answers.ask(102)!.write('jo@example.com')
    void step.choose(2)
    // Next is pressed while the question is still open. It has to wait for the choice: had it gone
    // on at once, it would have done so with category 1 and its outcome 5.
    const next = form.next()
    questions[0].answer(true)
    await next
    expect([form.page?.fields, report.outcomeID, report.typeId]).toEqual([[fields.start], 6, 9])
  })

  it('are passed by a report whose address says them', async () => {
    const { form } = await openPages(pages, { start: { category: 1, outcome: 5, type: 10 } })
    expect([form.page?.fields, form.report.typeId]).toEqual([[fields.start], 10])
  })

  // The last two rows differ only in skip_validation, and expect the same result where type 9 is
  // reached without anybody choosing it.
  it.each<[which: string, start: Start, lenient: boolean, isRecorded: boolean]>([
    ['that the address says', { category: 1, outcome: 5, type: 10 }, false, true],
    ['that the address says', { category: 1, outcome: 5, type: 9 }, false, false],
    ['that is the only one', { category: 2 }, false, true],
    ['that counts while nobody chose another', { category: 2 }, true, true],
  ])('have the way recorded where the type wants it %s', async (_which, start, lenient, isRecorded) => {
    const [shop, door] = classification.type
    // Shop is type 9 and tracks under outcome 6, Door is type 10 and tracks under outcome 5. So
    // outcome 5 with type 10 gives location_details an empty list, outcome 5 with type 9 leaves it
    // undefined, and category 2, which leads to 6 and 9, gives the list again.
    const type = [
      { ...shop, user_location_tracking: [6] },
      { ...door, user_location_tracking: [5] },
    ]
    const more = { classification: { ...classification, type }, start }
    const { form, report } = await openPages([[fields.outcome], [fields.type], [fields.start]], {
      ...more,
      ...(lenient && { skip_validation: 1 }),
    })
    expect([form.page?.fields, report.location_details]).toEqual([
      [fields.start],
      isRecorded ? [] : undefined,
    ])
  })

  it.each([{}, { skip_validation: 1 as const }])(
    'keep type and answers at a venue without that type until somebody chooses (%j)',
    async (more) => {
      const [shop, door] = classification.type
      // Door can be reported in sector 1 only. The venue chosen below lies in sector 2, which
      // takes type 10 off the cards while the report still holds it.
      const type = [shop, { ...door, assigned_sectors_check: 1, assigned_sectors: ['1'] }]
      const { form, report, outbox } = await openPages<ClassificationStep>(
        [[fields.category], [fields.type], [fields.start]],
        {
          ...more,
          classification: { ...classification, type },
        },
      )
      Object.assign(report, { categoryID: 1, outcomeID: 5, typeId: 10 })
      report.answers.ask(102)!.write('jo@example.com')
      report.chooseVenue({ id: 2, sector_id: 2 })
      await form.next()
      // One card is left, yet Shop is not taken unasked: type 10 still fits its outcome and an
      // answer hangs on it, so the page opens with nothing chosen.
      expect([form.page?.fields, step(form).cards.length, step(form).chosen]).toEqual([
        [fields.type],
        1,
        undefined,
      ])
      await form.back()
      // Submitting leads back to the page of types and sends nothing, in the run with
      // skip_validation too, because the type step is strict about this press.
      await form.submit()
      expect([form.page?.fields, report.typeId, report.answers.given, outbox.sent]).toEqual([
        [fields.type],
        10,
        true,
        [],
      ])
      expect(step(form).errors.choice).toMatch(/“Door” can’t be reported at this place/)
      // Only this choice, once its question is answered with yes, replaces the type and drops the
      // answers.
      const chosen = step(form).choose(9)
      questions[0].answer(true)
      await chosen
      expect([report.typeId, report.answers.given]).toEqual([9, false])
    },
  )

  it('leave a submitted incident its type when somebody changes it who may not report that type', async () => {
    vi.stubGlobal('APP_CONFIG', { ...APP_CONFIG, feature: { ACTest: true } })
    keys.set('enable-type-outcome-edit-mode', 1)
    const [shop, door] = classification.type
    // Door is limited to level 1 here, so it can only reach the cards as the type that the
    // incident already has. The step appends that one, hence 9 before 10.
    const type = [shop, { ...door, assigned_levels_check: 1, assigned_levels: ['1'] }]
    const stored = { incidentId: 42, categoryID: 1, outcomeID: 5, typeId: 10, isDraft: 0 }
    const { form, report } = await openPages([[fields.type], [fields.start]], {
      classification: { ...classification, type },
      start: { stored },
    })
    expect([report.typeId, step(form).cards.map(({ id }) => id)]).toEqual([10, [9, 10]])
  })

  it('leave a submitted incident the category that it had, though there is only another one now', async () => {
    const category = classification.category.slice(0, 1)
    // Category 7 is not in the list, and the only one left would be taken unasked in a new report.
    // A submitted incident must not be changed by merely opening it.
    const stored = { incidentId: 42, categoryID: 7, outcomeID: 5, typeId: 10, isDraft: 0 }
    const { report } = await openPages([[fields.category], [fields.start]], {
      classification: { ...classification, category },
      start: { stored },
    })
    expect(report.categoryID).toBe(7)
  })

  it('send a report back whose category no longer fits its outcome', async () => {
    const { form, report } = await openPages(
      [[fields.category], [fields.outcome], [fields.type], [fields.start]],
      {
        start: { category: 1, outcome: 5, type: 10 },
      },
    )
    // Written straight into the report, past the step's own choice, so outcome 5 and type 10 stay
    // behind under a category that doesn't have them.
    report.categoryID = 2
    await form.submit()
    // The outcome has moved to 6, the only one of category 2, but the report is not sent: the
    // banner tells people to look at it again first.
    expect([report.outcomeID, form.banner, form.receipt]).toEqual([
      6,
      [ValidationMessageIncidentCreate],
      undefined,
    ])
  })
})

it('a title has to have a letter, and stays when the field is emptied', async () => {
  const { form, report, step } = await openPages<TitleStep>([[fields.title], [fields.comment]])
  // Blanks alone count as no title; the check trims the text, while a real title is stored
  // untrimmed.
  step.write('  ')
  await form.next()
  expect([form.page?.fields, form.banner]).toEqual([[fields.title], ['Please Enter Report Title']])
  step.write(' Two bottles')
  // The step keeps the emptied text to itself. Next is refused because the field is blank,
  // although the report still holds the earlier title.
  step.write('')
  await form.next()
  expect([form.page?.fields, report.report_title]).toEqual([[fields.title], ' Two bottles'])
})

describe('the time', () => {
  // Only Date is faked. Real timers go on running, so whatever the form waits for can still
  // finish. The time has no zone and is read as local time.
  const at = (time: string) =>
    vi.useFakeTimers({ now: dayjs(`2024-03-07T${time}`).valueOf(), toFake: ['Date'] })

  it('of the start is now, and never later', async () => {
    at('09:05')
    const { form, report, step } = await openPages<StartStep>([[fields.start], [fields.title]])
    // The current time is only shown: the report's own date is still empty.
    expect([report.date, step.parts]).toEqual(['', { dt: '07-03-2024', hrSelect: '09', minSelect: '05' }])
    expect([step.times.hours.at(-1), step.times.minutes.at(-1), step.latest]).toEqual([
      '09',
      '05',
      '2024/03/07',
    ])
    // An earlier hour of today has all 60 minutes, whereas the current hour, 09, ends at minute
    // 05.
    step.change({ hrSelect: '08' })
    expect(step.times.minutes).toHaveLength(60)
    step.change({ hrSelect: '10' })
    await form.next()
    expect([form.page?.fields, step.error]).toEqual([[fields.start], 'This time is in the future.'])
    // 10:05 lies ahead of 09:05 today, but the same time on the day before is past, so changing
    // the day alone is enough.
    step.change({ dt: '06-03-2024' })
    await form.next()
    expect([form.page?.fields, report.date]).toEqual([[fields.title], '06-03-2024 10 05'])
  })

  it('of the start goes by the server’s clock where the device’s is wrong', async () => {
    at('14:30')
    // The server is a whole day behind the device, so the sixth counts as today.
    compareClocks('Wed, 06 Mar 2024 14:30:10 GMT')
    const { form, report, step } = await openPages<StartStep>([[fields.start], [fields.title]])
    expect([step.parts.dt, step.notice]).toEqual([
      '06-03-2024',
      'The clock of your device is wrong. It is 06-03-2024 14:30 now.',
    ])
    // This is the device's own present, but a day ahead of the server, and so it is refused.
    report.date = '07-03-2024 14 30'
    await form.next()
    expect([form.page?.fields, step.error]).toEqual([[fields.start], 'This time is in the future.'])
    // Now the clocks are only 50 seconds apart. Warning and error both go without the page being
    // opened again, and 14:30 is accepted.
    compareClocks('Thu, 07 Mar 2024 14:29:10 GMT')
    expect([step.error, step.notice]).toEqual([undefined, undefined])
  })

  it('of the finish lies behind the start, and moves on with it', async () => {
    at('23:59')
    const { form, report } = await openPages([[fields.start, fields.finish], [fields.title]])
    const [start, finish] = form.steps as [StartStep, FinishStep]
    // The suggested finish is one minute after the start. From 23:59 that is midnight, so the day
    // changes too.
    expect([finish.parts.dt, finish.earliest]).toEqual(['08-03-2024', '2024/03/08'])
    start.change({ hrSelect: '14', minSelect: '30' })
    expect([finish.times.hours[0], finish.times.minutes[0]]).toEqual(['14', '31'])
    finish.change({ hrSelect: '16', minSelect: '00' })
    expect(report.finish_date).toBe('07-03-2024 16 00')
    // The start passes the finish that was entered. The step shows hour 17, but the report keeps
    // 16:00 until somebody changes the finish.
    start.change({ hrSelect: '17', minSelect: '00' })
    expect([finish.parts.hrSelect, report.finish_date]).toEqual(['17', '07-03-2024 16 00'])
    // Parts equal to the start are moved on by a minute, to 17:01.
    finish.change(start.parts)
    expect(report.finish_date).toBe('07-03-2024 17 01')
    // A minute that is entered alone stands as it is. 17:00 equals the start and is refused, since
    // the finish has to be later.
    finish.change({ minSelect: '00' })
    await form.next()
    expect([form.page?.fields, finish.error]).toEqual([
      [fields.start, fields.finish],
      'This time is before the start.',
    ])
    // The error depends on both times, so moving the start back to 16:00 clears it while the
    // finish stays at 17:00.
    start.change({ hrSelect: '16' })
    expect([finish.error, finish.parts.hrSelect]).toEqual([undefined, '17'])
    await form.next()
    expect([form.page?.fields, report.finish_date]).toEqual([[fields.title], '07-03-2024 17 00'])
  })

  // In London the clock goes from 01:59 back to 01:00 in October, so a minute later would read as
  // earlier than the start. In March it jumps from 00:59 to 02:00. In both cases the finish has to
  // read 02:00.
  it.each([
    ['back', '25-10-2026 01 59', '25-10-2026 02 00'],
    ['forward', '29-03-2026 00 59', '29-03-2026 02 00'],
  ])('of the finish lies behind the start where the clock is put %s in between', async (_, start, finish) => {
    const { TZ } = process.env
    process.env.TZ = 'Europe/London'
    const { form, report } = await openPages([[fields.start, fields.finish], [fields.title]])
    report.date = start
    // Taken before the zone is put back below, so that the comparison shows what London's clock
    // gives.
    const { parts } = form.steps[1] as FinishStep
    await form.next()
    process.env.TZ = TZ
    expect([form.page?.fields, timeOfParts(parts)]).toEqual([[fields.title], finish])
  })

  // The finish is entered as 13:00. A start moved to 12:00 leaves it alone; one moved to 13:05
  // overtakes it, and 13:06 goes out.
  it.each([
    ['07-03-2024 12 00', '07-03-2024 13 00'],
    ['07-03-2024 13 05', '07-03-2024 13 06'],
  ])('of the finish that goes out lies behind a start that is moved to %s later', async (start, finish) => {
    at('14:30')
    const { form, report, outbox } = await openPages([[fields.start], [fields.finish], [fields.title]])
    report.date = '07-03-2024 11 00'
    await form.next()
    shown<FinishStep>(form).change({ hrSelect: '13', minSelect: '00' })
    await form.next()
    report.report_title = 'At the gate'
    // The page of the finish was left before the start moves, so the correction has to happen on
    // submitting, without that page being opened again.
    report.date = start
    await form.submit()
    expect(outbox.last.finish_date).toBe(readMoment(finish)!.toISOString())
  })

  it('of the finish stays open in a submitted incident until somebody enters it', async () => {
    const classified = { categoryID: 1, outcomeID: 5, typeId: 10 }
    const stored = { incidentId: 42, isDraft: 0, date: '04-05-2023 13:45', ...classified }
    const { form, report } = await openPages([[fields.start, fields.finish], [fields.title]], {
      start: { stored },
    })
    const finish = form.steps[1] as FinishStep
    // Next passes without a finish: a submitted incident may stay without a time that it never
    // had.
    await form.next()
    expect([form.page?.fields, finish.parts.dt, report.finish_date]).toEqual([[fields.title], '', ''])
    // Only the hour is entered. Day and minute come from the start plus one minute, 13:46, which
    // makes 15:46.
    finish.change({ hrSelect: '15' })
    expect(report.finish_date).toBe('04-05-2023 15 46')
  })

  it.each<[what: string, isDraft: number, left: boolean | undefined, finish: string]>([
    [
      'moves with the start while nobody chose one, also where a build until 2.0 kept it',
      1,
      undefined,
      '08:01',
    ],
    ['stays where somebody chose it in a draft', 1, true, '09:01'],
    ['stays in a submitted incident', 0, undefined, '09:01'],
  ])('of the finish %s', async (_what, isDraft, hasFinish, finish) => {
    const classified = { categoryID: 1, outcomeID: 5, typeId: 10, isDraft }
    const times = { date: '04-05-2023 09:00', finish_date: '2023-05-04T09:01:00' }
    // The stored finish, 09:01, is just what a start at 09:00 would suggest, so the time itself
    // can't tell whether somebody chose it. In a draft hasFinish tells; without it the finish
    // follows the start to 08:01.
    const left_at = { page: '', marks: {}, filled: [], hasFinish }
    const stored = { incidentId: 42, ...classified, ...times, ...(isDraft && { left_at }) }
    const { form, report, outbox } = await openPages([[fields.start, fields.finish], [fields.title]], {
      start: { stored },
    })
    report.date = '04-05-2023 08 00'
    await form.next()
    await form.save()
    expect(readMoment(outbox.last.finish_date as string)!.format('HH:mm')).toBe(finish)
  })

  it('of the finish goes out as it was shown, also for somebody who leaves by the list of parts', async () => {
    at('14:30')
    const start = { category: 1, outcome: 5, type: 10 }
    const { form, report, outbox } = await openPages([[fields.start, fields.finish], [fields.title]], {
      start,
    })
    // Leaves the page without Next, so saving alone has to bring in the finish that follows from
    // the start set below, 13:01.
    await form.openTab('1')
    report.date = '07-03-2024 13 00'
    await form.save()
    expect(outbox.last.finish_date).toBe(readMoment('07-03-2024 13 01')!.toISOString())
  })
})

it('where nobody is held up, a report goes out once its pages are satisfied, and opens the one that is not', async () => {
  const { form, report, outbox } = await openPages(
    [[fields.offenders], [fields.vehicles], [fields.police], [fields.comment]],
    { skip_validation: 1 },
  )
  Object.assign(report, { vehicles: [{ licence_plate_vtk: 'MÜ 1234' }] })
  report.offender = { isOffenderInvolved: 'no', whyNot: '', offenderDetails: '' }
  report.involvedVehicles = { areVehicleInvolved: 'yes' }
  // Without validation no page holds anybody up. The loop relies on that: a refused press would
  // keep it running for good.
  while (!form.isLast) await form.next()
  await form.submit()
  expect([form.banner[0], outbox.sent]).toEqual([expect.stringContaining('Error in All'), []])
  // form.gap leads to the page that kept the report back. Offenders and vehicles come earlier and
  // are passed over, as their answers suffice; the police question has none.
  await form.jump(form.gap!)
  expect([form.page?.fields, Object.keys(form.steps[0].errors)]).toEqual([[fields.police], ['answer']])
  report.securityIncident = { isPoliceInform: 'no', whyNot: 'Too late' }
  await form.submit()
  expect(outbox.sent).toHaveLength(1)
})

it('a comment is asked for at the end, where the organisation wants one', async () => {
  // This flag alone makes the comment compulsory. In the next test the same page is submitted
  // without it, and an empty comment goes through.
  const ListIncidentReportFieldLabels = { data: { [fields.comment]: { required_information: 1 } } }
  await configuration.replace({ ListIncidentReportFieldLabels })
  const { form, report, step } = await openPages<CommentStep>([[fields.comment, fields.attachments]])
  await form.submit()
  expect([form.receipt, step.errors.text]).toEqual([undefined, 'Please write a comment.'])
  step.write('Gone')
  await form.submit()
  expect([form.receipt?.inc_id, report.comment]).toEqual([500, { additionalComment: 'Gone' }])
})

it('a comment that nobody writes is sent as an empty one', async () => {
  const { form, report } = await openPages<CommentStep>([[fields.comment, fields.attachments]])
  expect(report.comment).toBeNull()
  await form.submit()
  // Submitting turns the null into an object with an empty text.
  expect(report.comment).toEqual({ additionalComment: '' })
})

it('a report is signed before it goes on or out', async () => {
  const { form, report, step } = await openPages<SignatureStep>([
    [fields.signature, fields.attachments],
    [fields.start],
  ])
  await form.next()
  expect([form.page?.fields, step.errors.signature]).toEqual([
    [fields.signature, fields.attachments],
    'Please sign.',
  ])
  step.sign('data:image/png;base64,AAAA')
  await form.next()
  // The date of signing is stored beside the image, in the same form in which the step shows it.
  expect(report.signature).toEqual({ image: 'data:image/png;base64,AAAA', date: step.date })
  expect(step.date).toMatch(/^\d\d\/\d\d\/\d{4} \d\d:\d\d$/)
  await form.submit()
  expect(form.receipt).toBeDefined()
})

it('a signature stays here when another type no longer asks for one', async () => {
  const { form, outbox, report } = await openPages([[fields.signature], [fields.start]])
  report.signature = { image: 'data:image/png;base64,AAAA' }
  await form.submit()
  // The image is in the report, but an empty object goes out in its place.
  expect(outbox.last.signature).toEqual({})
})

it('files go when somebody says that there are none, and agrees to it', async () => {
  const { report, step } = await openPages<AttachmentsStep>([[fields.attachments]])
  expect(step.answer).toBe('no')
  await step.say('yes')
  step.change([{ id: 1, title: 'gate.png' }])
  // Not awaited, as the question has to be answered first; the turn given up below lets the
  // refusal take effect before the files are counted.
  void step.say('no')
  questions[0].answer(false)
  await Promise.resolve()
  expect([step.answer, step.files.length]).toEqual(['yes', 1])
  const answered = step.say('no')
  questions[0].answer(true)
  await answered
  expect([step.answer, report.attachments]).toEqual(['no', []])
})

it('a question says what is missing only after a press of Next', async () => {
  const { form } = await openSample({ category: 1, outcome: 5, type: 9 })
  // Reads the step anew, because the page is left and opened again in between.
  const marked = () => (form.steps[0] as QuestionStep).asked!.checked
  await form.next()
  expect(marked()).toBe(true)
  await form.back()
  await form.next()
  expect([form.page?.fields, marked()]).toEqual([[101], false])
})

it('the files of an answer are kept for sending, under the question and the category', async () => {
  const { form, report } = await openSample({ category: 1, outcome: 5, type: 9 })
  const [step] = form.steps as [QuestionStep]
  const file = { id: 8, title: 'gate.jpg', src: new File(['…'], 'gate.jpg') }
  await step.addFile(step.asked!, file)
  // The queue keeps the ids as text, and questionId joins question 101 with category 1, so a file
  // can be matched with its answer later.
  expect((await readQueue()).createReportFiles).toMatchObject([
    {
      moduleId: '2',
      tempId: '8',
      incidentTempId: String(report.incidentTempId),
      fileType: 'image',
      questionId: '101|1',
    },
  ])
  const waiting = async () => (await readQueue()).createReportFiles.map(({ tempId }) => tempId)
  const better = { ...file, id: 9 }
  // The answer already shows the new file when addFile is called, as the step is told separately
  // which files it replaces.
  step.asked!.files = [better]
  // Fails once only, so the second attempt with the same file reaches the real store.
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(() => {
    throw new DOMException('No room', 'QuotaExceededError')
  })
  // With a network it could go out at once.
  dispatchEvent(new Event('offline'))
  await step.addFile(step.asked!, better, [file])
  dispatchEvent(new Event('online'))
  // A file that can't be kept must not cost the earlier one: the answer shows file 8 again, and 8
  // is still waiting.
  expect([step.asked!.files, await waiting()]).toEqual([[file], ['8']])
  // Now the new file is kept, and only then does the one that it replaces leave the queue.
  await step.addFile(step.asked!, better, [file])
  expect(await waiting()).toEqual(['9'])
  await step.removeFile(better)
  expect(await waiting()).toEqual([])
})
