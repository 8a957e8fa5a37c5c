/*
 * Drives a `ReportForm` without a view, from its first page to what the outbox has got. Each test
 * opens a sample form, writes into its report or its question steps, moves with `next`, `back`,
 * `jump` or `openTab`, and then reads the page, banner, delivery or sent records. Order matters: a
 * question can be answered once the incident's category, outcome and type have brought it, so
 * tests either call `classify` first or open the form with those three given. The `network` object
 * is shared by all tests and is put back online after each.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import { network } from '@/core/network'
import { fields } from '@/shared/questions/formFields'
import { openSample, sampleConfiguration } from '../../../tests/support/report/sampleForm'
import { QuestionStep } from '../steps/question.step'
import type { IncidentConfiguration } from './configuration'
import type { ReportForm } from './reportForm'
import { ValidationMessageIncidentCreate } from './reportPages'

/**
 * Looks the step up anew on each call, because another type brings other questions. An id without
 * a step makes the test throw here, which shows a wrong page order sooner than a failed
 * expectation would.
 */
const asked = (form: ReportForm, id: number) =>
  form.steps.find((step): step is QuestionStep => step instanceof QuestionStep && step.field === id)!.asked!

/** Chooses category, outcome and type, and goes on to the page behind them. */
async function classify(form: ReportForm, outcome = 5, type = 9) {
  // Expects a form that still stands on its category page: each `next()` leaves the page of the
  // choice made just before it. The defaults, outcome 5 and type 9, lead to question 101, on which
  // most tests build.
  form.report.categoryID = 1
  await form.next()
  form.report.chooseOutcome(outcome)
  await form.next()
  form.report.chooseType(type)
  await form.next()
}

/**
 * What a flush returns when it has neither delivered nor been refused anything; a test spreads it
 * and adds its own `failure` and `later`.
 */
const nothing = { receipts: [], refusals: [], uploads: Promise.resolve() }

afterEach(() => {
  vi.useRealTimers()
  // A test that goes offline would otherwise leave its successors with reports that are "kept"
  // instead of sent.
  network.online = true
})

describe('writing a report', () => {
  it('asks what the incident is, then what its answers bring', async () => {
    const { form, outbox } = await openSample()
    expect(form.page?.fields).toEqual([fields.category])
    expect(form.hasBack).toBe(false)

    // Nothing is chosen yet, so this step must stay on the category page and fill the banner.
    await form.next()
    expect([form.page?.fields, form.banner]).toEqual([[fields.category], [ValidationMessageIncidentCreate]])

    await classify(form)
    expect(form.page?.fields).toEqual([101])
    expect(form.tabs.map(({ mark, selected }) => [mark, selected])).toEqual([
      ['complete', false],
      ['current', true],
      [undefined, false],
    ])

    // Option 0 is "Yes" and brings a child question that needs an answer of its own. The next step
    // therefore stays on 101 until the child is written; option 1 passes without one.
    asked(form, 101).choose(0)
    await form.next()
    expect(form.page?.fields).toEqual([101])
    asked(form, 101).children[0].write('By the door')
    await form.next()
    expect(form.page?.fields).toEqual([102, 103])
    // Question 102 may stay empty, but what is written there must be an e-mail address.
    asked(form, 102).write('no address')
    await form.next()
    expect(form.banner).toEqual([ValidationMessageIncidentCreate])
    asked(form, 102).write('jo@example.com')
    await form.next()
    expect(form.page?.fields).toEqual([104])

    // Filled in ahead, so that the two steps below can leave 104 and then the police page without
    // being held up.
    form.report.securityIncident = { isPoliceInform: 'no', whyNot: 'Too small' }
    await form.next()
    await form.next()
    expect([form.page?.fields, form.isLast]).toEqual([[fields.comment], true])

    await form.submit()
    expect([form.page?.fields, form.receipt?.inc_id]).toEqual([[fields.thankYou], 500])
    expect(form.asksBeforeLeaving).toBe(false)
    // The server's id is not known while the first record is written, so it goes out with -1; 500
    // comes back with the receipt.
    expect(outbox.last).toMatchObject({ insertType: 'submit', incidentId: -1, categoryID: 1, userID: 77 })
    // An array in `toMatchObject` must also match in length, so this proves that the unanswered
    // 103 and 104 are left out. The child's answer travels inside the entry of its parent, 101.
    expect(outbox.last.dynamicQues).toMatchObject([
      { parentQuestioId: 101, fieldSortIndex: 400, answer: [{ answer: 'Yes' }, { answer: 'By the door' }] },
      { parentQuestioId: 102, fieldSortIndex: 500, answer: [{ answer: 'jo@example.com' }] },
    ])
  })

  it('goes back over the same pages, and hides what a changed answer no longer brings', async () => {
    const { form } = await openSample()
    await classify(form)
    asked(form, 101).choose(0)
    asked(form, 101).children[0].write('By the door')
    await form.next()
    await form.next()
    expect(form.page?.fields).toEqual([104])
    await form.back()
    await form.back()
    // Question 104 hangs on "Yes" to 101. With option 1 the second step from here goes from 102
    // and 103 straight to the police page, and going back must not land on 104 either.
    asked(form, 101).choose(1)
    await form.next()
    await form.next()
    expect(form.page?.fields).toEqual([fields.police])
    await form.back()
    expect(form.page?.fields).toEqual([102, 103])
  })

  it('starts with new questions when the type changes', async () => {
    const { form } = await openSample()
    await classify(form)
    asked(form, 101).choose(1)
    await form.back()
    // Another outcome takes the type with it: -1 stands for no choice, and a new type has to be
    // chosen before going on.
    form.report.chooseOutcome(6)
    expect(form.report.typeId).toBe(-1)
    form.report.chooseType(10)
    await form.next()
    expect(form.page?.fields).toEqual([103])
    // The old answer is gone from the report, not just hidden along with its page.
    expect(form.report.answers.find(101)).toBeUndefined()
    // Neither police nor comment belong to this type, so its only question ends the report.
    expect(form.isLast).toBe(true)
  })

  it('opens at the first question when its address says what happened', async () => {
    const { form } = await openSample({ category: '1', outcome: '5', type: '9' })
    expect(form.page?.fields).toEqual([101])
    // An address gives its ids as text. What is no number counts as no choice, and a category that
    // doesn't fit its outcome keeps its own place but loses outcome and type; both open at the
    // category page.
    for (const [start, category] of [
      [{ category: 'abc' }, -1],
      [{ category: '2', outcome: '5', type: '9' }, 2],
    ] as const) {
      const { form: other, report } = await openSample(start)
      expect([other.page?.fields, report.categoryID, report.outcomeID]).toEqual([
        [fields.category],
        category,
        -1,
      ])
    }
  })

  it('lets people choose among the parts that they have filled in', async () => {
    const { form } = await openSample()
    await form.openTab('2')
    expect(form.page?.fields).toEqual([fields.category])
    await classify(form)
    const [first] = form.entries
    asked(form, 101).choose(1)
    await form.next()
    await form.jump(first)
    expect(form.page?.fields).toEqual([101])
    // Empties a mandatory question on a page that was complete before. The police part can still
    // be opened, but the jump to the last part is refused while this gap is open.
    asked(form, 101).chooseOnly([])
    await form.openTab('3')
    expect(form.page?.fields).toEqual([fields.police])
    const words = form.entries.find((entry) => entry.fieldSetId === 'words')!
    await form.jump(words)
    expect([form.page?.fields, form.banner]).toEqual([[fields.police], [ValidationMessageIncidentCreate]])
    // `gap` is the page that held up the refused jump, so the writer can be led straight to it.
    await form.jump(form.gap!)
    expect(form.page?.fields).toEqual([101])
    asked(form, 101).choose(1)
    await form.openTab('3')
    await form.back()
    expect(form.page?.fields).toEqual([102, 103])
    await form.openTab('3')
    await form.jump(words)
    expect(form.page?.fields).toEqual([fields.comment])
  })
})

describe('people who may move on without valid answers', () => {
  it('start with a category, outcome and type, and are checked when they submit', async () => {
    const incident = { ...sampleConfiguration.incident, skip_validation: 1 } as IncidentConfiguration
    const { form, outbox, report } = await openSample({}, { ...sampleConfiguration, incident })
    expect([report.categoryID, report.outcomeID, report.typeId]).toEqual([1, 5, 9])
    // The bound of nine ends the loop even if the last page is never reached, so that a fault
    // shows as a failed test and not as a hang.
    for (let page = 0; page < 9 && !form.isLast; page++) await form.next()
    await form.submit()
    expect(form.banner[0]).toMatch(/^All mandatory questions .* Error in First questions$/)

    await form.jump(form.pages.find((page) => page.fields.includes(101))!)
    asked(form, 101).choose(1)
    await form.next()
    asked(form, 102).write('no address')
    await form.submit()
    // With 101 answered, the line about mandatory questions has to disappear; just the one about
    // the wrong address in 102 is left.
    expect(form.banner).toEqual([
      'All question validations need to be passed before submission. Error in Question 102',
    ])
    await form.jump(form.gap!)
    expect(form.page?.fields).toEqual([102, 103])
    asked(form, 102).write('')
    await form.submit()
    // One record in all: both earlier submissions ended in `checkAll`, which runs before anything
    // is written to the outbox.
    expect(outbox.sent).toHaveLength(1)
  })
})

it('asks for nothing that only the goods of an earlier type brought', async () => {
  const { incident, questions } = sampleConfiguration
  const goods = {
    config: { type: 'static', pk_incident_report_fieldset: 'goods' },
    field_sequence: [fields.products],
  }
  const tab = { config: { pk_incident_report_tabs: 4 }, fieldset_sequence: ['goods'], fieldset: { goods } }
  const tabs = { ...incident.incident_tabs, incident_report_tabs_sequence: [1, 4, 2, 3], 4: tab }
  const [other, door] = incident.outcome_type_link!
  // Makes 103, the question of type 10, mandatory but dependent on an added product. The product
  // is added under type 9, so after the change to type 10 the submission must go through without
  // asking for 103.
  const condition = 'display-only-if-product-is-added'
  const { form, report } = await openSample(
    { category: 1, outcome: 6, type: 9 },
    {
      ...sampleConfiguration,
      incident: {
        ...incident,
        skip_validation: 1,
        incident_tabs: tabs as IncidentConfiguration['incident_tabs'],
        outcome_type_link: [other, { ...door, fieldset_id: ['more', 'police', 'goods'] }],
      },
      questions: new Map([...questions, [103, { ...questions.get(103)!, mandatory: true, condition }]]),
    },
  )
  report.products = [{ id: 1 }]
  report.chooseType(10)
  await form.submit()
  expect([form.banner, form.receipt?.inc_id]).toEqual([[], 500])
})

describe('saving and sending', () => {
  /** Its only question needs no answer. */
  const complete = { category: 1, outcome: 6, type: 10 }

  it('keeps one incident through saves and submission, and asks before changes are lost', async () => {
    const { form, outbox, report } = await openSample()
    await classify(form)
    expect(form.asksBeforeLeaving).toBe(true)
    await form.save()
    expect([form.delivery, form.asksBeforeLeaving]).toEqual([{ of: 'save', result: 'saved' }, false])
    // Changes the content, so its fingerprint no longer equals the one noted at the save.
    report.comment = { additionalComment: 'One more thing' }
    expect(form.asksBeforeLeaving).toBe(true)
    await form.submit()
    expect(form.banner).toEqual([ValidationMessageIncidentCreate])
    asked(form, 101).choose(1)
    await form.submit()
    // The draft was saved although 101 was empty, while the submission with that gap sent nothing.
    // The second record carries 500 from the first receipt, so the server changes that incident
    // instead of making another.
    expect(outbox.sent.map(({ incidentId, insertType }) => [incidentId, insertType])).toEqual([
      [-1, 'save'],
      [500, 'submit'],
    ])
  })

  it('waits on the device without a network, where only another submission changes it', async () => {
    const { form, outbox } = await openSample(complete)
    network.online = false
    await form.submit()
    expect(form.delivery).toEqual({ of: 'submit', result: 'kept' })
    expect(form.asksBeforeLeaving).toBe(false)
    // A submission that waits counts as filed, so `save` warns and leaves the queued row alone;
    // otherwise a draft would replace the submission.
    await form.save()
    expect([form.delivery, form.banner]).toEqual([undefined, [expect.stringMatching('on its way')]])
    expect(outbox.rows.map(({ json_data }) => json_data.insertType)).toEqual(['submit'])
  })

  it('keeps the photos of those whom it names, and of nobody else', async () => {
    const { form, outbox, report } = await openSample(complete)
    // Ids for new people count down from 0: here 0, then -1 for the witness. After the victim is
    // removed the next one is -2, so no id is given twice.
    const one = { id_usr: report.newPersonId(), fileid: [7] }
    report.victim = { isvictimInvolved: 'yes', victimDetails: [one] }
    const other = { id_usr: report.newPersonId(), fileid: [8] }
    report.witness = { isWitnessInvolves: 'yes', witnesses: [other] }
    await form.save()
    expect([one.id_usr, other.id_usr, outbox.files]).toEqual([0, -1, [7, 8]])
    report.victim.victimDetails = []
    await form.save()
    expect([report.newPersonId(), outbox.files]).toEqual([-2, [8]])
  })

  it('sends no file of a question that another answer has taken away', async () => {
    const { form, outbox, report } = await openSample({ category: 1, outcome: 5, type: 9 })
    asked(form, 101).choose(0)
    asked(form, 101).children[0].write('By the door')
    // Question 104 is asked while 101 says "Yes". A draft keeps its file even after that, but a
    // submission takes the files of shown questions: `files` becomes [] and 7 is set aside, in
    // case a refusal brings the page back.
    report.answers.ask(104)!.files = [{ id: 7, title: 'gate.png' }]
    await form.save()
    expect(outbox.files).toEqual([7])
    asked(form, 101).choose(1)
    await form.submit()
    expect([form.receipt?.inc_id, outbox.files, outbox.aside]).toEqual([500, [], [7]])
  })

  it('says why a report was not taken, and keeps it', async () => {
    const { form, outbox } = await openSample(complete)
    outbox.answer = 'refuses'
    await form.submit()
    expect(form.delivery).toEqual({ of: 'submit', result: 'refused', reason: 'No such venue.' })
    // A refused submission is no longer on its way, so it may be saved as a draft again.
    expect(form.maySave).toBe(true)
    outbox.answer = 'fails'
    await form.submit()
    expect(form.delivery).toMatchObject({ result: 'failed', reason: 'The server is resting.' })
    // Two attempts leave one row, because the report replaces its own in the queue.
    expect([form.receipt, outbox.rows.length]).toEqual([undefined, 1])
  })

  it('tells when a slow server has answered at last', async () => {
    const { form, outbox } = await openSample(complete)
    // Bound before `flush` is replaced below, so that the late answer still runs the real sending.
    const send = outbox.flush.bind(outbox)
    let answer = () => {}
    const later = new Promise<void>((end) => (answer = end)).then(send)
    outbox.flush = async () => ({ ...nothing, failure: 'The server has not answered yet.', later })
    await form.submit()
    expect(form.delivery).toMatchObject({ result: 'failed', reason: 'The server has not answered yet.' })
    answer()
    // `submit` has ended long before: `send` doesn't wait for `later`, so the receipt has to be
    // polled for.
    await expect.poll(() => form.receipt).toBeDefined()
  })
})

describe('changing a stored incident', () => {
  it('sends what it got and what was changed, and nothing that it never knew', async () => {
    const stored = {
      incidentId: 42,
      date: '04-05-2023 13:45',
      categoryID: 1,
      outcomeID: 5,
      typeId: 9,
      locations: { locationType: 4, venueId: 3 },
      multiple_location: [{ id: 3 }, { id: 8 }],
      dynamicQues: [
        {
          parentQuestioId: 102,
          answer: [
            { question_id: 102, answer: 'jo@example.com', isOptionSelected: true, selectedValue: '-1' },
          ],
        },
        { parentQuestioId: 999, answer: [] },
      ],
    }
    const { form, outbox, report } = await openSample({ stored })
    expect([report.date, form.asksBeforeLeaving]).toEqual(['04-05-2023 13 45', false])
    report.comment = { additionalComment: 'Corrected' }
    await form.save()
    // Compares the exact set of names, sorted on both sides, so that a field which neither the
    // download brought nor somebody changed would fail the test.
    expect(Object.keys(outbox.last).sort()).toEqual(
      [
        ...[
          'categoryID',
          'comment',
          'date',
          'dynamicQues',
          'form_key',
          'incidentId',
          'incidentTempId',
          'insertType',
        ],
        ...['left_at', 'locationType', 'outcomeID', 'timeOfIncidentCreatae', 'typeId', 'userID', 'venues'],
      ].sort(),
    )
    // Venue 3 stands in both `locations` and `multiple_location` but is sent once. The date is
    // read with the day first, and 13:45 local time becomes 12:45 UTC, an hour earlier.
    expect(outbox.last).toMatchObject({ incidentId: 42, venues: [3, 8], date: '2023-05-04T12:45:00.000Z' })
    expect(outbox.last.dynamicQues).toHaveLength(2)
    // The comment is now as empty as at first, so comparing with the download alone would drop it
    // and the server would keep "Corrected". `keepSending` has noted the name, and so the null
    // goes out.
    report.comment = null
    await form.save()
    expect(outbox.last).toHaveProperty('comment', null)
  })

  it('changes nothing for somebody who only looks at its pages', async () => {
    const stored = { incidentId: 42, userID: 77, categoryID: 1, outcomeID: 5, typeId: 9 }
    const { form, report } = await openSample({ stored })
    for (let page = 0; page < 4; page++) await form.next()
    // An empty comment in place of none is no change, whereas the answer to 101 below is one.
    report.comment = { additionalComment: '' }
    expect([form.page?.fields, form.isWritten]).toEqual([[101], true])
    asked(form, 101).choose(1)
    expect(form.isWritten).toBe(false)
  })

  it('brings what its types depend on, and what more it was', async () => {
    const { form, outbox, report } = await openSample({
      stored: {
        ...{ incidentId: 42, categoryID: 1, outcomeID: 6, typeId: 10, subTypes: [9] },
        locations: { locationType: 0, venueId: 3, swasArea: 7 },
        venue: { id: 3, sector_id: 2 },
      },
    })
    expect([report.swasAreaID, report.venue.sector_id]).toEqual([7, 2])
    report.chooseVenue({ id: 4 })
    report.chooseType(9)
    await form.save()
    // What hung on the old venue and type goes out emptied, as 0 and [], rather than being left
    // out, which would leave the server with the old values.
    expect(outbox.last).toMatchObject({ subTypes: [], venueID: 4, swasAreaID: 0 })
  })
})
