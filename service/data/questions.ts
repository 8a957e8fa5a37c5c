/*
 * Stores what the incident form asks in each organisation, and how the form is laid out. The parts
 * of an organisation are matched with the outcomes found in the store and turned into question
 * records, which are numbered in order and saved as JSON beside one configuration record. When
 * outcomes are added later, askForAllOutcomes works out the same links again and changes only
 * those inside the stored records.
 */
import type { Store } from '../store'
import { categoriesOf, outcomesOf } from './categories'
import {
  bans,
  offenderStatuses,
  policeActions,
  recoveryBands,
  recoveryStatuses,
  sanctions,
} from './fixed/choices'
import { downloaded, PELLMOOR, TARNBROOK } from './organisation'
import { checks } from './questions/checks'
import { questionRecords, type OfferedOutcome } from './questions/define'
import { estate } from './questions/estate'
import { formLinks, formTabs } from './questions/layout'
import { parking } from './questions/parking'
import { safety } from './questions/safety'
import { security } from './questions/security'

/**
 * The outcomes and categories are read from the store, so without them each question would be
 * asked for no outcome.
 */
export const after = ['categories']
export const always = true

export const schema = `
  -- What the incident form asks beside its own fields.
  CREATE TABLE IF NOT EXISTS questions (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    position INTEGER NOT NULL,
    record TEXT NOT NULL
  );
  -- How the incident form is laid out, and the switches that go with it.
  CREATE TABLE IF NOT EXISTS incident_configuration (
    org_id INTEGER PRIMARY KEY REFERENCES organisations (id),
    record TEXT NOT NULL
  );
  ${downloaded('questions')}
  ${downloaded('incident_configuration')}
`

const configuration = {
  venue_radius: 5,
  skip_validation: 0,
  enable_incident_sub_type: 0,
  bulkIncidentImport: true,
  restrictOutcode: false,
  mapFillColor: '#f7761b',
  mapStrokeColor: '#a8480a',
  police_action_taken_list: policeActions,
  police_action_sentenced_check: 1,
  CivilRecoveryRange: recoveryBands,
  CivilRecoveryStatus: recoveryStatuses,
  offender_status: offenderStatuses,
  offender_ban_list: bans,
  sanctioned_list: sanctions,
  offendersStatusCheck: true,
}

/**
 * The order of the parts is the order of the questions. Question ids are primary keys across both
 * organisations, so no two parts may share one.
 */
const forms = [
  { org_id: PELLMOOR, parts: [...security, ...safety, ...parking, ...checks], settings: {} },
  {
    org_id: TARNBROOK,
    parts: estate,
    settings: { skip_validation: 1, bulkIncidentImport: false, restrictOutcode: true },
  },
]

export function firstData(store: Store): void {
  for (const { org_id, parts, settings } of forms) {
    const outcomes = offeredOutcomes(store, org_id)
    const records = parts.flatMap((part) => questionRecords(part, outcomes))
    // Positions run on from part to part, starting at 0: the estate's 9001, 9002, 9003 and 9011
    // get 0 to 3.
    for (const [position, record] of records.entries()) {
      const placed = { ...record, sort_order: position }
      store.insert('questions', { id: record.question_id, org_id, position, record: placed })
    }
    // The settings come last so that they win: skip_validation is 0 in the common values and 1 for
    // TARNBROOK.
    const record = {
      ...configuration,
      incident_tabs: formTabs(parts),
      outcome_type_link: formLinks(outcomes),
      ...settings,
    }
    store.insert('incident_configuration', { org_id, record })
  }
}

/** Asks the same questions for outcomes that came later. */
export function askForAllOutcomes(store: Store): void {
  for (const { org_id, parts } of forms) {
    const outcomes = offeredOutcomes(store, org_id)
    for (const { question_id, questionOutcomes } of parts.flatMap((part) =>
      questionRecords(part, outcomes),
    )) {
      // questionOutcomes is already JSON text and is bound as a string, the form it has in a new
      // record. The link below goes through json() because it is stored as a value, not as text.
      store.run("UPDATE questions SET record = json_set(record, '$.questionOutcomes', ?) WHERE id = ?", [
        questionOutcomes,
        question_id,
      ])
    }
    store.run(
      "UPDATE incident_configuration SET record = json_set(record, '$.outcome_type_link', json(?)) WHERE org_id = ?",
      [JSON.stringify(formLinks(outcomes)), org_id],
    )
  }
}

/**
 * An outcome that no category lists still comes back, with an empty list of categories.
 */
function offeredOutcomes(store: Store, organisation: number): OfferedOutcome[] {
  const categories = categoriesOf(store, organisation)
  return outcomesOf(store, organisation).map(({ id_otc: id, typeId: types }) => ({
    id,
    types,
    categories: categories
      .filter(({ outcomeId }) => outcomeId.includes(id))
      .map((category) => category.pk_incident_category),
  }))
}
