/*
 * Defines where injury answers are kept, both for stored incidents and for reports still on a
 * device, and invents some for the first table. firstData follows the links from incidents of two
 * types to their victims and gives each pair one of the invented answers.
 */
import { modules } from '../../src/core/modules'
import { Chance } from '../invented'
import type { Store } from '../store'
import { typeIds } from './fixed/classification'

/**
 * firstData joins people and their links, so both have to be stored before it runs.
 */
export const after = ['people']
export const onlyNew = true

export const schema = `
  -- How people were hurt in an incident. Offenders, victims and witnesses never share an id.
  CREATE TABLE IF NOT EXISTS incident_injuries (
    incident_id INTEGER NOT NULL REFERENCES incidents (id) ON DELETE CASCADE,
    -- 0 or less for somebody who has no record yet.
    person_id INTEGER NOT NULL,
    -- JSON by the names under which it is handed out.
    answers TEXT NOT NULL,
    PRIMARY KEY (incident_id, person_id)
  ) WITHOUT ROWID;
  -- The same for reports that have not arrived, by the device's own id of the report.
  CREATE TABLE IF NOT EXISTS report_injuries (
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    temporary_id TEXT NOT NULL,
    person_id INTEGER NOT NULL,
    answers TEXT NOT NULL,
    PRIMARY KEY (user_id, temporary_id, person_id)
  ) WITHOUT ROWID;
`

/**
 * The number at the end of a name is that of the question about a part of the body: options_1: [1]
 * means the forehead, within question 1 about the head.
 */
const invented = [
  { option_3: 1, options_3: [2], details_3: 'Grazed on the edge of a step.', first_aid: 1 },
  { option_1: 1, options_1: [1], details_1: 'Hit the forehead on a shelf, slightly dazed.', loss_cons: 2 },
  { option_5: 1, options_5: [3], details_5: 'Twisted; could not put weight on it.', scene_taken: 1 },
]

/** Whoever became a victim of an accident was hurt by it. */
export function firstData(store: Store): void {
  const chance = new Chance('injuries')
  // Links are kept both ways, so following them from the incident alone finds each pair once. The
  // aliases are the column names for the insert below.
  const victims = store.all(
    `SELECT incidents.id AS incident_id, people.id AS person_id FROM incidents
     JOIN record_links ON module = ? AND record_id = incidents.id AND other_module = ?
     JOIN people ON people.id = other_id WHERE kind = 'victim' AND type_id IN (?, ?)`,
    [modules.incidentReport, modules.victimWitness, typeIds.injury, typeIds.slipOrFall],
  )
  for (const victim of victims) {
    store.insert('incident_injuries', { ...victim, answers: chance.of(invented) })
  }
}
