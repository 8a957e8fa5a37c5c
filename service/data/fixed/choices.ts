/*
 * Gives the numbers that records hold their readable labels, and in places colours, limits or
 * switches as well. Short lists are objects from number to label, while lists whose rows need more
 * than a label are arrays that carry the number in a field. Some arrays take their numbers from
 * the position of each name, so there the order of the names is part of the data. Nothing is
 * calculated later: everything is built once on import, and importers share the same objects. The
 * checklists are needed only to tie a bridge template to its checklist.
 */
import { checklistIds } from './checklists'

/** Lists to choose from, by the key that records keep. */

export const offenderChoices = {
  gender: { 1: 'Male', 2: 'Female', 3: 'Transgender', 4: 'Unknown', 5: 'N/A' },
  titles: { 1: 'Mr', 2: 'Mrs', 3: 'Miss', 4: 'Ms', 5: 'Dr', 6: 'Mx' },
  ethnicity: {
    1: 'White',
    2: 'Black',
    3: 'Asian',
    4: 'Mixed',
    5: 'Middle Eastern',
    6: 'Other',
    7: 'Unknown',
  },
  eyecolour: { 1: 'Blue', 2: 'Brown', 3: 'Green', 4: 'Hazel', 5: 'Grey' },
  facialhair: { 1: 'None', 2: 'Stubble', 3: 'Moustache', 4: 'Short beard', 5: 'Full beard' },
  haircolour: { 1: 'Black', 2: 'Brown', 3: 'Blond', 4: 'Red', 5: 'Grey', 6: 'White', 7: 'Dyed', 8: 'Bald' },
  build: { 1: 'Slim', 2: 'Medium', 3: 'Stocky', 4: 'Large', 5: 'Athletic' },
  height: {
    1: 'Under 5 ft',
    2: '5 ft to 5 ft 4',
    3: '5 ft 5 to 5 ft 9',
    4: '5 ft 10 to 6 ft 2',
    5: 'Over 6 ft 2',
  },
  piercings: { 1: 'Ear', 2: 'Eyebrow', 3: 'Nose', 4: 'Lip', 5: 'Tongue', 6: 'Other' },
  position: {
    1: 'Face',
    2: 'Neck',
    3: 'Left arm',
    4: 'Right arm',
    5: 'Front of body',
    6: 'Back',
    7: 'Left leg upper',
    8: 'Right leg upper',
    9: 'Left leg lower',
    10: 'Right leg lower',
    11: 'Left foot',
    12: 'Right foot',
  },
  offender_type: { 0: 'Unknown', 3: 'Known' },
  tattos: { 1: 'Letters', 2: 'Picture', 3: 'Pattern', 4: 'Sleeve' },
  category: {
    1: 'Shoplifter',
    2: 'Persistent offender',
    3: 'Group member',
    4: 'Banned',
    5: 'Person of interest',
  },
  severity: { 1: 'Low', 2: 'Medium', 3: 'High' },
  form_identity_usr: { 1: 'Passport', 2: 'Driving licence', 3: 'Bank card', 4: 'Student card', 5: 'Other' },
  offender_statement_usr: { 1: 'Admitted', 2: 'Denied', 3: 'No comment', 4: 'Would not speak' },
}

/**
 * The keys are written as numbers but are strings at run time, as in the other objects of this
 * kind: `Object.keys` gives '1' to '4', in ascending order.
 */
export const residentialStatuses = { 1: 'Owner', 2: 'Tenant', 3: 'Lives with family', 4: 'No fixed address' }

/**
 * Each id is written out instead of being taken from the position, so rows can be moved without
 * changing which marker a record means.
 */
export const warningMarkers = [
  { id_marker: 1, name: 'May be violent' },
  { id_marker: 2, name: 'Carries a weapon' },
  { id_marker: 3, name: 'Spits or bites' },
  { id_marker: 4, name: 'Works in a group' },
  { id_marker: 5, name: 'Needs medical help' },
]

/** What rows of incidents have in `status`. */
export const incidentStatus = { open: 1, inReview: 2, closed: 3, draft: 4 } as const
/**
 * The ids repeat the numbers of `incidentStatus`, and no type ties the two together: a status
 * added there needs a row here by hand. `closed` is 3, for instance, and finds its name and
 * colours in the row whose `id_it` is 3. The place in a list has its own field, so the order can
 * change while the ids stay.
 */
export const incidentStatuses = [
  { id_it: 1, name_it: 'Open', color_it: '#f7761b', tint_it: '#fff0e3', display_order_it: 1 },
  { id_it: 2, name_it: 'In review', color_it: '#1d5fa8', tint_it: '#e6f0fb', display_order_it: 2 },
  { id_it: 3, name_it: 'Closed', color_it: '#17734a', tint_it: '#e3f4ec', display_order_it: 3 },
  { id_it: 4, name_it: 'Drafts', color_it: '#5b6b79', tint_it: '#eef2f5', display_order_it: 4 },
]

/**
 * Number 2 reads 'Normal' here but 'Medium' in `bridgePriorities`, so the two can't share one
 * list.
 */
export const priorities = { 1: 'Low', 2: 'Normal', 3: 'High' }
/**
 * Apart from `offenderChoices.severity`, which has the same keys with other words: 2 is 'Moderate'
 * here and 'Medium' there.
 */
export const severities = { 1: 'Minor', 2: 'Moderate', 3: 'Major' }

/**
 * Has a name so that code can recognise this answer without repeating the number. It is the
 * `value` of the one row in `endorsements` with `mandatory` set to 1.
 */
export const SENT_BACK = 2

/** What managers can say about a report. `type` is the kind of note that goes with it. */
export const endorsements = [
  {
    value: 1,
    button_name: 'Endorse',
    selected_name: 'Endorsed',
    class: 'positive',
    type: 0,
    mandatory: 0,
    colour: '#17734a',
  },
  {
    value: SENT_BACK,
    button_name: 'Send back',
    selected_name: 'Sent back',
    class: 'negative',
    type: 1,
    mandatory: 1,
    colour: '#b20000',
  },
]

/** What the police may do about an offender. */
export const policeActions = [
  'Arrested',
  'Cautioned',
  'Fined on the spot',
  'Community resolution',
  'Words of advice',
  'No further action',
].map((name, index) => ({ id: index + 1, name }))

/** What an offender pays in civil recovery, by the value of the goods. */
export const recoveryBands = [
  { v_from: 0, v_to: 25, civil_recovery: 55 },
  { v_from: 25, v_to: 50, civil_recovery: 85 },
  { v_from: 50, v_to: 100, civil_recovery: 120 },
  { v_from: 100, v_to: 300, civil_recovery: 165 },
  { v_from: 300, v_to: 100_000, civil_recovery: 250 },
]

/**
 * The id is the position plus one, so 'Notice to be posted' at index 1 gets 2. A new status
 * belongs at the end: put in the middle, it would shift the ids after it, and stored numbers would
 * then mean something else.
 */
export const recoveryStatuses = ['Notice handed over', 'Notice to be posted', 'Not issued'].map(
  (name_it, index) => ({ id_it: index + 1, name_it }),
)

/** How an offender left an incident; those with `civil_recovery_it` can be asked to pay. */
export const offenderStatuses = [
  { id_it: 1, name_it: 'Detained', civil_recovery_it: 1 },
  { id_it: 2, name_it: 'Identified', civil_recovery_it: 1 },
  { id_it: 3, name_it: 'Got away', civil_recovery_it: 0 },
  { id_it: 4, name_it: 'Known, not stopped', civil_recovery_it: 0 },
]
/**
 * Here 0 is a choice of its own, so a test for truthiness would take 'No ban' for a missing value.
 */
export const bans = { 0: 'No ban', 1: 'This venue', 2: 'All our venues' }
/**
 * The value is the bare position, without the one that `policeActions` and `recoveryStatuses` add:
 * 'No Action' is 0 and 'Prosecution' is 3. The order of the names therefore fixes the values.
 */
export const sanctions = ['No Action', 'Verbal warning', 'Written warning', 'Prosecution'].map(
  (name, value) => ({
    value,
    name,
  }),
)

/** Kinds of goods that are stolen, lost or damaged. */
export const productKinds = {
  1: 'Clothing',
  2: 'Shoes',
  3: 'Cosmetics',
  4: 'Electronics',
  5: 'Food and drink',
  6: 'Jewellery',
  7: 'Toys',
  8: 'Tools',
}

/**
 * The keys number the choices and say nothing about their length: 5 is 'Last 4 hours' and 8 is
 * 'Last 24 hours'. These are labels only, so whoever filters by them has to work out the start and
 * end of each range.
 */
export const dateRanges = {
  1: 'Any time',
  2: 'Today',
  3: 'Last hour',
  4: 'Last 2 hours',
  5: 'Last 4 hours',
  6: 'Last 8 hours',
  7: 'Last 16 hours',
  8: 'Last 24 hours',
  9: 'Last day',
  10: 'Last 48 hours',
  11: 'Yesterday',
  12: 'Last 7 days',
  13: 'Last 30 days',
  14: 'This month',
  15: 'Last month',
  16: 'This year',
}

/**
 * Unlike in the other lists, the key is the quantity itself, in miles, which is why the numbers
 * have gaps. A new radius needs the same number as key and in its label.
 */
export const radii = { 1: '1 mile', 5: '5 miles', 10: '10 miles', 25: '25 miles', 50: '50 miles' }

/** What rows of tasks have in `status`. */
export const taskStatus = { assigned: 1, inProgress: 2, completed: 3, archived: 4 } as const
/** Beside these where tasks are counted and searched. */
export const OVERDUE = 5

/**
 * Rows here have an `id` and a text, which is called `label` for tasks but `name` for vehicles.
 * The ids of `taskStatuses` repeat those of `taskStatus` and have to be kept in step by hand.
 * `OVERDUE` has no row, so 5 can't be picked from this list.
 */
export const dropdowns = {
  taskGroups: [
    { id: 1, label: 'Security' },
    { id: 2, label: 'Maintenance' },
    { id: 3, label: 'Training' },
  ],
  taskStatuses: [
    { id: 1, label: 'Assigned' },
    { id: 2, label: 'In progress' },
    { id: 3, label: 'Completed' },
    { id: 4, label: 'Archived' },
  ],
  vehicle_status: [
    { id: 1, name: 'Of interest' },
    { id: 2, name: 'Clamped' },
    { id: 3, name: 'Abandoned' },
    { id: 4, name: 'No further action' },
  ],
}

/** What a conference is about. */
export const commsTaskTypes = [
  { id_it: 1, name_it: 'Incident' },
  { id_it: 2, name_it: 'Event' },
  { id_it: 3, name_it: 'Shift handover' },
]

/** Each brings the checklist that is filled in after the call. */
export const bridgeTemplates = [
  { task_type: 1, name: 'Incident call', checklist_id: checklistIds.minutes },
  { task_type: 2, name: 'Briefing', checklist_id: checklistIds.briefing },
]

/**
 * Same numbers as `priorities`, with another word for 2.
 */
export const bridgePriorities = { 1: 'Low', 2: 'Medium', 3: 'High' }

/** Of victims and witnesses alike. */
export const victimCategories = [
  { id_uct: 11, title_uct: 'Customer' },
  { id_uct: 12, title_uct: 'Member of staff' },
  { id_uct: 13, title_uct: 'Contractor' },
  { id_uct: 14, title_uct: 'Passer-by' },
]

/** Categories of the resources by their kind, whose fields are named after it. */
export const resourceCategories = {
  document: { field: 'dwnctg', names: ['Instructions', 'Forms', 'Floor plans'] },
  faq: { field: 'faqctg', names: ['Reports', 'Rotas and holidays', 'Devices'] },
  link: { field: 'lksctg', names: ['Emergency services', 'Training', 'Travel'] },
  news: { field: 'nwsctg', names: ['Group news', 'Site news'] },
  video: { field: 'vdoctg', names: ['First aid', 'Fire safety'] },
}
