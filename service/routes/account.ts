/*
 * Lets people reset a forgotten password, change a known one, choose security questions and set
 * their language. The routes marked open find the account by its e-mail address; the others work
 * on the user of the session. Someone who forgot their password either answers both questions or,
 * having none, is mailed a password. Replacing existing questions takes two calls: the first
 * proves the current answers and notes the session in memory, the second uses up that note.
 * Several routes recognise a request sent again after it succeeded and answer it as they did
 * before.
 */
import { randomBytes } from 'node:crypto'
import { isAcceptable } from '../../src/shared/application/security/passwordRules'
import type { QuestionPair } from '../../src/shared/application/security/questions'
import { securityQuestions } from '../data/fixed/securityQuestions'
import { fits, fitsTyped, hashed } from '../passwords'
import { Refusal } from '../refusal'
import { open, type Service } from '../server'
import { endOtherSessions } from '../sessions'
import type { Store } from '../store'
import { isLanguage } from './configuration/labels'
import { answerFits, answersFit, plainAnswer, setPassword, type UserRow } from './signIn'

/**
 * Sent wherever isAcceptable turns a password down, so its wording has to follow that rule.
 */
const WEAK =
  'Your new password needs 10 to 128 characters, none of them three times in a row, and three of these: a capital letter, a small one, a digit and a special character.'
const CHANGED = 'Your password has been changed.'
const SAME = 'Please choose a password other than your current one.'
const EMPTY = 'Please answer the question.'
const SAVED = 'Your security questions have been saved.'
const UPDATED = 'Your security questions have been updated.'
const WRONG = 'This is not the answer that we know.'

/** For how many milliseconds an answer to the current questions lets somebody choose others. */
const VERIFIED = 10 * 60_000

/**
 * The two lists stay apart, one for each question. Object keys are text, so the ids are turned
 * into numbers for comparing.
 */
const [first, second] = securityQuestions.map((texts) =>
  Object.entries(texts).map(([id, question_title]) => ({ id_question: Number(id), question_title })),
)
const questionLists = {
  security_questions_1: first,
  security_questions_2: second,
  security_questions_title: {
    title_question_1: 'Choose your first question',
    title_question_2: 'Choose your second question',
  },
  security_questions_error_messages: {
    answer1: 'Please answer the first question.',
    answer2: 'Please answer the second question.',
    password: 'Please enter a new password.',
    repeatPassword: 'Please repeat the new password.',
    confirmPassword: 'The two passwords do not match.',
  },
}

/** What people do about their own account: passwords, security questions and language. */
export default function routes(app: Service): void {
  // The notes below live in memory: after a restart people have to answer their current questions
  // again.
  const { store } = app
  /** In which sessions somebody has just proved to know the current answers, and may replace them; with the time. */
  const verified = new Map<string | undefined, number>()
  // Takes for granted that the row exists, as the id comes from a session.
  const person = (id: number) => store.one<UserRow>('SELECT * FROM users WHERE id = ?', [id])!

  app.get('/api/v1/getsecretQuestions', open, async () => ({ data: questionLists }))

  app.post('/api/v1/forgotPassword', open, async ({ input }) => {
    const user = byAddress(store, input.email)
    if (!user) throw new Refusal(404, 'There is no account with this e-mail address.')
    const { question1, question2 } = user
    // The questions are asked only if both are set; with one missing, a password is mailed
    // instead.
    if (question1 && question2) return { data: { question1, question2 } }
    mailPassword(app, user)
    return { email_sent: true }
  })

  app.post('/api/v1/forgotPasswordWithSecurity', open, async ({ input }) => {
    const user = byAddress(store, input.value)
    // An unknown address and wrong answers get the same refusal.
    if (!user || !answersFit(user, input)) throw new Refusal(403, { Question: 'Your answers do not match.' })
    const password = newPassword(input.password)
    if (!isAcceptable(password)) throw new Refusal(422, { Question: WEAK })
    setPassword(store, user.id, hashed(password))
    // Nobody is signed in here, so no session is named that should stay.
    endOtherSessions(store, user.id)
    return { data: 'Your new password is set. Please sign in with it.' }
  })

  app.post('/api/v1/updatepassword', async ({ input, user, headers }) => {
    const { password, enabled_change_password: mustChange } = person(user.id)
    const wanted = newPassword(input.new_password)
    // Whoever is made to change their password can't meet that by choosing the same one again.
    if (mustChange && fits(wanted, password)) throw new Refusal(422, SAME)
    // Say a first request changed A to B and its answer was lost. Sent again, the old password A
    // no longer fits but the wanted B does, so it is told of success and nothing is written.
    if (!fitsTyped(input.old_password, password)) {
      // The answer to the first time was lost.
      if (fits(wanted, password)) return { data: CHANGED }
      throw new Refusal(403, 'Your current password is not right.')
    }
    if (!isAcceptable(wanted)) throw new Refusal(422, WEAK)
    setPassword(store, user.id, hashed(wanted))
    // The session that asked is named, so that the person stays signed in where they made the
    // change.
    endOtherSessions(store, user.id, headers.authorization)
    return { data: CHANGED }
  })

  app.get('/api/v1/getSecurityQuestionId', async ({ user }) => {
    const { question1, question2 } = person(user.id)
    return { data: { question1, question2 }, showsecurity_question: question1 ? 1 : 0 }
  })

  app.post('/api/v1/saveSecurityQuestion', async ({ input, user }) => {
    const known = person(user.id)
    // The mark is 1 while questions are still to be chosen, and saving sets it to 0. This route
    // therefore saves once; later the same pair is confirmed and a different one refused.
    if (known.display_security_question !== 1) {
      if (isStored(known, input as QuestionPair)) return { data: SAVED }
      throw new Refusal(403, 'Your security questions are chosen already.')
    }
    // This form takes a single text, so the first mistake is told, in the order of the fields. The
    // route for updates sends them all by field.
    const wrong = Object.values(mistakes(input as QuestionPair))
    if (wrong.length) throw new Refusal(422, wrong[0])
    saveQuestions(store, user.id, input as QuestionPair)
    return { data: SAVED }
  })

  app.post('/api/v1/verifySecurityQuestion', async ({ input, user, headers }) => {
    const known = person(user.id)
    // Spreading false adds nothing, so the object holds just the answers that don't fit. An empty
    // one is asked for rather than called wrong.
    const wrong = {
      ...(!answerFits(input.answer_1, known.answer1) && { answer1: input.answer_1 ? WRONG : EMPTY }),
      ...(!answerFits(input.answer_2, known.answer2) && { answer2: input.answer_2 ? WRONG : EMPTY }),
    }
    if (Object.keys(wrong).length) throw new Refusal(403, wrong)
    // Noted for this session, not for the person: proof given on one device doesn't count on
    // another.
    verified.set(headers.authorization, Date.now())
    return { data: true }
  })

  app.post('/api/v1/updateSecurityQuestion', async ({ input, user, headers }) => {
    // Has to come before the test below, which asks whether there is a note but not how old it is.
    // A note of 12:00:00 still holds at 12:10:00 sharp and is dropped a millisecond later. A Map
    // allows deleting while it is walked through.
    for (const [session, time] of verified) if (Date.now() - time > VERIFIED) verified.delete(session)
    const known = person(user.id)
    // Somebody without a first question has nothing to prove and may choose at once.
    if (known.question1 && !verified.has(headers.authorization)) {
      if (isStored(known, input as QuestionPair)) return { data: UPDATED }
      throw new Refusal(403, { Question: 'Please answer your current questions again.' })
    }
    const wrong = mistakes(input as QuestionPair)
    // The proof outlives a mistaken choice, so people can correct it without answering again.
    if (Object.keys(wrong).length) throw new Refusal(422, wrong)
    saveQuestions(store, user.id, input as QuestionPair)
    // One proof serves for one change. The same pair sent again then passes as already stored.
    verified.delete(headers.authorization)
    return { data: UPDATED }
  })

  app.post('/api/v1/updateLanguage', async ({ input, user }) => {
    // A missing choice leaves the name undefined for the test below instead of failing here.
    const { name } = input.language_selected ?? {}
    if (!isLanguage(name)) throw new Refusal(422, 'Please choose a language.')
    store.update('users', user.id, { language: name })
    return { data: true }
  })
}

/**
 * Blanks around the address are dropped, a missing one is looked up as empty text, and accounts
 * that are not active count as unknown.
 */
const byAddress = (store: Store, email: unknown) =>
  store.one<UserRow>('SELECT * FROM users WHERE email = ? AND active = 1', [String(email ?? '').trim()])

/** Nobody means the blanks at its ends. */
const newPassword = (text: unknown) => String(text ?? '').trim()

export function mailPassword({ store, mail }: Service, { id, email, password: old }: UserRow): void {
  // Nine random bytes make 12 characters of base64url, with no padding.
  const password = randomBytes(9).toString('base64url')
  // Kept as a hash beside the account, whose own password stays as it is. Otherwise anybody who
  // types an address could lock its owner out.
  store.run('REPLACE INTO mailed_passwords (user_id, password) VALUES (?, ?)', [id, hashed(password)])
  const until = old ? ' Until then your old one still works.' : ''
  mail(email, `sign in with the password ${password} and choose your own.${until}`)
}

/** What is wrong with a choice of questions, by field. */
function mistakes({ question_1, answer_1, question_2, answer_2 }: QuestionPair): Record<string, string> {
  // Each question is sought in the list of its own place, so one from the second list is not
  // accepted as the first. Ids may come as text.
  const known = (list: typeof first, id: unknown) =>
    list.some((question) => question.id_question === Number(id))
  return {
    ...(!known(first, question_1) && { question1: 'Please choose a question.' }),
    ...(!plainAnswer(answer_1) && { answer1: EMPTY }),
    ...(!known(second, question_2) && { question2: 'Please choose a question.' }),
    ...(!plainAnswer(answer_2) && { answer2: EMPTY }),
  }
}

/** Whether somebody sends again what was saved already, as after a lost answer. */
const isStored = (known: UserRow, pair: QuestionPair) =>
  known.question1 === Number(pair.question_1) &&
  known.question2 === Number(pair.question_2) &&
  answersFit(known, { ...pair })

/**
 * Answers are brought into their plain form before hashing, the same form in which mistakes()
 * tests them for being empty. Callers check the pair first, as nothing is checked here.
 */
function saveQuestions(store: Store, id: number, pair: QuestionPair): void {
  store.update('users', id, {
    question1: Number(pair.question_1),
    answer1: hashed(plainAnswer(pair.answer_1)),
    question2: Number(pair.question_2),
    answer2: hashed(plainAnswer(pair.answer_2)),
    display_security_question: 0,
  })
}
