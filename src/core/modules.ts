/** Modules by the number that names them in menus, permissions, notes, files and messages. */
export const modules = {
  newsManager: 5,
  faqManager: 8,
  linksManager: 10,
  documentsLibrary: 11,
  videoGalleryManager: 17,
  patients_: 21,
  venuesManager: 33,
  alertNotification: 35,
  staff: 145,
  holiday: 199,
  absence: 200,
  inMail: 203,
  taskCheckLists: 204,
  incidentReport: 213,
  comms: 249,
  work: 256,
  victimWitness: 257,
  offender: 258,
  vehicle: 265,
  profile: 272,
  appointment: 281,
  working_hours: 285,
  conferenceBridge: 287,
  Equipment: 289,
  keyholder: 291,
  rota_management: 292,
  messages: 9999,
} as const

/** A module's role; odd spellings are those of the menu records. */
export type ModuleRole = keyof typeof modules

export const sections = {
  dashboard: 0,
  reporting: 8,
  employment: 24,
  resources: 27,
  commsTask: 36,
  security: 38,
} as const

export const homePages = {
  dashboard: 99999,
  activityWall: 99998,
  activityCalendar: 99997,
  locationActivity: 99996,
  myActivityWall: 99995,
  widgets: 99994,
  locationTracking: 99993,
} as const
