import { changedFields } from '../../changes'
import { modules } from '../../../src/core/modules'
import { levels } from '../../data/fixed/levels'
import { person } from '../../data/accounts'
import { madeByForm, receiveForm } from '../../receivedForms'
import { Refusal } from '../../refusal'
import { idsOf } from '../../registers'
import type { Asked, Service } from '../../server'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { enteredIn, textOf } from '../../texts'
import { mailPassword } from '../account'
import type { UserRow } from '../signIn'
import { staffOf } from './detail'
import { assignOnly, venuesOf } from './venues'

type Sent = Record<string, unknown>

/** The columns that the form fills, by the names of its fields. No other field of a record changes anything. */
const columns = {
  firstname_usr: 'first_name',
  lastname_usr: 'last_name',
  job_usr: 'job',
  mobile_usr: 'work_mobile',
  p_mob_usr: 'personal_mobile',
  telephone_usr: 'home_number',
  work_ext_usr: 'work_extension',
}
const identity = { niss_usr: 'reference', email_usr: 'email' }
const address = ['address_usr', 'address_2_usr', 'address_3_usr', 'town_usr', 'postcode_usr']

const filled = (sent: Sent, names: Record<string, string>) =>
  Object.fromEntries(
    Object.entries(names)
      .filter(([name]) => sent[name] !== undefined)
      .map(([name, column]) => [column, enteredIn(name, sent[name])]),
  )

const addressIn = (sent: Sent) => filled(sent, Object.fromEntries(address.map((name) => [name, name])))

function mustBeNamed({ first_name = 'known', last_name = 'known' }: Record<string, string>): void {
  if (!first_name || !last_name) throw new Refusal(422, 'Please enter a first and a last name.')
}

/** Somebody who has a reference or an e-mail address already, other than whom the form itself added. */
export function lookUp(store: Store, user: SignedIn, input: Sent): { id_usr: number } {
  user.must(modules.staff, 'add')
  const column = input.type === 'email' ? 'email' : 'reference'
  const known = store.one<{ id: number; name: string; active: number }>(
    `SELECT id, first_name || ' ' || last_name AS name, active FROM users
     WHERE org_id = ? AND ${column} = ? AND ${column} <> '' AND id <> ? ORDER BY active DESC LIMIT 1`,
    [user.organisation, textOf(input.value), madeByForm(store, user, 'users', input) ?? 0],
  )
  if (!known) throw new Refusal(404, 'Nobody has this yet.')
  const { id, name, active } = known
  if (!active) throw new Refusal(404, `${name} was here with this, and has left.`, undefined, { has_left: 1 })
  return { id_usr: id }
}

/**
 * Refuses an address that somebody else has, and another one for whoever has signed in or was there before: passwords are
 * mailed there. What was mailed to an earlier one signs nobody in any more.
 */
function checkAddress(store: Store, user: SignedIn, email = '', id = 0): void {
  if (!email) throw new Refusal(422, { email_usr: 'Please enter an e-mail address.' })
  const isFixed = '(password IS NOT NULL OR added_by IS NOT ?)'
  if (store.count(`users WHERE id = ? AND email <> ? AND ${isFixed}`, [id, email, user.id])) {
    throw new Refusal(409, { email_usr: 'Their address can’t be changed any more.' })
  }
  const isTaken = store.count('users WHERE email = ? AND id <> ?', [email, id])
  if (isTaken) throw new Refusal(409, { email_usr: 'Somebody has this e-mail address already.' })
  const isOther = 'SELECT id FROM users WHERE id = ? AND email <> ?'
  store.run(`DELETE FROM mailed_passwords WHERE user_id IN (${isOther})`, [id, email])
}

/** Mails somebody their first password, once to each address. */
function welcome(app: Service, id: number): void {
  const waiting = app.store.one<UserRow>(
    'SELECT * FROM users WHERE id = ? AND password IS NULL AND id NOT IN (SELECT user_id FROM mailed_passwords)',
    [id],
  )
  if (waiting) mailPassword(app, waiting)
}

export function addStaff(app: Service, request: Asked) {
  const { store } = app
  const answer = receiveForm(store, request, 'users', (making) => {
    const { user, input } = request
    user.must(modules.staff, 'add')
    const entered = { ...filled(input, columns), ...filled(input, identity) }
    mustBeNamed({ first_name: '', last_name: '', ...entered })
    checkAddress(store, user, entered.email, making.known)
    const venues = idsOf(input.venues_usr)
    const id = making.put(
      { ...entered, profile: addressIn(input) },
      // They begin with few rights, until somebody gives them more.
      { ...person('', levels.guard, user.organisation), job: '', added_by: user.id },
    )
    assignOnly(store, user, id, making.linked('venues', venues, venuesOf(store, user, id)))
    return {
      msg: `${entered.first_name} ${entered.last_name} has been added and gets a password by e-mail.`,
      data: id,
    }
  })
  welcome(app, answer.data)
  return answer
}

export function changeStaff(app: Service, request: Asked, id: unknown) {
  const { store } = app
  let isCorrected = false
  const answer = receiveForm(store, request, 'users', (making) => {
    const { user, input } = request
    const staff = staffOf(store, user, id)
    const isOwn = staff.id === user.id && user.may(modules.profile, 'edit')
    if (!isOwn) making.mustChange(user, modules.staff, staff.id)
    const changed = changedFields(input, { venues_usr: venuesOf(store, user, staff.id) })
    const entered = filled(changed, columns)
    mustBeNamed(entered)
    making.record = staff.id
    // Whoever added somebody may still correct the address: the pictures go out after that.
    const { email = staff.email } = filled(changed, { email_usr: 'email' })
    isCorrected = staff.added_by === user.id && email !== staff.email
    if (isCorrected) checkAddress(store, user, email, staff.id)
    store.update('users', staff.id, {
      ...entered,
      ...(isCorrected && { email }),
      profile: { ...JSON.parse(staff.profile), ...addressIn(changed) },
    })
    // Where people work is decided by those who manage staff. An empty list of a form arrives as nothing at all.
    if (changed.venues_usr !== undefined && (!isOwn || user.may(modules.staff, 'edit'))) {
      assignOnly(store, user, staff.id, idsOf(changed.venues_usr))
    }
    return { msg: 'The profile has been saved.', data: staff.id }
  })
  if (isCorrected) welcome(app, answer.data)
  return answer
}
