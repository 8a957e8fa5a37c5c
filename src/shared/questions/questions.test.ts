/*
 * Checks the rules behind the questions without a browser: which are asked, what is wrong with an
 * answer, how dates are written and read, and what goes to the server. Most tests build server
 * records with `record` and `options`, turn them into an `AskedQuestion` with `ask`, act on it,
 * and look at its state or at the groups from `groupsOf`. Several feed those groups back through
 * `restored`, so that sending and reading are held to the same form.
 */
import { describe, expect, it, test } from 'vitest'
import { groupsOf, restored, scoreOf } from './answerList'
import type { AnswerValue, DateParts, DynamicAnswerEntry, DynamicAnswerGroup } from './answers'
import { questionsOfForm, type Place } from './applies'
import { AskedQuestion } from './asked'
import { problemOf, type Role } from './check'
import { dateText, pastTimes, readDate } from './dates'
import { readQuestions, type Question, type QuestionRecord } from './question'
import { toldAnswer } from './told'

/**
 * The least that a question needs: a single line at the top level. `more` is spread last, so it
 * can replace any of these values.
 */
const record = (question_id: number, more: Partial<QuestionRecord> = {}): QuestionRecord => ({
  question_id,
  question_type: 1,
  question_title: `Question ${question_id}`,
  is_child: '0',
  ...more,
})

/**
 * Packs options the way the records carry them, as JSON inside strings. The keys of `children` are
 * positions of options, not their texts, and `keyseq` lists these keys.
 */
const options = (texts: string[], children: Record<number, string[]> = {}) => ({
  questionoptions: JSON.stringify(texts),
  childquestionsbyoption: JSON.stringify({ keyseq: Object.keys(children), ...children }),
})

/**
 * The first record is the one that is asked, so the question under test has to lead the list. The
 * others are only reachable as its children or copies.
 */
const ask = (records: QuestionRecord[], role: Role = 'parent') => {
  const questions = readQuestions(records)
  return new AskedQuestion([...questions.values()][0], questions, role)
}

/**
 * Assigns the answer directly instead of calling `write`, so characters that typing would drop
 * still reach the check.
 */
const text = (validation_type: string, answer: string, role: Role = 'parent', more = {}) => {
  const asked = ask([record(1, { validation_type, ...more })], role)
  asked.answer = answer
  return problemOf(asked)?.text
}

describe('what is wrong with a text', () => {
  // The same text can pass for one role and fail for another: five digits with a `maxchar` of 4
  // are refused for a parent and accepted for a member. An empty text is a problem only where
  // `question_man` is set, and an `errmessage_opt` replaces the usual words.
  test.each<[format: string, answer: string, message: string | undefined, role?: Role, more?: object]>([
    ['2', '0123456789', undefined],
    ['2', '01234567890', undefined],
    ['2', '1234567890', 'Enter Valid Phone Number.'],
    ['2', '012345678901', 'Enter Valid Phone Number.'],
    ['2', '', undefined],
    ['2', '', 'Enter Valid Phone Number.', 'parent', { question_man: 1 }],
    ['2', '07700 900-123', undefined, 'member'],
    ['2', '0770090012', 'Enter Valid Phone Number.', 'member'],
    ['2', '12', 'Enter Valid Phone Number.', 'child'],
    ['2', '12', 'Ring us', 'child', { errmessage_opt: 'Ring us' }],
    ['3', 'sw1a 1aa', undefined],
    ['3', 'GIR 0AA', undefined],
    ['3', 'M1 1AE', undefined],
    ['3', 'at SW1A 1AA', 'Enter Valid UK Postcode.'],
    ['4', 'jo.d@example.co.uk', undefined],
    ['4', 'jo..d@example.com', 'Enter Valid Email.'],
    ['6', '1234', undefined, 'parent', { maxchar: 4 }],
    ['6', '12345', 'Enter Numbers Only.', 'parent', { maxchar: 4 }],
    ['6', '12345', undefined, 'member', { maxchar: 4 }],
    ['6', '12a', 'Enter Numbers Only.', 'child'],
    ['9', '', undefined],
    ['9', ' sw1a 1aa ', undefined],
    ['12', '09:30', undefined],
    ['12', '', undefined],
    ['12', '930', undefined],
    ['12', '14050', 'Enter Valid Time.'],
    ['12', '24:00', 'Enter Valid Time.'],
    ['', '  ', 'Please answer the question above', 'parent', { question_man: 1 }],
    ['', 'anything', undefined],
    ['', '', 'Please Select.', 'member', { question_man: 1 }],
    ['', '', 'Please answer the question above', 'child', { question_man: 1 }],
  ])('%s "%s" → %s (%s %o)', (format, answer, message, role, more) => {
    expect(text(format, answer, role, more)).toBe(message)
  })

  // A mandatory question must not block the form when there is no way to answer it: a type without
  // support, a choice without options, or a grid that holds nothing to fill in.
  it('holds nobody up where the question can not be answered', () => {
    const cell = { template_column_option: 1, template_column_value: 'Only to be read' }
    for (const nothing of [
      { question_type: 17 },
      { question_type: 3, questionoptions: '[]' },
      { question_type: 18, grid: { columns: [], questions: [cell] } },
    ]) {
      expect(problemOf(ask([record(1, { ...nothing, question_man: 1 })]))).toBeUndefined()
    }
  })

  it('is nothing while nobody typed, and is kept out while typing where possible', () => {
    expect(problemOf(ask([record(1, { validation_type: '12' })]))).toBeUndefined()
    // Typing drops or changes characters by format: the telephone number keeps its digits, the
    // postcode gets capitals and loses its dash, the address loses its capital and its space. The
    // number format keeps the wrong letter, so that the check can tell of it.
    const typed = (validation_type: string, text: string) => {
      const asked = ask([record(1, { validation_type })])
      asked.write(text)
      return asked.answer
    }
    expect([typed('2', '07 a1'), typed('3', 'sw1-a'), typed('4', 'A b@c'), typed('6', '1a')]).toEqual([
      '071',
      'SW1A',
      'ab@c',
      '1a',
    ])
  })

  // `write` must leave the text alone, or the field would change while somebody is still typing;
  // only `finish` rewrites it. 0930 becomes 09:30 and 4:30 pm becomes 16:30, while 9: and 14:3 are
  // not whole times and stay as they are.
  it('puts a time right when it is finished, not under the hands of who types it', () => {
    const asked = ask([record(1, { validation_type: '12' })])
    const finished = ['9:', '9:30', '0930', '14:3', '4:30 pm'].map((text) => {
      asked.write(text)
      expect(asked.answer).toBe(text)
      asked.finish()
      return asked.answer
    })
    expect(finished).toEqual(['9:', '09:30', '09:30', '14:3', '16:30'])
  })
})

describe('dates', () => {
  const parts = { dt: '05-03-2024', hrSelect: '14', minSelect: '07' }

  // Role and kind together decide the form. For a child the two kinds are the other way round, and
  // a colon stands between day and time, so `readDate` has to understand every form without being
  // told the role.
  test.each<[Role, 11 | 12, string]>([
    ['parent', 11, '05-03-2024 14:07'],
    ['parent', 12, '14:07'],
    ['child', 11, '14:07'],
    ['child', 12, '05-03-2024:14:07'],
    ['member', 12, '05-03-2024 14:07'],
  ])('a %s question writes kind %i as %s, and reads it again', (role, kind, text) => {
    expect(dateText(role, kind, parts)).toBe(text)
    // A text without a dash has no day, and reading it gives an empty `dt` rather than a guess.
    expect(readDate(text)).toEqual(text.includes('-') ? parts : { ...parts, dt: '' })
  })

  // The stored 14:07 carries no day, but a child's kind 12 is sent with one, so `setDate` has to
  // supply it. Only the form of that day is compared; the minutes 07 must outlive the change of
  // the hour.
  it('are complete again after a change of a stored time without its day', () => {
    const asked = ask([record(1, { question_type: 12 })], 'child')
    asked.date = readDate('14:07')
    asked.setDate({ hrSelect: '09' })
    expect(asked.answer).toMatch(/^\d\d-\d\d-\d{4}:09:07$/)
  })

  // 20:30 on 5 July in New York is 00:30 on the 6th in UTC, and 01:30 by the server's clock, which
  // is an hour ahead in summer. Format 13 is converted like this, format 5 is sent as picked.
  // Reading the group back must give the picked parts again in both cases.
  it.each([
    ['13', { dt: '05-07-2026', hrSelect: '20', minSelect: '30' }, '06-07-2026 01:30'],
    ['5', { dt: '05-07-2026', hrSelect: '20', minSelect: '30' }, '05-07-2026 20:30'],
  ])('with times go by the server’s clock, days stay days: %s', (validation_type, picked, sent) => {
    const { TZ } = process.env
    process.env.TZ = 'America/New_York'
    const records = [record(1, { question_type: 12, validation_type })]
    const asked = ask(records)
    asked.setDate(picked)
    const [group] = groupsOf(asked)
    const again = restored(group, readQuestions(records))
    process.env.TZ = TZ
    expect([group.answer[0].answer, again?.date]).toEqual([sent, picked])
  })

  // Parts in `dateAnswer` win over the text, which may lack the day, as in the first row. Format 5
  // tells only the day and a time question only the time. The line with 12:45 UTC is told as
  // 13:45, the server's summer time.
  it.each<[Question['type'], string, AnswerValue, DateParts | undefined, string]>([
    ['moment', '13', '00:15', { dt: '31-12-2026', hrSelect: '00', minSelect: '15' }, '31-12-2026 00:15'],
    ['moment', '13', '31-12-2026:00:15', undefined, '31-12-2026 00:15'],
    ['moment', '5', '15-12-2026 14:07', undefined, '15-12-2026'],
    ['time', '', '05-03-2024 14:07', undefined, '14:07'],
    ['line', '13', '2026-07-05T12:45:00.000Z', undefined, '05-07-2026 13:45'],
    ['several', '', ['Foggy', 'Cold'], undefined, 'Foggy, Cold'],
    ['formattedText', '', '<p>A &amp; B</p>', undefined, '<p>A &amp; B</p>'],
  ])(
    'a %s question in the form "%s" that was answered with %j reads whole',
    (type, format, answer, date, told) => {
      expect(toldAnswer({ type, format }, { answer, dateAnswer: date })).toBe(told)
    },
  )

  // The first `show` fills in the present moment. Emptying the day withdraws the whole date even
  // though an hour is set, and the second `show` must not fill it in again. A false `format` means
  // that the answer is missing, not badly written.
  it('are taken back when somebody empties their day', () => {
    const asked = ask([record(1, { question_type: 12, validation_type: '13', question_man: 1 })])
    asked.show()
    asked.setDate({ dt: '', hrSelect: '10' })
    asked.show()
    expect([asked.answered, asked.date, problemOf(asked)?.format]).toEqual([false, undefined, false])
  })

  it('offers no time that is still to come', () => {
    // Months count from 0, so this is 5 March at 09:30. Only the current hour of the current day
    // cuts the minutes: at 09 they end with 30, at 08 with 59. Any other day in the table offers
    // the full range, a later one too.
    const now = new Date(2024, 2, 5, 9, 30)
    const last = (hrSelect: string, dt = '05-03-2024') => {
      const { hours, minutes } = pastTimes({ dt, hrSelect, minSelect: '' }, now)
      return [hours.at(-1), minutes.at(-1)]
    }
    expect([last('09'), last('08'), last('09', '04-03-2024'), last('09', '06-03-2024')]).toEqual([
      ['09', '30'],
      ['09', '59'],
      ['23', '59'],
      ['23', '59'],
    ])
  })
})

describe('which questions are asked', () => {
  // Asked only for category 5, for outcome 7 together with type 1023, at organisation 9 and at
  // venue 30. The lists have commas at both ends, and entries must match whole: category 15 is not
  // found in ",5,".
  const limited = record(1, {
    questionIncidentCategory: ',5,',
    questionOutcomes: '{"7":[1023],"keyseq":[[7]]}',
    checkorg_restrict: 1,
    location_organisations: ',9,',
    checkvenue_restrict: 1,
    location_venues: ',30,',
  })

  // A place that isn't known restricts nothing, and a venue of -1 counts the same way. Several
  // organisations, as in "5,7", leave it open which one is meant, so the question stays until
  // `chosenOrganisation` settles on one that isn't listed.
  test.each<[category: number, outcome: number, type: number, place: Place, asked: boolean]>([
    [5, 7, 1023, {}, true],
    [15, 7, 1023, {}, false],
    [5, 7, 1024, {}, false],
    [-1, 7, 1023, {}, false],
    [5, 7, 1023, { organisations: '5' }, false],
    [5, 7, 1023, { organisations: '9' }, true],
    [5, 7, 1023, { organisations: '5,7' }, true],
    [5, 7, 1023, { organisations: '5,7', chosenOrganisation: 7 }, false],
    [5, 7, 1023, { venue: '-1' }, true],
    [5, 7, 1023, { venue: 31 }, false],
    [5, 7, 1023, { venue: 30 }, true],
  ])('category %i, outcome %i, type %i, at %o: %s', (category, outcome, type, place, asked) => {
    const questions = readQuestions([limited]).values()
    expect(questionsOfForm(questions, { category, outcome, type }, place)).toHaveLength(asked ? 1 : 0)
  })
})

describe('a question with options', () => {
  // Option 0 brings questions 3 and 2, option 2 brings question 4, and "Yes" to question 3 brings
  // question 5 one level further down.
  const records = [
    record(1, { question_type: 2, ...options(['It_s wet', 'Dark', 'Cold'], { 0: ['3', '2'], 2: ['4'] }) }),
    record(2, { is_child: '1' }),
    record(3, { is_child: '1', question_type: 3, ...options(['Yes', 'No'], { 0: ['5'] }) }),
    record(4, { is_child: '1' }),
    record(5, { is_child: '1' }),
  ]

  it('brings the questions of every chosen option, and takes exactly those back', () => {
    // Answers stand in the order of choosing, children in the order of the records: 2 comes before
    // 3 although the option lists 3 first. The stored "It_s" is read with its apostrophe.
    const asked = ask(records)
    asked.choose(2)
    asked.choose(0)
    expect(asked.answer).toEqual(['Cold', "It's wet"])
    expect(asked.children.map((child) => child.question.id)).toEqual([2, 3, 4])
    asked.children[2].write('minus five')
    asked.children[1].choose(0)
    asked.children[1].children[0].write('very')

    // Question 2 has no answer and is left out. Question 5 follows its parent 3 directly.
    // `parentIndex` names the option of the top question, so 5 has 0 like its parent, and
    // `actualParentQuestionId` is set only below the first level.
    const entries = groupsOf(asked, 301)[0].answer
    expect(
      entries.map((entry) => [entry.question_id, entry.parentIndex, entry.actualParentQuestionId]),
    ).toEqual([
      [1, undefined, undefined],
      [3, 0, undefined],
      [5, 0, 3],
      [4, 2, undefined],
    ])

    // Choosing an option a second time takes it back, and questions 3 and 5 go with it. Without
    // any chosen option there is no group left to send.
    asked.choose(0)
    expect(groupsOf(asked)[0].answer.map((entry) => entry.question_id)).toEqual([1, 4])
    asked.choose(2)
    expect(groupsOf(asked)).toEqual([])
  })

  // Both options bring question 2, which still stands there once. Adding option 0 moves the child
  // to that option, and taking option 1 back leaves it there; its answer must survive both steps.
  it('keeps the answer to a question that another chosen option brings too', () => {
    const asked = ask([
      record(1, { question_type: 2, ...options(['Head', 'Arm'], { 0: ['2'], 1: ['2'] }) }),
      record(2, { is_child: '1' }),
    ])
    asked.choose(1)
    asked.children[0].write('a cut')
    for (const option of [0, 1]) {
      asked.choose(option)
      expect(asked.children.map((child) => [child.answer, child.option])).toEqual([['a cut', 0]])
    }
  })

  it('comes back from a stored report with all its answers, also where one question stands in two places', () => {
    // Question 3 now brings question 4 as well, which option 2 brings too, so the same number
    // stands in two places. The round without an answer at the top matters: the nested answer must
    // not slip into the empty place when the group is read back.
    const placed = records.with(
      2,
      record(3, { is_child: '1', question_type: 3, ...options(['Yes', 'No'], { 0: ['4'] }) }),
    )
    const asked = ask(placed)
    asked.choose(0)
    asked.choose(2)
    asked.children[1].choose(0)
    asked.children[1].children[0].write('below another')
    for (const answer of [undefined, 'on its own']) {
      asked.children[2].answer = answer
      const [group] = groupsOf(asked, 301)
      expect(groupsOf(restored(group, readQuestions(placed))!, 301)).toEqual([group])
    }
  })

  // Stored entries may hold numbers as strings and texts as numbers, which the types don't allow,
  // hence the cast. The answer 5 has to come back as the text "5", and question 3, which has no
  // entry, stays unanswered.
  it('knows a choice that was stored as the server writes it', () => {
    const answer = [
      { question_id: '1', answer: ['It_s wet'], index: '0' },
      { question_id: '2', answer: 5, index: '0', is_array_question: '0' },
    ] as unknown as DynamicAnswerEntry[]
    const asked = restored({ parentQuestioId: 1, answer }, readQuestions(records))!
    expect(asked.chosen).toEqual([0])
    expect(asked.children.map((child) => child.answer)).toEqual(['5', undefined])
  })

  // "Foggy" is not among the options, so `chooseOnly` replaces "Dark" with "Cold" but must not
  // drop it silently. It stays in the answer and in `outdated` until `takeBack` names it.
  it('keeps a choice that is no longer on offer until somebody takes it back', () => {
    const answer = [{ question_id: 1, answer: ['Foggy', 'Dark'] }] as unknown as DynamicAnswerEntry[]
    const asked = restored({ parentQuestioId: 1, answer }, readQuestions(records))!
    asked.chooseOnly([2])
    expect([asked.answer, asked.outdated]).toEqual([['Foggy', 'Cold'], ['Foggy']])
    asked.takeBack('Foggy')
    expect([asked.answer, asked.outdated]).toEqual([['Cold'], []])
  })

  it('answers no date below another option when one more is chosen', () => {
    const asked = ask([
      record(1, { question_type: 2, ...options(['Wet', 'Dark'], { 0: ['2'], 1: ['3'] }) }),
      record(2, { is_child: '1', question_type: 12 }),
      record(3, { is_child: '1', question_type: 12 }),
    ])
    // Assigning the answer and bringing the children by hand leaves the date of question 2 empty.
    // Choosing "Dark" then fills in the present moment for the new question 3 only, so nobody
    // sends a date for question 2 that they never gave.
    asked.answer = ['Wet']
    asked.bringChildren()
    asked.choose(1)
    expect(asked.children.map((child) => !!child.answer)).toEqual([false, true])
  })

  // The timetable goes out as a group of its own, not as an entry below its parent. `restored`
  // therefore needs the whole list of groups as its third argument to find it again.
  it('keeps a timetable that it brings apart', () => {
    const records = [
      record(1, { question_type: 3, ...options(['Yes'], { 0: ['2'] }) }),
      record(2, { question_type: 13, is_child: '1' }),
    ]
    const asked = ask(records)
    asked.choose(0)
    asked.children[0].setDay(1, { startH: '09' })
    const groups = groupsOf(asked, 301)
    expect(groups.map(({ parentQuestioId, answer }) => [parentQuestioId, answer.length])).toEqual([
      [1, 1],
      [2, 1],
    ])
    expect(groupsOf(restored(groups[0], readQuestions(records), groups)!, 301)).toEqual(groups)
  })

  // Scores of the chosen options add up: 3 for "Pass" and 2 for "Well" make 5. One excluded option
  // brings the whole score to 0, and an option without a score gives null, which is not the same
  // as 0. Values may be strings or numbers.
  test.each([
    [['Pass'], 3],
    [['N/A'], 0],
    [['Pass', 'N/A'], 0],
    [['Pass', 'Well'], 5],
    [['Other'], null],
  ])('scores %o with %s', (texts, score) => {
    const scoring = '{"Pass":{"value":"3","exclude":"0"},"N/A":{"value":0,"exclude":"1"},"Well":{"value":2}}'
    const names = ['Pass', 'N/A', 'Well', 'Other']
    const asked = ask([record(1, { question_type: 2, ...options(names), scoring })])
    for (const name of texts) asked.choose(names.indexOf(name))
    expect(scoreOf(asked)).toBe(score)
  })

  // The options are a record with a gap in its keys, so position 1 means its second entry, "1".
  // The children of that option are a record too, while the scores are a plain list whose second
  // value is 7.
  it('is read the same whether the server packed a list or a record', () => {
    const asked = ask([
      record(1, {
        question_type: 3,
        questionoptions: '{"0":"0","2":"1"}',
        childquestionsbyoption: '{"0":"","1":{"1":"2"},"keyseq":[1]}',
        scoring: '[{"value":"4"},{"value":"7"}]',
      }),
      record(2, { is_child: '1' }),
    ])
    asked.choose(1)
    expect([asked.answer, scoreOf(asked), asked.children.length]).toEqual(['1', 7, 1])
  })
})

describe('a group that may be added again', () => {
  // Each copy holds questions 2 and 3, and up to three copies may be added. In a copy they follow
  // the order of the records, not the order of `question_array`, which is why `filled` finds the
  // choice first.
  const records = [
    record(1, { allow_question_array: '1', add_limit: 3, question_array: '[3,2]' }),
    record(2, { question_type: 3, ...options(['Yes', 'No'], { 0: ['4'] }) }),
    record(3),
    record(4, { is_child: '1' }),
  ]

  const filled = () => {
    const asked = ask(records)
    for (const [position, name] of ['first', 'second', 'third'].entries()) {
      asked.addCopy()
      const [choice, words] = asked.copies[position]
      choice.choose(0)
      choice.children[0].write(`below ${name}`)
      words.write(name)
    }
    return asked
  }
  // Leaves out the first entry, which belongs to the repeated question itself, and keeps number
  // and answer of the rest.
  const numbers = (group: DynamicAnswerGroup | undefined) =>
    group!.answer.slice(1).map(({ index, answer }) => [index, answer])

  it('stops at its limit, and numbers the copies anew when one goes', () => {
    const asked = filled()
    expect(asked.takesCopy).toBe(false)
    const [, second] = asked.copies
    // A button pressed twice means one copy.
    for (let press = 0; press < 2; press++) asked.removeCopy(second)
    expect(asked.takesCopy).toBe(true)
    // The third copy moves from numbers 5 and 6 to 3 and 4. A question below another gets 10000
    // plus the number of its parent: "below third" hangs on entry 3 and becomes 10003.
    expect(numbers(groupsOf(asked)[0])).toEqual([
      [1, 'Yes'],
      [2, 'first'],
      [3, 'Yes'],
      [4, 'third'],
      [10001, 'below first'],
      [10003, 'below third'],
    ])
  })

  it('comes back from a stored report, which keeps the copies apart', () => {
    // Builds the stored form from what was sent: the first entry stays in `answer`, the others
    // move to `answer_array`, with their number as a string in `question_array_index`.
    const { answer, ...group } = groupsOf(filled())[0]
    const stored: DynamicAnswerGroup = {
      ...group,
      answer: answer.slice(0, 1),
      answer_array: answer.slice(1).map((entry) => ({ ...entry, question_array_index: String(entry.index) })),
    }
    const asked = restored(stored, readQuestions(records))!
    expect(asked.copies).toHaveLength(3)
    expect(numbers(groupsOf(asked)[0])).toEqual(numbers({ ...group, answer }))
  })
})

describe('answers of other kinds', () => {
  // Asks one mandatory question, shows it at a fixed moment, lets `answer` act on it, and returns
  // four things to compare: answer, `isOptionSelected`, `inputType` and the note that is wanted.
  // Where nothing is sent, the first three are undefined.
  const given = (type: number, answer: (asked: AskedQuestion) => void, more = {}) => {
    const asked = ask([record(1, { question_type: type, question_man: 1, ...more })])
    asked.show(new Date(2024, 2, 5, 14, 7))
    answer(asked)
    const [entry] = groupsOf(asked)[0]?.answer ?? []
    return [entry?.answer, entry?.isOptionSelected, entry?.inputType, problemOf(asked)?.note]
  }
  const cell = (value: string) => ({ template_column_option: 3, template_column_value: value })

  // `given` runs while the table is built, so an exception in it stops the whole file and not one
  // row. The hour row keeps the minutes 07 from `show`. `inputType` need not be the question's
  // type: 16 is sent as 3, and 5 as 4. A cleared drop-down still sends an entry, with an empty
  // answer.
  test.each<[what: string, result: unknown, expected: unknown[]]>([
    ['a time is answered with now', given(11, () => {}), ['05-03-2024 14:07', true, 11, undefined]],
    ['an hour', given(12, (asked) => asked.setDate({ hrSelect: '09' })), ['09:07', true, 12, undefined]],
    [
      'a colour wants a note',
      given(16, (asked) => asked.choose(1)),
      ['Amber', true, 3, 'Please Enter Note.'],
    ],
    ['a cleared drop-down', given(5, (asked) => asked.clear()), ['', false, 4, undefined]],
    ['no file', given(7, () => {}), [undefined, undefined, undefined, undefined]],
    ['a file', given(7, (asked) => (asked.files = [{ id: 8, title: 'a.jpg' }])), [[], true, 7, undefined]],
    ['an empty timetable', given(13, () => {}), [undefined, undefined, undefined, undefined]],
    [
      'an open grid',
      given(18, (asked) => asked.setGrid({ columns: [], questions: [cell('2'), cell('0')] })),
      [{ grid: { columns: [], questions: [cell('2'), cell('0')] } }, false, undefined, undefined],
    ],
  ])('%s', (_what, result, expected) => expect(result).toEqual(expected))

  // Days count from 0, so 1 is Tuesday. A single hour is enough to send all seven days, and what
  // nobody chose goes out as an empty string.
  it('fills a week of which one hour was chosen', () => {
    const [answer] = given(13, (asked) => asked.setDay(1, { startH: '09' }))
    expect(answer).toHaveLength(7)
    expect((answer as unknown[])[1]).toMatchObject({ day: 'Tuesday', startH: '09', endH: '' })
  })
})
