/** What somebody on an access level may do and usually is. */
export interface Level {
  /**
   * Differs for each level below, from 1 to 7.
   */
  id: number
  name: string
  /** Codes by module, and by module and part where a part has its own. */
  permissions: Record<string, number>
  job: string
  /**
   * A key of staffCategories: the guard's 4 stands for contractors.
   */
  category: number
}

/**
 * The numbers are no ranking: NONE is 4 while ADD is 6, so two codes cannot be compared by size.
 */
const FULL = 1
const MANAGE = 2
const READ = 3
const NONE = 4
const ADD = 6
const LIMITED = 7

export const staffCategories = { 1: 'Management', 2: 'Control room', 3: 'Security', 4: 'Contractors' }

/** Modules that have permissions of their own. */
const modules = [
  5, 8, 10, 11, 17, 21, 33, 35, 145, 199, 200, 203, 204, 213, 249, 256, 257, 258, 265, 272, 281, 285, 287,
  289, 291, 292,
]

/** One code for every module, and others for some. */
const codes = (usual: number, others: Record<string, number> = {}) => ({
  ...Object.fromEntries(modules.map((module) => [module, usual])),
  ...others,
})

/**
 * codes lays the exceptions over the usual code: in the control room module 5 keeps MANAGE, while
 * 35 becomes FULL. The key '213.3' is not in the list of modules, so it stands only where a level
 * names it: an officer has MANAGE for 213 but READ for its part 3. With satisfies each entry is
 * checked as a Level, and the names of the levels stay known to the compiler.
 */
export const levels = {
  administrator: {
    id: 1,
    name: 'Administrator',
    permissions: codes(FULL),
    job: 'Head of security',
    category: 1,
  },
  manager: {
    id: 2,
    name: 'Security Manager',
    permissions: codes(MANAGE),
    job: 'Regional security manager',
    category: 1,
  },
  controlRoom: {
    id: 3,
    name: 'Control Room',
    permissions: codes(MANAGE, { 145: READ, 33: READ, 291: READ, 292: READ, 35: FULL, 203: FULL }),
    job: 'Control room operator',
    category: 2,
  },
  venueManager: {
    id: 4,
    name: 'Venue Manager',
    permissions: codes(READ, { 213: MANAGE, 204: MANAGE, 249: MANAGE, 199: MANAGE, 203: FULL, 272: MANAGE }),
    job: 'Venue manager',
    category: 1,
  },
  officer: {
    id: 5,
    name: 'Security Officer',
    permissions: codes(READ, {
      213: MANAGE,
      '213.3': READ,
      258: MANAGE,
      265: MANAGE,
      257: MANAGE,
      203: FULL,
      249: FULL,
      272: MANAGE,
    }),
    job: 'Security officer',
    category: 3,
  },
  auditor: {
    id: 6,
    name: 'Read Only',
    permissions: codes(READ),
    job: 'Compliance auditor',
    category: 1,
  },
  guard: {
    id: 7,
    name: 'Contract Guard',
    permissions: codes(NONE, {
      5: READ,
      8: READ,
      203: READ,
      204: LIMITED,
      213: ADD,
      257: ADD,
      258: ADD,
      265: ADD,
      272: READ,
    }),
    job: 'Guard',
    category: 4,
  },
} satisfies Record<string, Level>
