/*
 * Checks quick adds below the page, from the menu entry to the rows that the service stores. In
 * the first group, begin opens a report and its pane, and submit passes what the form finishes on
 * to the report, which sends it through the outbox. These tests share the signed-in person, the
 * configuration, the outbox and the service's store, so each signs in first and removes its
 * reports afterwards. The later tests need no service: they fill a form directly, or ask which
 * questions belong to a venue and an outcome.
 */
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { configuration } from '@/core/configuration'
import { quickAddEntries } from '@/navigation/quickAdd'
import { dataBaseObj } from '@/core/tables'
import type { VenueRecord } from '@/shared/directory/venueRecord'
import type { QuickAdd } from '@/shared/application/navigation/additions'
import { outbox } from '@/shared/device/outbox/outbox'
import { readQueue } from '@/shared/device/outbox/queue'
import { restored } from '@/shared/questions/answerList'
import type { AskedQuestion } from '@/shared/questions/asked'
import { kept } from '@/shared/questions/kept'
import { readQuestions, type QuestionRecord } from '@/shared/questions/question'
import { cutOff, reconnect, service, signIn } from '../../tests/support/service'
import { questionsAt, questionSet } from './questions'
import { QuickAddForm } from './quickAddForm'
import { QuickAddReport } from './quickAddReport'
import { venuesOnOffer } from './slidingPane'

/** A quick add as the menu begins it. */
async function begin(title: string, refused?: number) {
  // A given refused is the temporary id of a report that the server turned down after it had
  // waited. With it, show takes that report back out of the outbox, where without it the form
  // starts from what was begun or from nothing.
  const entries = quickAddEntries(configuration.get('QuickAddSet')!, () => {})
  const entry = entries.find((one) => one.title === title)!
  const report = new QuickAddReport({ ...(entry.passedValue as QuickAdd), refused })
  await report.show()
  const { pane } = report
  pane.offer(report.outcomeSet)
  await pane.suggestVenue(venuesOnOffer())
  const { form } = pane
  // An incomplete form finishes with nothing, so the report isn't called at all. Its questions are
  // marked as checked all the same.
  const submit = async () => {
    const entered = form.finish()
    if (entered) await report.finish(pane.outcome!, entered)
  }
  return { report, pane, form, submit }
}

const reports = () =>
  service.store.all<{ id: number; sent: string }>(
    'SELECT id, sent FROM incidents WHERE temporary_id IS NOT NULL',
  )
const files = () =>
  service.store.all(
    'SELECT incident_id, question_id FROM incident_files WHERE incident_id IN (SELECT id FROM incidents WHERE temporary_id IS NOT NULL)',
  )

const picture = { id: 8, title: 'door.jpg', src: new File(['…'], 'door.jpg', { type: 'image/jpeg' }) }

describe('a quick add', () => {
  beforeEach(() => signIn())
  // Incidents without a temporary_id stay, since reports leaves them out anyway. The others must
  // go, because the tests count what is there.
  afterEach(() => service.store.run('DELETE FROM incidents WHERE temporary_id IS NOT NULL'))

  it('is one submitted report, with its answers and files', async () => {
    const { report: quickAdd, form, submit } = await begin('Fire door check-Checks and patrols')
    const [closes] = form.asked
    closes.choose(1)
    // Option 1 has just brought two more questions, both unanswered, so this first try sends
    // nothing and names the first of them as the field to fill in. The single report found later
    // comes from the second try.
    await submit()
    const [problem, photo] = closes.children
    expect([form.missing, problem.checked]).toEqual([`question-${problem.key}`, true])

    problem.write('The closer leaks')
    photo.files = [picture]
    await submit()
    const [report, ...others] = reports()
    expect([others, quickAdd.added]).toEqual([[], { id: report.id, permission: 1 }])
    // The date ends in zero seconds because the report keeps the minute in which it was chosen.
    // The answers of both child questions stand in the same list as that of their parent, and the
    // picture appears there only by its id, 8.
    expect(JSON.parse(report.sent)).toMatchObject({
      ...{ locationType: '0', venueID: form.venue!.id, userID: '1', insertType: 'submit', incidentId: -1 },
      ...{ categoryID: 4, outcomeID: 41, typeId: 402, comment: null },
      date: expect.stringMatching(/T\d\d:\d\d:00\.000Z$/),
      timeOfIncidentCreatae: expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/),
      dynamicQues: [
        {
          parentQuestioId: closes.question.id,
          fieldSortIndex: 800,
          answer: [
            { answer: 'Fail', inputType: 3, score: 0, selectedValue: '-1', fileid: [] },
            { answer: 'The closer leaks', selectedValue: 2, parentIndex: 0, fileid: [] },
            { fileid: [8] },
          ],
        },
      ],
    })
    await expect.poll(files).toContainEqual({ incident_id: report.id, question_id: photo.question.id })
  })

  it('keeps what was entered until the server has it, and is there only once', async () => {
    const { report, form, submit } = await begin('Vehicle-Parking and property')
    const [plate, photo] = form.asked
    plate.write('LK21 ABC')
    photo.files = [picture]
    form.comment = 'In front of the gate'
    // Being cut off is noticed before a report id is made or anything is queued, so this failure
    // leaves the outbox as it was.
    cutOff()
    await submit()
    expect(report.failure).toBe('No connection.')
    await reconnect()
    service.refuseNext('insertincident', 422, { error: 'Not now.' })
    await submit()
    expect([report.failure, report.added]).toEqual(['Not now.', undefined])
    // A refusal during submitting withdraws the report from the outbox. Its picture must leave the
    // queue too, while the form still holds it for the next try.
    expect((await readQueue()).createQuickReportFiles).toEqual([])

    await submit()
    // The report is already added, so finish returns at once. Without that check the same form
    // would be sent a second time.
    await submit()
    // The next add starts empty: its comment arrives as null instead of the text written for the
    // one before.
    const next = await begin('Vehicle-Parking and property')
    next.form.asked[0].write('AB12 CDE')
    await next.submit()
    expect(reports().map(({ sent }) => JSON.parse(sent).comment)).toEqual([
      { additionalComment: 'In front of the gate' },
      null,
    ])
  })

  it('waits on the device when nobody knows whether it arrived, and is there only once', async () => {
    const { report, form, submit } = await begin('Vehicle-Parking and property')
    form.asked[0].write('LK21 ABC')
    // The real fetch is kept before the stub takes its place. The stub lets the request reach the
    // service and only then throws, so the report is stored although the device sees a failure.
    const way = fetch
    vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
      const answer = await way(...request)
      if (String(request[0]).includes('insertincident')) throw new TypeError('The answer was lost')
      return answer
    })
    await submit()
    vi.unstubAllGlobals()
    expect(report).toMatchObject({ added: undefined, failure: '', kept: true })
    // The report goes again under the temporary id it already had, and the service still has one
    // row. The outbox then counts it as delivered and has nothing waiting.
    await outbox.flush('resend')
    expect([outbox.state.reports, outbox.state.delivered, reports().length]).toEqual([0, 1, 1])
  })

  it('opens to be corrected as it was when the server refuses it later', async () => {
    const title = 'Vehicle-Parking and property'
    const { report, form, submit } = await begin(title)
    form.asked[0].write('LK21 ABC')
    form.asked[1].files = [picture]
    // A 502 with a page of HTML says nothing about the report itself, so it waits on the device
    // and counts as kept. The 422 that follows is an answer about the report, and turns it into a
    // refusal.
    service.refuseNext('insertincident', 502, '<html></html>')
    await submit()
    expect(report.kept).toBe(true)
    service.refuseNext('insertincident', 422, { error: 'This venue is closed.' })
    await outbox.flush('resend')
    const [{ tempId }] = outbox.state.refusals

    const again = await begin(title, tempId)
    const [plate, photo] = again.form.asked
    expect([again.report.failure, plate.answer, again.form.venue?.id]).toEqual([
      ...['This venue is closed.', 'LK21 ABC', form.venue?.id],
    ])
    // The picture's content is read back from the queue and made into a new file, as the state
    // kept with the report is only JSON.
    expect(await (photo.files[0].src as File).text()).toBe('…')
    plate.write('LK21 ABD')
    // The corrected report carries the temporary id of the refused one, so it takes that one's
    // place: nothing waits any more, and there is one report with one file.
    await again.submit()
    expect([outbox.state.reports, reports().length]).toEqual([0, 1])
    expect(reports()[0].sent).toContain('LK21 ABD')
    await expect.poll(files).toHaveLength(1)
  })

  it('can be sent again once a full device has room', async () => {
    const { report, form, submit } = await begin('Vehicle-Parking and property')
    form.asked[0].write('LK21 ABC')
    // Any DOMException from the outbox is shown as a lack of space. The report is then neither
    // added nor kept, so finish accepts another try.
    const full = () => Promise.reject(new DOMException('', 'QuotaExceededError'))
    const enqueue = vi.spyOn(outbox, 'enqueue').mockImplementationOnce(full)
    await submit()
    expect(report.failure).toBe('This device has no space left for it.')
    enqueue.mockRestore()
    await submit()
    expect([report.failure, reports().length]).toEqual(['', 1])
  })

  it('keeps what another outcome asks too, and brings the rest back with the first one, also later', async () => {
    const title = 'Vehicle-Parking and property'
    const [first, second] = (await begin(title)).pane.outcomes
    const [, photo] = first.questionSet
    // JavaScript lists whole-number keys before others, so the first value is the list of types of
    // an outcome, even if keyseq is written ahead of it.
    const types = Object.values(JSON.parse(photo.questionOutcomes!) as object)[0] as number[]
    const onlyFirst = JSON.stringify({ [first.id]: types, keyseq: [[first.id]] })
    const all = await dataBaseObj.getDatafromDataBase<QuestionRecord>('dynamicQuestion')
    const dynamicQuestion = all.map((one) =>
      one.question_id === photo.question_id ? { ...one, questionOutcomes: onlyFirst } : one,
    )
    // The photo question now belongs to the first outcome alone. Questions are read each time an
    // add is shown, so only an add begun after this line asks by the new rule.
    await configuration.replace({ dynamicQuestion })

    const { report, pane, form } = await begin(title)
    form.asked[0].write('LK21 ABC')
    form.asked[1].files = [picture]
    // The plate is asked by both outcomes and keeps its answer. The photo is no longer asked, so
    // its file is set aside until the first outcome returns.
    pane.chooseOutcome(second.id)
    expect([form.asked.length, form.asked[0].answer]).toEqual([2, 'LK21 ABC'])
    await nextTick()
    report.leave()

    const again = await begin(title)
    again.pane.chooseOutcome(first.id)
    const [plate, { files }] = again.form.asked
    expect([plate.answer, await (files[0].src as File).text()]).toEqual(['LK21 ABC', '…'])
    // Discarding has to empty what was set aside as well; otherwise choosing the first outcome
    // again would bring the plate back.
    await again.report.discard()
    again.pane.chooseOutcome(first.id)
    expect(again.form.asked[0].answer).toBeUndefined()
  })

  it('brings back what an option asked with that option, and sends none of it with another', async () => {
    const title = 'Fire door check-Checks and patrols'
    const { report, form } = await begin(title)
    // Choosing an option only changes the question. The form brings earlier answers back when it
    // is told with answered, so the helper does both.
    const choose = (one: typeof form, position: number) => {
      const [closes] = one.asked
      closes.choose(position)
      one.answered(closes)
      return closes.children
    }
    const [problem, photo] = choose(form, 1)
    problem.write('The closer leaks')
    photo.files = [picture]
    // This call reads the whole form, so it remembers the picture along with the text. Without it,
    // option 0 would take both questions away before the form had noted their answers.
    form.answered(problem)
    expect(choose(form, 0)).toEqual([])
    report.leave()

    const again = await begin(title)
    const [{ answer }, { files }] = choose(again.form, 1)
    expect([answer, await (files[0].src as File).text()]).toEqual(['The closer leaks', '…'])
    // The text was brought back by option 1 and is set aside again here. It must not show up in
    // what is sent with option 0.
    choose(again.form, 0)
    await again.submit()
    expect(reports()[0].sent).not.toContain('leaks')
  })

  it('offers people with venues of their own no others', async () => {
    await signIn('tom.brandt@example.org')
    const { form } = await begin('Fire door check-Checks and patrols')
    expect(form.venue?.venue_name).toBe('Quayside Car Park')
  })
})

it('sends no comment whose box is not shown', () => {
  const form = new QuickAddForm()
  Object.assign(form, { venue: { id: 2 }, comment: 'For another outcome' })
  // A form with a venue and no questions is complete, so finish returns something both times. Only
  // the flag decides whether the comment is part of it, and the form's own text stays.
  expect([form.finish(true)?.comment, form.finish(false)?.comment]).toEqual([
    'For another outcome',
    undefined,
  ])
  expect(form.comment).toBe('For another outcome')
})

it('keeps what was answered before there was a venue', () => {
  const form = new QuickAddForm()
  const line = { question_type: 1, question_title: '', is_child: 0 }
  const elsewhere = { location_option: 1, checkvenue_restrict: 1, location_venues: ',12,' }
  form.getData([
    { ...line, ...elsewhere, question_id: 1 },
    { ...line, question_id: 2 },
  ])
  for (const asked of form.asked) asked.write('Lights')
  // Without a venue both questions are asked. Venue 7 isn't in the list ',12,' of question 1,
  // which leaves question 2 with its answer.
  form.chooseVenue({ id: 7 } as VenueRecord)
  expect(form.answers).toMatchObject([{ parentQuestioId: 2, answer: [{ answer: 'Lights' }] }])
  const [asked] = form.asked
  form.chooseVenue({ id: 8 } as VenueRecord)
  // Venues 7 and 8 ask the same questions, so the very same object has to remain: building it anew
  // would disturb somebody who is typing. Venue 12 then asks question 1 again, with its answer.
  expect(form.asked[0]).toBe(asked)
  form.chooseVenue({ id: 12 } as VenueRecord)
  expect(form.answers.map(({ parentQuestioId }) => parentQuestioId)).toEqual([1, 2])
})

it('puts no earlier answer in the place of a new one', () => {
  const line = { question_type: 1, question_title: '', is_child: 0 }
  const form = new QuickAddForm()
  form.getData([
    { ...line, question_id: 1, allow_question_array: 1, add_limit: 3, question_array: '[1]' },
    { ...line, question_id: 2, question_type: 16, childquestionsbyoption: '{"0":[3]}' },
    { ...line, question_id: 3, is_child: 1 },
  ])
  const [plates, state] = form.asked
  const write = (asked: AskedQuestion, text: string) => {
    asked.write(text)
    form.answered(asked)
  }
  // In the second round the copy returns to a place where 'LK21 ABC' was remembered. The form
  // brings back what reappears, but has to spare the question just answered, or the old plate
  // would overwrite 'AB12 CDE'.
  for (const text of ['LK21 ABC', 'AB12 CDE']) {
    plates.addCopy()
    write(plates.copies[0][0], text)
    expect(plates.copies[0][0].answer).toBe(text)
    plates.removeCopy(plates.copies[0])
    // Telling the form of the removal makes it forget that the copy was being asked. Only then
    // does the next copy count as one that comes back.
    form.answered(plates)
  }
  // Nobody hears of a colour that still lacks its note.
  for (const text of ['The lock', 'The hinge']) {
    state.choose(0)
    write(state.children[0], text)
    expect(state.children[0].answer).toBe(text)
    state.choose(2)
    form.answered(plates)
  }
})

it('takes one option of a question with check boxes', () => {
  const form = new QuickAddForm()
  const boxes = { question_id: 1, question_type: 2, question_title: '', is_child: 0 }
  form.getData([{ ...boxes, questionoptions: '["Lights", "Doors"]' }])
  // The second choice replaces the first, although the question has type 2, which is also the
  // inputType sent: of "Lights" and "Doors" only "Doors" is left.
  for (const position of [0, 1]) form.asked[0].choose(position)
  expect(form.answers).toMatchObject([{ answer: [{ answer: 'Doors', inputType: 2 }] }])
})

it('can be corrected in the report form with all that was answered', () => {
  const line = { question_type: 1, question_title: '', is_child: 0 }
  // One copy repeats questions 1 and 4 together, so copies[0][0] takes the second plate and
  // copies[0][1] its date.
  const several = { allow_question_array: 1, add_limit: 3, question_array: '[1,4]' }
  const records: QuestionRecord[] = [
    { ...line, ...several, question_id: 1 },
    { ...line, question_id: 2, question_type: 16 },
    { ...line, question_id: 3, question_type: 12 },
    { ...line, question_id: 4, question_type: 12, is_child: 1 },
  ]
  const form = new QuickAddForm()
  form.getData(records)
  const [plates, state, seen] = form.asked
  plates.write('LK21 ABC')
  plates.addCopy()
  plates.copies[0][0].write('AB12 CDE')
  plates.copies[0][1].setDate({ dt: '03-12-2026', hrSelect: '09', minSelect: '05' })
  state.choose(0)
  state.ragNotes = 'The lock is broken'
  seen.setDate({ dt: '01-12-2026', hrSelect: '14', minSelect: '30' })
  const { answers } = form
  const questions = readQuestions(records)
  const again = answers.map((group) => restored(group, questions, answers)!)
  // Restoring makes new question objects, so the two sides are compared as the plain data that
  // kept draws from them, copies and notes included.
  expect(again.map(kept)).toEqual(form.asked.map(kept))
  expect(answers.map(({ answer: [own] }) => own)).toMatchObject([
    { answer: 'LK21 ABC', selectedValue: '-1', score: 0, inputType: 1, index: 0, fileid: [] },
    { answer: 'Red', ragNotes: 'The lock is broken' },
    { dateAnswer: { dt: '01-12-2026', hrSelect: '14', minSelect: '30' } },
  ])
})

describe('which questions a quick add asks', () => {
  // By default a question suits the outcome tried below: category 5, outcome 7 with type 1023, and
  // group 3. Each record then changes only what its case is about.
  const record = (question_id: number, more: Partial<QuestionRecord> = {}): QuestionRecord => ({
    ...{ question_id, question_type: 1, question_title: '', is_child: '0', question_grp_id: 3 },
    ...{ questionIncidentCategory: ',5,', questionOutcomes: '{"7":[1023],"keyseq":[[7]]}' },
    ...more,
  })
  const atVenues = { location_option: 1, checkvenue_restrict: 1, location_venues: ',12,15,' }
  const options = { questionoptions: '["Can_t say", "Yes"]', question_options: 'Yes#5#4|Can_t say#' }
  // Questions 2 and 4 are bound to venues 12 and 15, while 3 has the same list but its
  // location_option of 0 lifts the limit. Question 5 is a child and is asked without a category.
  // Question 6 fails by its group and 7 by its category.
  const all = readQuestions([
    record(1, { question_type: 3, ...options }),
    record(2, atVenues),
    record(3, { ...atVenues, location_option: 0 }),
    record(4, { ...atVenues, is_child: 1 }),
    record(5, { is_child: 1, questionIncidentCategory: '' }),
    record(6, { question_grp_id: 4, is_child: 1 }),
    record(7, { questionIncidentCategory: ',6,' }),
  ])

  test.each<[venue: number | undefined, group: { id: number } | [], asked: number[]]>([
    [undefined, { id: 3 }, [1, 2, 3, 4, 5]],
    [15, { id: 3 }, [1, 2, 3, 4, 5]],
    [7, { id: 3 }, [1, 3, 5]],
    [7, [], []],
  ])('at venue %s with the group %o: %j', (venue, question_group, asked) => {
    const outcome = { id: 7, name: '', category: { id: 5, name: '', access_permission: 1 }, question_group }
    const questions = questionsAt(venue, questionSet(all, 1023, outcome))
    expect([...questions.keys()]).toEqual(asked)
    const children = questions.get(1)?.options.map((option) => option.children)
    // Children follow the order in question_options, where 'Yes#5#4' puts 5 before 4, hence the
    // reversal. Venue 7 drops question 4 and leaves [5]; "Can_t say" has no children anywhere.
    // With no group nothing is asked, so there is no question 1 to look at.
    expect(children).toEqual(questions.size ? [[], asked.filter((id) => id > 3).reverse()] : undefined)
  })
})
