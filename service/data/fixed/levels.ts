import { modules, type ModuleRole } from '../../../src/core/modules'

/** What somebody on an access level may do and usually is. */
export interface Level {
  id: number
  name: string
  /** Codes by module, and by module and part where a part has its own. */
  permissions: Record<string, number>
  job: string
  category: number
}

export const NO_ACCESS = 4
export const FULL = 1
const MANAGE = 2
const READ = 3
const ADD = 6
const LIMITED = 7

export const staffCategories = { 1: 'Management', 2: 'Control room', 3: 'Security', 4: 'Contractors' }

/** One code for every module, and others for some. Messages have none of their own: they come with in-mail. */
function codes(usual: number, others: Partial<Record<ModuleRole, number>> = {}): Record<string, number> {
  const { messages, ...own } = modules
  return Object.fromEntries(
    Object.entries(own).map(([role, module]) => [module, others[role as ModuleRole] ?? usual]),
  )
}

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
    // Managers approve what others ask for, and the header tells them what is new for them.
    permissions: codes(MANAGE, {
      work: FULL,
      holiday: FULL,
      absence: FULL,
      inMail: FULL,
      alertNotification: FULL,
      taskCheckLists: FULL,
    }),
    job: 'Regional security manager',
    category: 1,
  },
  controlRoom: {
    id: 3,
    name: 'Control Room',
    permissions: codes(MANAGE, {
      staff: READ,
      venuesManager: READ,
      keyholder: READ,
      rota_management: READ,
      alertNotification: FULL,
      inMail: FULL,
    }),
    job: 'Control room operator',
    category: 2,
  },
  venueManager: {
    id: 4,
    name: 'Venue Manager',
    permissions: codes(READ, {
      incidentReport: MANAGE,
      taskCheckLists: MANAGE,
      comms: MANAGE,
      work: MANAGE,
      holiday: MANAGE,
      absence: MANAGE,
      inMail: FULL,
      profile: MANAGE,
    }),
    job: 'Venue manager',
    category: 1,
  },
  officer: {
    id: 5,
    name: 'Security Officer',
    permissions: {
      ...codes(READ, {
        incidentReport: MANAGE,
        offender: MANAGE,
        vehicle: MANAGE,
        victimWitness: MANAGE,
        inMail: FULL,
        comms: FULL,
        work: MANAGE,
        holiday: MANAGE,
        absence: MANAGE,
        profile: MANAGE,
      }),
      // Reports about parking and property.
      [`${modules.incidentReport}.3`]: READ,
    },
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
    permissions: codes(NO_ACCESS, {
      newsManager: READ,
      faqManager: READ,
      inMail: READ,
      profile: READ,
      taskCheckLists: LIMITED,
      incidentReport: ADD,
      victimWitness: ADD,
      offender: ADD,
      vehicle: ADD,
    }),
    job: 'Guard',
    category: 4,
  },
} satisfies Record<string, Level>
