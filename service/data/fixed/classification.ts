/*
 * Defines how an incident is classified, as a chain from category to outcome to type. A category
 * lists the names of its outcomes, and each outcome lists the types that it may end, so the types
 * of a category are found only by way of its outcomes: `checks` leads to `completed`, and that to
 * the four kinds of checks and patrols. The tables refer to each other by name, and the id maps
 * turn a name into the number. Because the tables are typed by those names, an id without its
 * entry, or a misspelt name in a list, doesn't compile.
 */
import { PELLMOOR, TARNBROOK } from '../organisation'
import { levels } from './levels'

/** How incidents are classified, by the names that the other files use for ids. */
export const categoryIds = { security: 1, safety: 2, parking: 3, checks: 4, estate: 9 } as const

/**
 * The ids are unique across categories, and their tens follow the category: 11 to 16 for security,
 * 21 to 25 for safety, 91 and 92 for estate, whose id is 9. Don't work out the category from the
 * number, though: `policeInformed` is 14 and is offered for parking too. The two outcomes called
 * 'Not known yet' have separate ids because their categories belong to different organisations.
 */
export const outcomeIds = {
  goodsRecovered: 11,
  goodsNotRecovered: 12,
  askedToLeave: 13,
  policeInformed: 14,
  cardKept: 15,
  notKnownYet: 16,
  firstAid: 21,
  hospital: 22,
  madeSafe: 23,
  falseAlarm: 24,
  reportedForRepair: 25,
  clamped: 31,
  movedOn: 32,
  returned: 33,
  completed: 41,
  dealtWith: 91,
  estateNotKnownYet: 92,
} as const

/**
 * The hundreds follow the category in the same way: `fireAlarm` is 203 and safety is 2,
 * `disturbance` is 901 and estate is 9. No number here is also an outcome's.
 */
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
  defect: 205,
  vehicle: 301,
  lostProperty: 302,
  openingCheck: 401,
  fireDoorCheck: 402,
  patrol: 403,
  siteAudit: 404,
  disturbance: 901,
} as const

/**
 * Derived from the ids, so adding one there makes `outcomes` fail to compile until it has an entry
 * as well.
 */
export type Outcome = keyof typeof outcomeIds
/**
 * Serves twice: as the keys that `types` must cover, and as the names allowed in the lists of
 * `outcomes`.
 */
export type Type = keyof typeof typeIds
/**
 * A name such as 'parking', not the number 3. Whoever holds only the number has to find the name
 * in `categoryIds` before looking into `categories`.
 */
export type Category = keyof typeof categoryIds

/** Each with the types that it may end. */
export const outcomes: Record<Outcome, [name: string, description: string, types: Type[]]> = {
  goodsRecovered: ['Goods recovered', 'All or some of the goods are back.', ['theft', 'fraud']],
  goodsNotRecovered: ['Goods not recovered', 'The goods are gone.', ['theft', 'fraud']],
  askedToLeave: ['Asked to leave', 'They left when they were asked to.', ['antiSocialBehaviour', 'theft']],
  policeInformed: [
    'Police informed',
    'The police were called or told afterwards.',
    ['theft', 'fraud', 'antiSocialBehaviour', 'criminalDamage', 'suspiciousItem', 'vehicle'],
  ],
  cardKept: ['Card kept', 'A payment card was kept for its bank.', ['fraud']],
  notKnownYet: ['Not known yet', 'It is still going on.', ['antiSocialBehaviour']],
  firstAid: ['First aid given', 'A member of staff gave first aid.', ['injury', 'slipOrFall']],
  hospital: ['Taken to hospital', 'An ambulance or somebody else took them.', ['injury', 'slipOrFall']],
  madeSafe: ['Made safe', 'The place is safe again.', ['spillage', 'slipOrFall', 'fireAlarm']],
  falseAlarm: ['False alarm', 'There was no danger.', ['fireAlarm']],
  reportedForRepair: ['Reported for repair', 'Whoever repairs it knows.', ['defect']],
  clamped: ['Clamped', 'The vehicle cannot leave yet.', ['vehicle']],
  movedOn: ['Moved on', 'The driver moved the vehicle.', ['vehicle']],
  returned: ['Returned', 'The owner has it back.', ['lostProperty']],
  completed: ['Completed', '', ['openingCheck', 'fireDoorCheck', 'patrol', 'siteAudit']],
  dealtWith: ['Dealt with', '', ['disturbance']],
  estateNotKnownYet: ['Not known yet', 'It is still going on.', ['disturbance']],
}

/**
 * Ids as strings, here '1', '2' and '3', whereas `read_only_access_level` further down holds
 * numbers. A strict comparison with the id of a level has to convert one side first.
 */
const trained = [levels.administrator, levels.manager, levels.controlRoom].map(({ id }) => String(id))

/**
 * The third element is there only for types with restrictions, so it can be undefined. Its
 * settings are typed loosely, and a misspelt name would compile. The tracking of a patrol names
 * outcomes by id, here 41 for `completed`, not types.
 */
export const types: Record<
  Type,
  [name: string, description: string, restrictions?: Record<string, unknown>]
> = {
  theft: ['Theft', 'Something was taken, or somebody tried to take it.'],
  fraud: ['Fraud', 'A false payment, refund or identity.'],
  antiSocialBehaviour: ['Anti-social behaviour', 'Shouting, threats, begging, drinking.'],
  criminalDamage: ['Criminal damage', 'Something was broken or painted on purpose.'],
  suspiciousItem: [
    'Suspicious item',
    'Only for staff who are trained for it.',
    { assigned_levels_check: 1, assigned_levels: trained },
  ],
  injury: ['Injury', 'Somebody was hurt.'],
  slipOrFall: ['Slip or fall', 'Somebody fell, hurt or not.'],
  fireAlarm: ['Fire alarm', 'An alarm went off.'],
  spillage: ['Spillage', 'Something on the floor that people could slip on.'],
  defect: ['Defect', 'Something is broken, such as a light, a lock or a lift.'],
  vehicle: ['Vehicle', 'A vehicle is parked or driven where it must not be.'],
  lostProperty: ['Lost property', 'Something was found or is missing.'],
  openingCheck: ['Opening check', 'The round before the doors open.'],
  fireDoorCheck: ['Fire door check', 'One door at a time.'],
  patrol: [
    'Patrol',
    'Your route is recorded while you write the report.',
    { user_location_tracking: [outcomeIds.completed] },
  ],
  siteAudit: ['Site audit', 'The monthly look at the whole site.'],
  disturbance: ['Disturbance', 'Noise, quarrels and everything else.'],
}

/** The places that a report of the category may name; 1 offers them. With `swas_area` a part of the venue is wanted. */
const everywhere = {
  add_new_location: 1,
  add_new_point_of_interest: 1,
  unknown_location: 1,
  my_store: 1,
  locate_me_automatically: 1,
  let_me_choose: 1,
  swas_area: 0,
  multi_location: 1,
}
/**
 * The spread has to come first, since later keys win. Three switches go to 0, and the rest, such
 * as `my_store`, keep the value from `everywhere`.
 */
const ownVenue = { ...everywhere, add_new_location: 0, unknown_location: 0, multi_location: 0 }

/**
 * The named fields are required of every category and are checked; whatever else a category sets
 * passes through the index signature.
 */
interface CategorySettings {
  /**
   * Id of the organisation that uses the category. Only `estate` belongs to the second one.
   */
  organisation: number
  name: string
  /**
   * Names, not ids. The same outcome may stand in more than one category, as `policeInformed`
   * does.
   */
  outcomes: Outcome[]
  /** Name of its symbol. */
  icon: string
  /**
   * Takes only 0 or 1, unlike the priorities that can be chosen, which run from 1 to 3.
   */
  priority: 0 | 1
  severity: 0 | 1
  /**
   * Lets in `draft_option`, the switches for places and the read-only settings. Their values are
   * `unknown`, so code that reads one has to check its type, and a misspelt name isn't noticed.
   */
  [setting: string]: unknown
}

/**
 * Where a category differs from the shared switches for places, its own value stands after the
 * spread: `safety` sets `swas_area` to 1 there, and above the spread it would fall back to 0. That
 * parking is read-only for officers, level 5, is also said in `levels`, where the officer has a
 * reading code for part 3 of the incident reports. The two should change together.
 */
export const categories: Record<Category, CategorySettings> = {
  security: {
    organisation: PELLMOOR,
    name: 'Security',
    outcomes: [
      'goodsRecovered',
      'goodsNotRecovered',
      'askedToLeave',
      'policeInformed',
      'cardKept',
      'notKnownYet',
    ],
    icon: 'shield',
    priority: 1,
    severity: 1,
    draft_option: 1,
    ...everywhere,
  },
  safety: {
    organisation: PELLMOOR,
    name: 'Health and safety',
    outcomes: ['firstAid', 'hospital', 'madeSafe', 'falseAlarm', 'reportedForRepair'],
    icon: 'health_and_safety',
    priority: 1,
    severity: 0,
    draft_option: 1,
    ...everywhere,
    swas_area: 1,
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
    swas_area: 1,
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
    outcomes: ['dealtWith', 'estateNotKnownYet'],
    icon: 'forest',
    priority: 1,
    severity: 1,
    draft_option: 1,
    ...everywhere,
  },
}
