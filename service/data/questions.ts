import type { Store } from '../store'
import { questionRecords, type Classified } from '../form/define'
import { formLinks, formTabs } from '../form/layout'
import { estate, property } from '../form/property'
import { safety } from '../form/safety'
import { security } from '../form/security'
import { downloaded, PELLMOOR, TARNBROOK } from './organisation'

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
}

export function firstData(store: Store): void {
  const forms = {
    [PELLMOOR]: { parts: [...security, ...safety, ...property], settings: {} },
    [TARNBROOK]: {
      parts: estate,
      settings: { skip_validation: 1, bulkIncidentImport: false, restrictOutcode: true },
    },
  }
  for (const [id, { parts, settings }] of Object.entries(forms)) {
    const org_id = Number(id)
    const classified = classifiedBy(store, org_id)
    const records = parts.flatMap((part) => questionRecords(part, classified))
    for (const [position, record] of records.entries()) {
      store.insert('questions', { id: record.question_id, org_id, position, record })
    }
    const record = {
      ...configuration,
      incident_tabs: formTabs(parts),
      outcome_type_link: formLinks(classified),
      ...settings,
    }
    store.insert('incident_configuration', { org_id, record })
  }
}

function classifiedBy(store: Store, organisation: number): Classified {
  const records = <Row>(table: string) =>
    store
      .all<{ record: string }>(`SELECT record FROM ${table} WHERE org_id = ? ORDER BY id`, [organisation])
      .map(({ record }) => JSON.parse(record) as Row)
  const categories = records<{ pk_incident_category: number; outcomeId: number[] }>('categories')
  return {
    outcomes: records<{ id_otc: number; typeId: number[] }>('outcomes').map(({ id_otc, typeId }) => ({
      id: id_otc,
      types: typeId,
      categories: categories
        .filter(({ outcomeId }) => outcomeId.includes(id_otc))
        .map((category) => category.pk_incident_category),
    })),
  }
}
