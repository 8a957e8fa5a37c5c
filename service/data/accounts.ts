/*
 * Sets up the tables for staff, their sessions and mailed passwords, and fills in the people who
 * can sign in from the start. `people` is the one source: `accounts` passes on their addresses and
 * passwords as readable text, while `firstData` stores the secrets hashed. `person` turns a name,
 * a level and an organisation into the common columns of a row, to which `firstData` adds the
 * sign-in data and then whatever is special about the account.
 */
import { hashed } from '../passwords'
import type { Store } from '../store'
import { levels, NO_ACCESS, type Level } from './fixed/levels'
import { settings } from './fixed/settings'
import { changeOf, downloaded, PRESENT, PELLMOOR, TARNBROOK } from './organisation'

/**
 * Each user row refers to an organisation by its id.
 */
export const after = ['organisation']
export const always = true

/** Who somebody is and what they may do. */
const identity = ['first_name', 'last_name', 'active', 'access_level', 'level_name', 'permissions']
/** What else lists of staff tell. */
const described = [
  'email',
  'job',
  'category_id',
  'company_id',
  'region_id',
  'latitude',
  'longitude',
  'reference',
  'work_mobile',
  'personal_mobile',
  'home_number',
  'work_extension',
]

/** For triggers: something changed that only this person's devices keep. */
export const tellOnly = (user: string) => `UPDATE users SET own_changed = ${PRESENT} WHERE id = ${user};`

/**
 * IF NOT EXISTS leaves a table that is already there as it is, so a column that came later stands
 * here and in `added`, as `added_by`, `own_changed` and `used` do. Addresses that differ only in
 * capitals count as the same, and nobody has more than one mailed password at a time. The trigger
 * `own_settings` writes `own_changed` only when the settings really differ; as it leaves
 * `user_config` alone, it does not set itself off.
 */
export const schema = `
  -- All staff; whoever has no password yet gets one by mail.
  CREATE TABLE IF NOT EXISTS users (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    email TEXT NOT NULL UNIQUE COLLATE NOCASE,
    password TEXT,
    pin TEXT,
    is_pin_allowed INTEGER NOT NULL DEFAULT 0,
    is_fingerprint_allowed INTEGER NOT NULL DEFAULT 0,
    display_security_question INTEGER NOT NULL DEFAULT 0,
    enabled_change_password INTEGER NOT NULL DEFAULT 0,
    question1 INTEGER,
    question2 INTEGER,
    answer1 TEXT,
    answer2 TEXT,
    first_name TEXT NOT NULL,
    last_name TEXT NOT NULL,
    active INTEGER NOT NULL DEFAULT 1,
    access_level INTEGER NOT NULL,
    level_name TEXT NOT NULL,
    is_manage INTEGER NOT NULL DEFAULT 0,
    -- Codes by module, and by module and part where a part has its own, such as "213.3".
    permissions TEXT NOT NULL DEFAULT '{}',
    user_config TEXT NOT NULL DEFAULT '{}',
    language TEXT NOT NULL DEFAULT 'English',
    bookmark TEXT NOT NULL DEFAULT '0',
    job TEXT NOT NULL DEFAULT '',
    category_id INTEGER,
    company_id INTEGER REFERENCES companies (id),
    region_id INTEGER REFERENCES regions (id),
    -- The reference that the organisation files the person under.
    reference TEXT NOT NULL DEFAULT '',
    work_mobile TEXT NOT NULL DEFAULT '',
    personal_mobile TEXT NOT NULL DEFAULT '',
    home_number TEXT NOT NULL DEFAULT '',
    work_extension TEXT NOT NULL DEFAULT '',
    latitude REAL,
    longitude REAL,
    -- Everything else that only the person's own profile shows, by the names of its fields.
    profile TEXT NOT NULL DEFAULT '{}',
    -- Whoever entered them; nobody for those who were there from the start.
    added_by INTEGER,
    -- When their venues or settings changed last, in milliseconds: nobody else's device needs to hear of it.
    own_changed INTEGER NOT NULL DEFAULT 0
  );
  -- Searching while somebody types reads this index alone, not the wide rows behind it.
  CREATE INDEX IF NOT EXISTS users_by_words ON users (org_id, first_name, last_name, active);
  CREATE TABLE IF NOT EXISTS sessions (
    token TEXT PRIMARY KEY,
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    device TEXT NOT NULL,
    started INTEGER NOT NULL,
    -- When somebody asked for anything with it, to a few minutes.
    used INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS sessions_by_user ON sessions (user_id, device);
  -- Passwords for people who are new or forgot theirs; the first use of one makes it their own.
  CREATE TABLE IF NOT EXISTS mailed_passwords (
    user_id INTEGER PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
    password TEXT NOT NULL
  );
  ${downloaded('users', { columns: [...identity, ...described], matters: changeOf(...identity) })}
  CREATE TRIGGER IF NOT EXISTS own_settings AFTER UPDATE OF user_config ON users
  WHEN OLD.user_config IS NOT NEW.user_config BEGIN ${tellOnly('NEW.id')} END;
`

/**
 * Columns by table, each with its definition. The time is taken when this module loads and put in
 * as a plain number, so rows that get this default count as changed just then, whereas the schema
 * gives new rows 0.
 */
export const added = {
  users: {
    added_by: 'INTEGER',
    // Devices of those who were moved before have the wrong venues, and nobody knows any more who that was.
    own_changed: `INTEGER NOT NULL DEFAULT ${Date.now()}`,
  },
  sessions: { used: 'INTEGER NOT NULL DEFAULT 0' },
}

/** Somebody who can sign in from the start. */
interface Account {
  /**
   * Written into the row as it stands, so it must be unique among `people`.
   */
  id: number
  name: string
  level: Level
  /**
   * Readable here and in `accounts`; the table gets only the hash.
   */
  password: string
  purpose: string
  /**
   * PELLMOOR if left out.
   */
  organisation?: number
  pin?: string
  /**
   * Columns that replace the usual ones, by their names in the table. They are applied last and so
   * win even over the questions and answers that everybody gets.
   */
  others?: Record<string, unknown>
}

/**
 * Named once so that the PIN people are told is the one that is hashed.
 */
const PIN = '246810'
/**
 * In the order of `question1` and `question2`, and the same for every account.
 */
const answers = ['biscuit', 'poole']

/**
 * An account's `user_config` needs only what differs, since `userRecord` lays it over the
 * defaults: a period of 4 replaces the usual 6, and settings that are not named stay.
 */
const people: Account[] = [
  {
    id: 1,
    name: 'Dana Whitlow',
    level: levels.administrator,
    password: 'Harbour-Gate-1',
    purpose: 'full access',
  },
  { id: 2, name: 'Ravi Imlay', level: levels.manager, password: 'Station-Arcade-2', purpose: 'manager' },
  {
    id: 3,
    name: 'Lena Marsh',
    level: levels.auditor,
    password: 'Old-Mill-Outlet-3',
    purpose: 'may only read',
  },
  {
    id: 4,
    name: 'Tom Brandt',
    level: levels.guard,
    password: 'Quayside-Car-4',
    purpose: '"Add Only": reports incidents of one venue but sees none',
    others: { user_config: { restrict_accessto_venues: 1 } },
  },
  {
    id: 5,
    name: 'Sofia Quarrie',
    level: levels.officer,
    password: 'Northfield-5',
    purpose: 'must change the password',
    others: { enabled_change_password: 1 },
  },
  {
    id: 6,
    name: 'Mara Osei',
    level: levels.officer,
    password: 'Harbour-Gate-6',
    purpose: `has the PIN ${PIN}`,
    pin: PIN,
    others: {
      is_pin_allowed: 1,
      is_fingerprint_allowed: 1,
      user_config: { idle_time_out: 1, time_out: 1, idle_time_out_period: 4 },
    },
  },
  {
    id: 7,
    name: 'Joel Penhale',
    level: levels.controlRoom,
    password: 'Station-Arcade-7',
    purpose: 'must choose security questions',
    others: { display_security_question: 1, question1: null, question2: null },
  },
  {
    id: 8,
    name: 'Owen Tarrant',
    level: levels.officer,
    password: 'Tramyard-8',
    purpose: `answers two questions to sign in: ${answers.join(', ')}`,
    others: { user_config: { questions_at_sign_in: 1 } },
  },
  {
    id: 9,
    name: 'Elin Varga',
    level: levels.administrator,
    password: 'Fellfoot-9',
    purpose: 'second organisation with other settings',
    organisation: TARNBROOK,
  },
]

/**
 * Every run of characters other than a-z, digits and "_" becomes one dot, so "Jo St. Clair" gives
 * "jo.st.clair". Accented letters fall under this too: "Zoë Hall" becomes "zo.hall". Names that
 * end up alike collide, because the table wants each address once.
 */
export const addressOf = (name: string) => `${name.toLowerCase().replace(/\W+/g, '.')}@example.org`

/** The people who can sign in, as they are told at the start. */
export const accounts = people.map(({ name, password, purpose }) => ({
  email: addressOf(name),
  password,
  purpose,
}))

/** What a member of staff needs at least. Nobody has rights to modules that the organisation lacks. */
export function person(name: string, level: Level, org_id: number) {
  const { id, name: level_name, job, category } = level
  // The first word is the first name and the rest the last name: "Jo St. Clair" gives "Jo" and
  // "St. Clair". A single word leaves the last name empty but not null, as the column demands.
  const [first_name, ...others] = name.split(' ')
  // A copy, because everybody of a level shares the level's object. Writing to it directly would
  // take the modules one organisation lacks away from the others as well.
  const permissions = { ...level.permissions }
  // Runs after the copy, so that it overrides what the level grants. The organisation needs an
  // entry in `settings`, or this throws.
  for (const module of settings[org_id].missing) permissions[module] = NO_ACCESS
  // Levels are compared by number: the manager's id and those below it count as managing. The id
  // given to a new level therefore decides `is_manage`, by which `bookmarks.ts` picks its people.
  return {
    org_id,
    email: addressOf(name),
    first_name,
    last_name: others.join(' '),
    access_level: id,
    level_name,
    is_manage: id <= levels.manager.id,
    permissions,
    job,
    category_id: category,
  }
}

export function firstData(store: Store): void {
  // Hashed once, ahead of the loop, as all rows share the answers.
  const [answer1, answer2] = answers.map(hashed)
  for (const { id, name, level, password, organisation = PELLMOOR, pin, others } of people) {
    // The order of the spreads matters: the common columns come first, then the sign-in data, then
    // `others`. That is how the account that has to choose its questions gets null for both, in
    // place of 1 and 11.
    store.insert('users', {
      ...person(name, level, organisation),
      id,
      password: hashed(password),
      pin: pin && hashed(pin),
      question1: 1,
      answer1,
      question2: 11,
      answer2,
      ...others,
    })
  }
}
