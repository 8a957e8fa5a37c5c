import { sentTime } from '../../src/core/dates'
import { daysAgo } from '../invented'
import type { Store } from '../store'
import type { resourceCategories } from './fixed/choices'
import { categoryIds } from './fixed/classification'
import { PELLMOOR, TARNBROOK } from './organisation'

export const after = ['organisation']

export const schema = `
  CREATE TABLE IF NOT EXISTS resources (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    -- A kind of \`resourceCategories\`, and the place of the category in its list, from 1.
    kind TEXT NOT NULL CHECK (kind IN ('document', 'faq', 'link', 'news', 'video')),
    category_id INTEGER NOT NULL,
    title TEXT NOT NULL COLLATE NOCASE,
    -- Formatted; of a document its text.
    detail TEXT NOT NULL DEFAULT '',
    -- Where a link leads; of a video its file in videos/.
    url TEXT NOT NULL DEFAULT '',
    added TEXT NOT NULL DEFAULT (datetime('now', 'localtime'))
  );
  CREATE INDEX IF NOT EXISTS resources_by_kind ON resources (org_id, kind, added);
  -- What helps with incidents of a category.
  CREATE TABLE IF NOT EXISTS resource_subjects (
    category_id INTEGER NOT NULL,
    resource_id INTEGER NOT NULL REFERENCES resources (id) ON DELETE CASCADE,
    PRIMARY KEY (category_id, resource_id)
  ) WITHOUT ROWID;
`

type Resource = [category: number, title: string, detail: string, url?: string]

const resources: Record<keyof typeof resourceCategories, Resource[]> = {
  document: [
    [1, 'Evacuation plan', 'Who does what when the alarm goes off, floor by floor.'],
    [1, 'Dealing with violent people', 'Distance, voice, way out, and what to write down afterwards.'],
    [1, 'Opening and closing a site', 'The round, in the order in which the alarms are switched.'],
    [2, 'Ban from site', 'To be signed by the person and two witnesses.'],
    [2, 'Lost property receipt', 'One copy for the finder, one for the safe.'],
    [3, 'Emergency exits, ground floor', 'With alarm buttons, extinguishers and first-aid boxes.'],
  ],
  faq: [
    [1, 'Can I change a report after I have sent it?', 'Yes, from its own page, until it is closed.'],
    [1, 'What happens to a report that I write offline?', 'It is sent as soon as you are back online.'],
    [2, 'How do I swap a shift?', 'Agree with a colleague, then ask your manager to change the rota.'],
    [3, 'My device is lost. What now?', 'Call the control room at once. They will sign you out on it.'],
  ],
  link: [
    [1, 'Report a crime online', 'For what is not an emergency.', 'https://police.example.org/report'],
    [2, 'Learning portal', 'All courses, with your certificates.', 'https://learning.example.org'],
    [3, 'Trains and buses', 'Times and delays.', 'https://travel.example.org'],
  ],
  news: [
    [1, 'New radios from next month', '<p>They reach further and fit the old chargers.</p>'],
    [1, 'Fewer thefts than last year', '<p>Down by 11 per cent. Thank you all.</p>'],
    [2, 'Longer opening hours', '<p>From next week, every Thursday until nine in the evening.</p>'],
  ],
  video: [
    [
      1,
      'Recovery position',
      '<p>Something that everybody should watch once a year.</p>',
      'recovery-position.webm',
    ],
    [2, 'Which extinguisher for what', '<p>Water, foam, powder and gas.</p>', 'extinguishers.webm'],
  ],
}

const { security, safety, parking, estate } = categoryIds

/** Which of them help with incidents of which categories. */
const subjects: [title: string, categories: number[]][] = [
  ['Dealing with violent people', [security, estate]],
  ['Ban from site', [security, estate]],
  ['Evacuation plan', [safety]],
  ['Emergency exits, ground floor', [safety]],
  ['Lost property receipt', [parking]],
  ['Can I change a report after I have sent it?', [security, safety, parking, estate]],
  ['Report a crime online', [security, estate]],
  ['Recovery position', [safety]],
  ['Which extinguisher for what', [safety]],
]

export function firstData(store: Store): void {
  for (const org_id of [PELLMOOR, TARNBROOK]) {
    for (const [kind, entries] of Object.entries(resources)) {
      entries.forEach(([category_id, title, detail, url = ''], index) => {
        const added = sentTime(daysAgo(5 + index * 17, '09:15'))
        store.insert('resources', { org_id, kind, category_id, title, detail, url, added })
      })
    }
  }
  fileResources(store)
}

/** Says what helps with which incidents, and where videos lie; earlier versions knew neither. */
export function fileResources(store: Store): void {
  for (const [title, categories] of subjects) {
    for (const category of categories) {
      store.run(
        'INSERT OR IGNORE INTO resource_subjects SELECT ?, id FROM resources WHERE org_id = ? AND title = ?',
        [category, category === estate ? TARNBROOK : PELLMOOR, title],
      )
    }
  }
  for (const [, title, , url] of resources.video) {
    store.run("UPDATE resources SET url = ? WHERE kind = 'video' AND title = ? AND url = ''", [url, title])
  }
}
