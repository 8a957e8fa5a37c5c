/*
 * Runs the injury questionnaire through whole rounds of opening, answering, saving and opening
 * again, mostly by way of a test service that can be told to refuse a request. What was saved is
 * checked through a newly opened form or a fresh read, so the names sent and the names stored have
 * to agree. Tests work on different pairs of person and incident, which keeps their records apart.
 * The last test goes through the report that opens the questionnaire.
 */
import { beforeEach, expect, test } from 'vitest'
import { Sent } from '@/shared/forms/entries/entry'
import { service, signIn } from '../../../../tests/support/service'
import { answersFrom, NO, UNSURE, YES } from './answers'
import { InjuryQuestionnaire } from './questionnaire'
import { ReportInjuries } from './reported'
import { injuryService } from './requests'

beforeEach(() => signIn())

const TYPE = { injury: 201, patrol: 403 }

/**
 * Waits for `stored`, because until it has loaded the form holds only blank answers.
 */
async function open(person: number, incident: number, options = {}) {
  const form = new InjuryQuestionnaire({ person, incident }, options)
  await form.stored.refresh()
  return form
}
const question = (form: InjuryQuestionnaire, name: string) => form.questions.find((one) => one.name === name)!

async function save(form: InjuryQuestionnaire) {
  // Page 0 is the body and the five questions are pages 1 to 5, so page 5 is the last one, the
  // only place where `next` sends instead of turning the page.
  form.page = form.questions.length
  return form.next()
}

test('what was answered comes back, each in its own place, after a save that failed first', async () => {
  const form = await open(-1, 1_800_000_000_001)
  form.region = 2
  form.answerRegion(YES)
  Object.assign(form.answers.regions[2], { places: [7, 3], description: 'Left arm' })
  // A slip takes nothing away.
  for (const hurt of [NO, YES]) form.answerRegion(hurt)
  form.region = 4
  form.answerRegion(YES)
  form.answers.regions[4].description = 'Body'
  form.region = 1
  form.answers.regions[1].description = 'Head'
  // The head is the one region whose description survives a no; for the others `answerRegion`
  // empties it.
  form.answerRegion(NO)
  form.answer(question(form, 'first_aid_val'), YES)
  form.answers.whoadministered = 'Dana'
  // The no empties the texts and puts them aside, and the yes after it brings 'Dana' back.
  for (const answer of [NO, YES]) form.answer(question(form, 'first_aid_val'), answer)
  form.answer(question(form, 'eyeinjury_val'), YES)
  form.answers.eyelost = YES
  // Loss of sight is asked only after yes: each no clears it, and the yes between them restores
  // what was put aside.
  const sights = [NO, YES, NO].map((answer) => {
    form.answer(question(form, 'eyeinjury_val'), answer)
    return form.answers.eyelost
  })
  expect(sights).toEqual([undefined, YES, undefined])
  form.answer(question(form, 'lossconsciousness'), UNSURE)
  form.answers.hospital_name = 'St Mary'
  // A no empties the texts of its question, so the hospital typed just before is stored as ''.
  form.answer(question(form, 'taken_f_scene'), NO)

  service.refuseNext('addinjury', 503)
  expect(await save(form)).toBe(false)
  expect([form.refusal, form.answers.whoadministered]).toEqual([expect.stringMatching(/./), 'Dana'])
  // The page is still the last one, so the first call sends again; the second finds the form busy
  // and gives false without sending.
  const [first, second] = await Promise.all([form.next(), form.next()])
  expect([first, second, form.begun]).toEqual([true, false, false])

  const { answers } = await open(-1, 1_800_000_000_001)
  expect(answers).toMatchObject({
    first_aid_val: YES,
    whoadministered: 'Dana',
    lossconsciousness: UNSURE,
    taken_f_scene: NO,
    hospital_name: '',
  })
  expect(answers.regions).toMatchObject({
    1: { hurt: NO, description: 'Head' },
    2: { hurt: YES, places: [7, 3], description: 'Left arm' },
    4: { hurt: YES, places: [], description: 'Body' },
  })
  expect((await open(-2, 1_800_000_000_001)).answers.first_aid_val).toBeUndefined()
  await signIn('lena.marsh@example.org')
  expect((await open(-1, 1_800_000_000_001)).answers.first_aid_val).toBeUndefined()
})

test('what two people tell of the same injuries at the same time is all kept', async () => {
  const subject = [-3, 1_800_000_000_001] as const
  // Both forms open before either saves, so the second still has first aid blank when it sends.
  // Its save must leave alone what it didn't change.
  const [one, other] = [await open(...subject), await open(...subject)]
  one.answer(question(one, 'first_aid_val'), YES)
  one.answers.whoadministered = 'Dana'
  await save(one)
  other.region = 2
  other.answerRegion(YES)
  await save(other)
  const { answers } = await open(...subject)
  expect(answers).toMatchObject({
    first_aid_val: YES,
    whoadministered: 'Dana',
    regions: { 2: { hurt: YES } },
  })
})

test('what nobody answered is no answer until somebody gives one, also with builds until 2.0', async () => {
  const subject = [-4, 1_800_000_000_001] as const
  const first = await open(...subject)
  first.answer(question(first, 'eyeinjury_val'), NO)
  await save(first)
  const [person, incident] = subject
  const stored = () => injuryService.stored({ person, incident })
  // The numbers alone can't tell a no from silence: all three are 0, though only the eyes were
  // answered. The record's `unanswered` makes the difference.
  expect(await stored()).toMatchObject({ first_aid: 0, eye_injury: 0, option_2: 0 })
  const second = await open(...subject)
  const { answers } = second
  expect([answers.first_aid_val, answers.eyeinjury_val, answers.regions[2].hurt]).toEqual([
    undefined,
    NO,
    undefined,
  ])
  second.answer(question(second, 'first_aid_val'), NO)
  await save(second)
  expect((await open(...subject)).answers.first_aid_val).toBe(NO)

  // It sends everything, and what its writer left alone.
  const sent = { rrqresuscitation: 0, option2: 0, unchanged: 'option2' }
  // Both values are 0, but only `option2` is named in `unchanged`, so it stays unanswered while
  // resuscitation now counts as a no.
  await injuryService.save({ person, incident }, false, sent, Sent.once())
  const { unanswered } = (await stored())!
  expect(unanswered).toContain('option_2')
  expect(unanswered).not.toContain('require_resec')
})

test('what is stored is told as it is, and where nobody answered there is no answer', () => {
  const stored = { loss_cons: null, scene_taken: '2', eye_injury: 0, eye_injury_los: 1, first_aid: '1' }
  const answers = answersFrom({ ...stored, option_3: 1, options_3: ['2', 'x', 5], details_1: 'A bump' })
  expect(answers).toMatchObject({ taken_f_scene: UNSURE, eyeinjury_val: NO, first_aid_val: YES })
  // Sight was stored as 1, yet it is dropped because the eye injury itself is a no.
  expect([answers.lossconsciousness, answers.eyelost]).toEqual([undefined, undefined])
  // Places may come as text: '2' becomes 2, and 'x' is left out because it is no number.
  expect(answers.regions[3]).toMatchObject({ hurt: YES, places: [2, 5] })
  expect(answers.regions[1]).toMatchObject({ hurt: NO, description: 'A bump' })
})

test('not knowing about consciousness leaves an answer about the eyes alone', async () => {
  const form = await open(0, 1_800_000_000_002)
  form.answer(question(form, 'lossconsciousness'), UNSURE)
  // Being unsure fills in loss of sight only where it has no answer yet, so the yes given below
  // survives the second round.
  expect(form.answers.eyelost).toBe(UNSURE)
  form.answers.eyelost = YES
  form.answer(question(form, 'lossconsciousness'), UNSURE)
  expect(form.answers.eyelost).toBe(YES)
})

test('a report asks who was hurt where its type wants it, and opens what was begun as it was', async () => {
  const report = { incidentId: -1, incidentTempId: 1_800_000_000_003, editing: false, outcomeID: 1 }
  const injuries = new ReportInjuries({ ...report, typeId: TYPE.patrol })
  await injuries.enter()
  expect(injuries.apply).toBe(false)

  const written = { ...report, typeId: TYPE.injury }
  const hurt = new ReportInjuries(written)
  await hurt.enter()
  // `enter` writes the server's reply into the report itself, so a second object over the same
  // report knows it without asking.
  expect([hurt.apply, new ReportInjuries(written).apply]).toEqual([true, true])
  const person = { id_usr: 0, is_injury: undefined }
  hurt.answer(person, YES)
  // Answering yes opens the questionnaire but doesn't load it, so the test does that before it
  // types.
  await hurt.questionnaire!.stored.refresh()
  hurt.questionnaire!.answers.hospital_name = 'St Mary'
  hurt.questionnaire!.close()
  hurt.open(person)
  await hurt.questionnaire!.show()
  expect([person.is_injury, hurt.questionnaire!.answers.hospital_name]).toEqual([YES, 'St Mary'])
  // Somebody else gets a new questionnaire, which is blank even before it loads.
  hurt.open({ id_usr: -1 })
  expect(hurt.questionnaire!.answers.hospital_name).toBe('')
})
