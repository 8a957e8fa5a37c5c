import { isWeakPin } from '../../src/shared/application/security/pinRule'
import { fits, fitsTyped, hashed } from '../passwords'
import { Refusal } from '../refusal'
import { open, type Asked, type Service } from '../server'
import { endOtherSessions, endSession, startSession } from '../sessions'
import type { Store } from '../store'
import { isLanguage } from './configuration/labels'

export interface UserRow {
  id: number
  org_id: number
  email: string
  password: string | null
  pin: string | null
  first_name: string
  last_name: string
  access_level: number
  level_name: string
  is_manage: number
  is_pin_allowed: number
  is_fingerprint_allowed: number
  display_security_question: number
  enabled_change_password: number
  question1: number | null
  question2: number | null
  answer1: string | null
  answer2: string | null
  bookmark: string
  user_config: string
  language: string
}

const REFUSED = 'Login Error : Invalid Credentials'

/** Answers to security questions are compared as people remember them: without case and outer blanks. */
export const plainAnswer = (text: unknown) =>
  String(text ?? '')
    .trim()
    .toLowerCase()

export default function routes(app: Service): void {
  const { store } = app

  app.post('/api/v1/login', open, async (request) => {
    const { email, password = '', pin, login_process_type: step } = request.input
    if (pin !== undefined) return withPin(store, request)

    if (step === '2' && !password) return { showpassword: 1 }
    const user = whoKnows(store, email, password)
    if (!user) throw new Refusal(401, REFUSED)
    if (JSON.parse(user.user_config).questions_at_sign_in && !answersFit(user, request.input)) {
      if (request.input.answer_1) throw new Refusal(403, 'Your answers do not match.')
      return { showsecurity_question: 1, q1: user.question1, q2: user.question2 }
    }
    // People get the language that they see on the sign-in page; otherwise there is no way back to the default one.
    const { name } = request.input.language_selected ?? {}
    if (isLanguage(name) && name !== user.language) {
      store.update('users', user.id, { language: name })
    }
    return signedIn(store, user, request)
  })

  app.post('/api/v1/updatepin', async (request) => {
    const pin = String(request.input.pin)
    if (!/^\d{6}$/.test(pin) || isWeakPin(pin)) throw new Refusal(422, 'Please provide a different PIN.')
    store.update('users', request.user.id, { pin: hashed(pin) })
    return { data: 'Your PIN has been saved.' }
  })

  app.post('/api/v1/logout', async ({ user, input, headers }) => {
    endSession(store, user.id, String(input.imei ?? ''), headers.authorization)
    return { data: true }
  })

  app.get('/api/v1/validateToken', async (request) => [{ user_id: request.user.id }])

  app.post('/api/v1/reRegisterGCM', async () => ({ data: true }))
}

/**
 * Who signs in with this address and password. A mailed password replaces the forgotten one only when somebody signs
 * in with it: whoever merely knows an address locks nobody out.
 */
export function whoKnows(store: Store, email: unknown, password: unknown): UserRow | undefined {
  const user = store.one<UserRow & { mailed: string | null }>(
    `SELECT users.*, mailed_passwords.password AS mailed FROM users LEFT JOIN mailed_passwords ON user_id = id
     WHERE email = ? AND active = 1`,
    [String(email ?? '').trim()],
  )
  if (!user || fitsTyped(password, user.password)) return user
  if (!user.mailed || !fitsTyped(password, user.mailed)) return undefined
  setPassword(store, user.id, user.mailed, true)
  endOtherSessions(store, user.id)
  return { ...user, enabled_change_password: 1 }
}

/** Gives somebody a password, by its hash. A mailed one that still waits for them no longer counts. */
export function setPassword(store: Store, id: number, password: string, mustBeChanged = false): void {
  store.update('users', id, { password, enabled_change_password: mustBeChanged })
  store.run('DELETE FROM mailed_passwords WHERE user_id = ?', [id])
}

/** A PIN is refused with 403, since 401 would end the session that it is about to renew. */
function withPin(store: Store, request: Asked) {
  const { uid: id, pin } = request.input
  const user = store.one<UserRow>('SELECT * FROM users WHERE id = ? AND active = 1', [Number(id) || 0])
  if (!user?.is_pin_allowed || !fits(pin, user.pin)) throw new Refusal(403, REFUSED)
  return signedIn(store, user, request)
}

/** Phones write ’ where desks have '. */
export function answerFits(text: unknown, hash: string | null): boolean {
  const answer = plainAnswer(text)
  return [answer, answer.replaceAll("'", '’'), answer.replaceAll('’', "'")].some((one) => fits(one, hash))
}

export function answersFit(user: UserRow, input: Record<string, unknown>): boolean {
  return answerFits(input.answer_1, user.answer1) && answerFits(input.answer_2, user.answer2)
}

function signedIn(store: Store, user: UserRow, request: Asked) {
  const organisation = store.one<{ incident_version: number }>('SELECT * FROM organisations WHERE id = ?', [
    user.org_id,
  ])
  return {
    token: startSession(store, user.id, String(request.input.imei ?? ''), request),
    user_id: user.id,
    SITE_ID: user.org_id,
    display_firstname: user.first_name,
    display_lastname: user.last_name,
    access_level: user.access_level,
    access_level_name: user.level_name,
    is_manage: user.is_manage,
    is_pin_allowed: user.is_pin_allowed,
    is_pin_available: user.pin ? 1 : 0,
    is_fingerprint_allowed: user.is_fingerprint_allowed,
    display_security_question: user.display_security_question,
    enabled_change_password: user.enabled_change_password,
    incident_version: organisation?.incident_version ?? 1,
    bookmark: user.bookmark,
  }
}
