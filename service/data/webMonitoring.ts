/*
 * Creates the tables of monitored titles and of the incidents they belong to, and enters some
 * titles for one organisation. One incident is then tied to a title, so incidents have to be there
 * first and the titles have to be entered before the link.
 */
import type { Store } from '../store'
import { PELLMOOR } from './organisation'

export const after = ['organisation', 'incidents']
export const onlyNew = true

export const schema = `
  -- What the web-monitoring service looks for. Incidents name titles by number, so none is given again.
  CREATE TABLE IF NOT EXISTS monitored_titles (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    -- One of \`titleTypes\`.
    type INTEGER NOT NULL,
    term TEXT NOT NULL COLLATE NOCASE,
    -- The other fields, as devices send them.
    record TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS titles_by_term ON monitored_titles (org_id, term);
  -- Kept by the main service, which doesn't hear when a title ends.
  CREATE TABLE IF NOT EXISTS incident_titles (
    incident_id INTEGER NOT NULL REFERENCES incidents (id) ON DELETE CASCADE,
    title_id INTEGER NOT NULL,
    PRIMARY KEY (incident_id, title_id)
  ) WITHOUT ROWID;
`

/**
 * Terms within one text are separated by commas, and trailing texts may be left off.
 */
const titles: [
  type: number,
  term: string,
  priorityTerms?: string,
  keyTerms?: string,
  blockedTerms?: string,
][] = [
  [13, 'Harbour Gate Centre', 'threat, fight, knife', 'security, police', 'jobs, opening hours'],
  [19, 'Pellmoor shoplifting', 'gang, foil bag', 'theft, stolen'],
  [17, 'Pellmoor gift cards', 'half price', 'voucher, code', 'competition'],
  [16, 'pellmoor-outlet', 'login', 'sale, shop'],
  [21, 'Pellmoor staff accounts', 'password, leak'],
  [14, 'Northfield Park meet-up', 'tonight, everybody', 'car park, race', 'running club'],
]

export function firstData(store: Store): void {
  for (const [type, term, priorityTerms = '', keyTerms = '', blockedTerms = ''] of titles) {
    // With the defaults above, each record has the same fields, even where a title leaves some
    // terms off.
    const record = { owner: '', sourceUrl: '', priorityTerms, keyTerms, blockedTerms, useRegex: false }
    store.insert('monitored_titles', { org_id: PELLMOOR, type, term, record })
  }
  // Takes the incident with the highest id among those of status 1. Without GROUP BY, max() yields
  // a row even if nothing matches; HAVING drops it, as its nulls would break the NOT NULL columns.
  store.run(
    `INSERT INTO incident_titles (incident_id, title_id)
     SELECT max(incidents.id), monitored_titles.id FROM incidents, monitored_titles
     WHERE incidents.org_id = ? AND status = 1 AND term = 'Pellmoor shoplifting' HAVING count(*) > 0`,
    [PELLMOOR],
  )
}
