import type { Store } from '../store'
import { levels } from './levels'
import { downloaded, PELLMOOR, TARNBROOK } from './organisation'

export const after = ['places']
export const always = true

export const schema = `
  -- How incidents are classified: a category offers outcomes, an outcome types. The record has what devices read.
  ${['categories', 'outcomes', 'types']
    .map(
      (table) => `
  CREATE TABLE IF NOT EXISTS ${table} (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    name TEXT NOT NULL,
    record TEXT NOT NULL
  );
  ${downloaded(table)}`,
    )
    .join('')}
`

/** Ids of the categories of incidents, to be used by whoever makes incidents or questions. */
export const categoryIds = { security: 1, safety: 2, parking: 3, checks: 4, estate: 9 } as const

export const outcomeIds = {
  goodsRecovered: 11,
  goodsNotRecovered: 12,
  askedToLeave: 13,
  policeInformed: 14,
  cardKept: 15,
  firstAid: 21,
  hospital: 22,
  madeSafe: 23,
  falseAlarm: 24,
  clamped: 31,
  movedOn: 32,
  returned: 33,
  completed: 41,
  dealtWith: 91,
} as const

export const typeIds = {
  theft: 101,
  fraud: 102,
  antiSocialBehaviour: 103,
  criminalDamage: 104,
  suspiciousItem: 105,
  injury: 201,
  slipOrFall: 202,
  fireAlarm: 203,
  spillage: 204,
  vehicle: 301,
  lostProperty: 302,
  openingCheck: 401,
  fireDoorCheck: 402,
  patrol: 403,
  disturbance: 901,
} as const

type Outcome = keyof typeof outcomeIds
type Type = keyof typeof typeIds

const outcomes: Record<Outcome, [name: string, description: string, types: Type[]]> = {
  goodsRecovered: ['Goods recovered', 'All or some of the goods are back.', ['theft', 'fraud']],
  goodsNotRecovered: ['Goods not recovered', 'The goods are gone.', ['theft', 'fraud']],
  askedToLeave: ['Asked to leave', 'They went when spoken to.', ['antiSocialBehaviour', 'theft']],
  policeInformed: [
    'Police informed',
    'The police were called or told afterwards.',
    ['theft', 'fraud', 'antiSocialBehaviour', 'criminalDamage', 'suspiciousItem', 'vehicle'],
  ],
  cardKept: ['Card kept', 'A payment card was kept for its bank.', ['fraud']],
  firstAid: ['First aid given', 'Somebody of ours gave first aid.', ['injury', 'slipOrFall']],
  hospital: ['Taken to hospital', 'An ambulance or somebody else took them.', ['injury', 'slipOrFall']],
  madeSafe: ['Made safe', 'The place is safe again.', ['spillage', 'slipOrFall', 'fireAlarm']],
  falseAlarm: ['False alarm', 'There was no danger.', ['fireAlarm']],
  clamped: ['Clamped', 'The vehicle may not leave.', ['vehicle']],
  movedOn: ['Moved on', 'The driver moved the vehicle.', ['vehicle']],
  returned: ['Returned', 'The owner has it back.', ['lostProperty']],
  completed: ['Completed', '', ['openingCheck', 'fireDoorCheck', 'patrol']],
  dealtWith: ['Dealt with', '', ['disturbance']],
}

const types: Record<Type, [name: string, description: string, restrictions?: Record<string, unknown>]> = {
  theft: ['Theft', 'Something was taken, or somebody tried to.'],
  fraud: ['Fraud', 'Payment, refund or identity was false.'],
  antiSocialBehaviour: ['Anti-social behaviour', 'Shouting, threats, begging, drinking.'],
  criminalDamage: ['Criminal damage', 'Something was broken or painted on purpose.'],
  suspiciousItem: [
    'Suspicious item',
    'Only for people who were trained for it.',
    { assigned_levels_check: 1, assigned_levels: trained() },
  ],
  injury: ['Injury', 'Somebody was hurt.'],
  slipOrFall: ['Slip or fall', 'Somebody fell, hurt or not.'],
  fireAlarm: ['Fire alarm', 'An alarm went off.'],
  spillage: ['Spillage', 'Something on the floor that people could slip on.'],
  vehicle: ['Vehicle', 'A vehicle stands or drives where it must not.'],
  lostProperty: ['Lost property', 'Something was found or is missing.'],
  openingCheck: ['Opening check', 'The round before the doors open.'],
  fireDoorCheck: ['Fire door check', 'One door at a time.'],
  patrol: [
    'Patrol',
    'Your way is recorded while you write.',
    { user_location_tracking: [outcomeIds.completed] },
  ],
  disturbance: ['Disturbance', 'Noise, quarrels and everything else.'],
}

function trained(): string[] {
  return [levels.administrator, levels.manager, levels.controlRoom].map(({ id }) => String(id))
}

/** The places that a report of the category may name; 1 offers them. */
const everywhere = {
  add_new_location: 1,
  add_new_point_of_interest: 1,
  unknown_location: 1,
  my_store: 1,
  locate_me_automatically: 1,
  let_me_choose: 1,
  swas_area: 1,
  multi_location: 1,
}
const ownVenue = { ...everywhere, add_new_location: 0, unknown_location: 0, multi_location: 0 }

interface Category {
  organisation: number
  name: string
  outcomes: Outcome[]
  /** Name of its symbol. */
  icon: string
  priority: 0 | 1
  severity: 0 | 1
  [setting: string]: unknown
}

const categories: Record<keyof typeof categoryIds, Category> = {
  security: {
    organisation: PELLMOOR,
    name: 'Security',
    outcomes: ['goodsRecovered', 'goodsNotRecovered', 'askedToLeave', 'policeInformed', 'cardKept'],
    icon: 'shield',
    priority: 1,
    severity: 1,
    draft_option: 1,
    ...everywhere,
  },
  safety: {
    organisation: PELLMOOR,
    name: 'Health and safety',
    outcomes: ['firstAid', 'hospital', 'madeSafe', 'falseAlarm'],
    icon: 'health_and_safety',
    priority: 1,
    severity: 0,
    draft_option: 1,
    ...everywhere,
  },
  parking: {
    organisation: PELLMOOR,
    name: 'Parking and property',
    outcomes: ['clamped', 'movedOn', 'returned', 'policeInformed'],
    icon: 'local_parking',
    priority: 0,
    severity: 1,
    draft_option: 1,
    ...ownVenue,
    read_only: 1,
    read_only_access_level: [levels.officer.id],
  },
  checks: {
    organisation: PELLMOOR,
    name: 'Checks and patrols',
    outcomes: ['completed'],
    icon: 'checklist',
    priority: 0,
    severity: 0,
    draft_option: 0,
    ...ownVenue,
  },
  estate: {
    organisation: TARNBROOK,
    name: 'Estate log',
    outcomes: ['dealtWith'],
    icon: 'forest',
    priority: 1,
    severity: 1,
    draft_option: 1,
    ...everywhere,
  },
}

const entries = <Key extends string, Value>(record: Record<Key, Value>) =>
  Object.entries(record) as [Key, Value][]

export function firstData(store: Store): void {
  const owner = (outcome: Outcome) =>
    entries(categories).find(([, category]) => category.outcomes.includes(outcome))![1].organisation
  const offering = (type: Type) => entries(outcomes).filter(([, [, , offered]]) => offered.includes(type))

  for (const [key, { organisation, name, outcomes: offered, ...settings }] of entries(categories)) {
    const id = categoryIds[key]
    const record = {
      pk_incident_category: id,
      name,
      outcomeId: offered.map((outcome) => outcomeIds[outcome]),
      hideFields: [],
      restrict_to_users: 0,
      read_only: 0,
      read_only_access_level: [],
      ...settings,
    }
    store.insert('categories', { id, org_id: organisation, name, record })
  }
  for (const [key, [name, description_otc, offered]] of entries(outcomes)) {
    const id = outcomeIds[key]
    const record = {
      id_otc: id,
      name_otc: name,
      description_otc,
      typeId: offered.map((type) => typeIds[type]),
    }
    store.insert('outcomes', { id, org_id: owner(key), name, record })
  }
  for (const [key, [name, description_it, restrictions]] of entries(types)) {
    const id = typeIds[key]
    const record = {
      id_it: id,
      name_it: name,
      description_it,
      app_icon_it: `v1/pictures/${key}.svg`,
      catId: entries(categories)
        .filter(([, category]) => offering(key).some(([outcome]) => category.outcomes.includes(outcome)))
        .map(([category]) => categoryIds[category]),
      swas_area_check: 0,
      assigned_swas: [],
      assigned_sectors_check: 0,
      assigned_sectors: [],
      assigned_levels_check: 0,
      assigned_levels: [],
      user_location_tracking: [],
      display_order_it: id,
      guid: null,
      ...restrictions,
    }
    store.insert('types', { id, org_id: owner(offering(key)[0][0]), name, record })
  }
}
