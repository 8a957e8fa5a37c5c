/*
 * Defines the library of documents, questions, links, news and videos, and fills it for two
 * organisations. firstData inserts the listed entries for each, passing over those about a venue
 * that the organisation does not have, and adds a floor plan for each active venue. Only then does
 * it call fileResources, which finds entries by title to tie them to categories of incidents and
 * to give videos their files. That last step can be repeated, since it ignores links that exist
 * and fills only empty addresses.
 */
import { daysAgo } from '../invented'
import type { Store } from '../store'
import { sentTime } from '../times'
import type { resourceCategories } from './fixed/choices'
import { categoryIds } from './fixed/classification'
import { PELLMOOR, TARNBROOK } from './organisation'

/**
 * Rows refer to organisations and venues, and firstData looks venues up by name, so both must be
 * filled first.
 */
export const after = ['organisation', 'venues']

export const schema = `
  CREATE TABLE IF NOT EXISTS resources (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    -- A kind of \`resourceCategories\`, and the place of the category in its list, from 1.
    kind TEXT NOT NULL CHECK (kind IN ('document', 'faq', 'link', 'news', 'video')),
    category_id INTEGER NOT NULL,
    title TEXT NOT NULL COLLATE NOCASE,
    -- Formatted; of a document its text, without which its file is lost.
    detail TEXT NOT NULL DEFAULT '',
    -- Where a link leads; of a video its file in videos/.
    url TEXT NOT NULL DEFAULT '',
    added TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    -- One of pictures/, without its ending.
    image TEXT NOT NULL DEFAULT '',
    -- The only venue that it is about.
    venue_id INTEGER REFERENCES venues (id) ON DELETE SET NULL
  );
  CREATE INDEX IF NOT EXISTS resources_by_kind ON resources (org_id, kind, added);
  -- What helps with incidents of a category.
  CREATE TABLE IF NOT EXISTS resource_subjects (
    category_id INTEGER NOT NULL,
    resource_id INTEGER NOT NULL REFERENCES resources (id) ON DELETE CASCADE,
    PRIMARY KEY (category_id, resource_id)
  ) WITHOUT ROWID;
`

/**
 * SQLite adds a NOT NULL column to an existing table only with a default other than NULL, hence
 * the empty text for `image`.
 */
export const added = {
  resources: {
    image: "TEXT NOT NULL DEFAULT ''",
    venue_id: 'INTEGER REFERENCES venues (id) ON DELETE SET NULL',
  },
}

/**
 * The category is a place in the list of the entry's own kind, from 1. The venue is a name, which
 * venueOf turns into an id for each organisation.
 */
type Resource = [
  category: number,
  title: string,
  detail: string,
  more?: { url?: string; image?: string; venue?: string },
]

/**
 * The keys are also stored as `kind`, so they have to agree with the CHECK in the table. Within a
 * kind the order sets the dates, the first entry being the newest. Titles serve as keys for
 * `subjects` and for the videos: whoever renames one here must rename it there.
 */
const resources: Record<keyof typeof resourceCategories, Resource[]> = {
  document: [
    [1, 'Evacuation plan', 'Who does what when the alarm goes off, floor by floor.'],
    [1, 'Dealing with violent people', 'Distance, voice, way out, and what to write down afterwards.'],
    [1, 'Opening and closing a site', 'The round, in the order in which the alarms are switched.'],
    [2, 'Ban from site', 'To be signed by the person and two witnesses.'],
    [2, 'Lost property receipt', 'One copy for the finder, one for the safe.'],
    [3, 'Emergency exits, ground floor', 'With alarm buttons, extinguishers and first-aid boxes.'],
    [1, 'Barriers of the car park', '', { venue: 'Quayside Car Park' }],
    [2, 'Request for camera footage', 'For the police and insurers. The control room keeps the original.'],
    [2, 'Statement of a witness', 'In their own words, signed on every page.'],
  ],
  faq: [
    [
      1,
      'Can I change a report after I have sent it?',
      '<p>Yes, from <a href="#/incidentView">its own page</a>, until it is <b>closed</b>.</p><ol><li>Open the report.</li><li>Choose “Edit”.</li><li>Send it again.</li></ol>',
    ],
    [
      1,
      'What happens to a report that I write offline?',
      '<p>It is sent as soon as you are back online. Until then it stays on your device, with its photos.</p>',
    ],
    [
      2,
      'How do I swap a shift?',
      '<p>Agree with a colleague, then ask your manager to change the rota. <a href="#/workingHoursMain">Your calendar</a> shows when that is done.</p>',
      { image: 'shiftSwap' },
    ],
    [
      3,
      'My device is lost. What now?',
      '<p><b>Call the control room at once.</b> They will sign you out on it.</p><p>Nobody can read your reports without your PIN.</p>',
      { image: 'lostDevice' },
    ],
    [
      3,
      'How do I film with a body-worn camera?',
      '<p><img src="pictures/cameras" alt="A camera"></p><ul><li>Say that you are recording.</li><li>Keep recording until the person has left.</li><li>Put the camera into its dock at the end of your shift.</li></ul>',
    ],
  ],
  link: [
    [
      1,
      'Report a crime online',
      'For what is not an emergency.',
      { url: 'https://police.example.org/report' },
    ],
    [2, 'Learning portal', 'All courses, with your certificates.', { url: 'https://learning.example.org' }],
    [3, 'Trains and buses', 'Times and delays.', { url: 'https://travel.example.org' }],
    [1, 'Weather warnings', 'For the whole country, hour by hour.', { url: 'https://weather.example.org' }],
  ],
  news: [
    [
      1,
      'New radios from next month',
      '<p>They reach further and fit the old chargers.</p><p>Your manager will hand them out. Please read <a href="#/faqs">the questions about devices</a> before.</p>',
      { image: 'radios' },
    ],
    [
      1,
      'Fewer thefts than last year',
      '<p>Down by <b>11 per cent</b>. Thank you all.</p><p>Most of them were noticed because somebody had written a good report before: <a href="#/incidentView">have a look</a>.</p>',
      { image: 'fewerThefts' },
    ],
    [
      2,
      'Longer opening hours',
      '<p>From next week, every Thursday until nine in the evening.</p>',
      { image: 'lateOpening' },
    ],
    [
      2,
      'Ice on the roof deck',
      '<p>The top level stays closed whenever it freezes. Please check it on your first round.</p>',
      { image: 'winter', venue: 'Tramyard Car Park' },
    ],
  ],
  video: [
    [
      1,
      'Recovery position',
      '<p>Something that everybody should watch once a year.</p>',
      { url: 'recovery-position.webm' },
    ],
    [2, 'Which extinguisher for what', '<p>Water, foam, powder and gas.</p>', { url: 'extinguishers.webm' }],
  ],
}

/**
 * These are categories of incidents, not the numbers that open each entry above, which are
 * categories of the library.
 */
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

/**
 * Meant to run once on empty tables: nothing in the schema keeps a second run from adding the same
 * titles again.
 */
export function firstData(store: Store): void {
  for (const org_id of [PELLMOOR, TARNBROOK]) {
    for (const [kind, entries] of Object.entries(resources)) {
      // Most entries have no fourth element, and taking `venue` out of undefined would throw,
      // hence the default. The venue is kept apart from `more` because the rest is spread into the
      // row, and the table has no column of that name.
      entries.forEach(([category_id, title, detail, { venue, ...more } = {}], index) => {
        // The first entry of a kind is 5 days old, the second 22, the third 39. An entry that is
        // passed over still uses up its index, so the others have the same age in both
        // organisations.
        const added = sentTime(daysAgo(5 + index * 17, '09:15'))
        const known = venue && venueOf(store, org_id, venue)
        // Leaves out this entry only; the loop goes on with the next. Without this line, advice
        // about one car park would appear in the other organisation as if it held for all sites.
        if (venue && !known) return
        store.insert('resources', {
          org_id,
          kind,
          category_id,
          title,
          detail,
          added,
          ...more,
          venue_id: known,
        })
      })
    }
    addFloorPlans(store, org_id)
  }
  // Stands after the loop because it picks the organisation itself and needs the rows of both.
  fileResources(store)
}

/**
 * Gives undefined where the organisation has no venue of that name, which is how firstData knows
 * to pass an entry over.
 */
const venueOf = (store: Store, org_id: number, name: string) =>
  store.one<{ id: number }>('SELECT id FROM venues WHERE org_id = ? AND name = ?', [org_id, name])?.id

/** Every site has one. */
function addFloorPlans(store: Store, org_id: number): void {
  // The third category of documents, the same as that of the emergency exits above.
  const FLOOR_PLANS = 3
  // Makes all plans in one statement, each dated by its venue's id: venue 7 gets one 207 days old.
  // That puts them behind the listed documents, of which the ninth and oldest is 141 days old.
  store.run(
    `INSERT INTO resources (org_id, kind, category_id, title, detail, added, venue_id)
     SELECT org_id, 'document', ${FLOOR_PLANS}, 'Floor plan, ' || name,
       'Entrances, stairs, lifts and assembly points of ' || name || ', ' || city || '.',
       datetime('now', 'localtime', '-' || (200 + id) || ' days'), id
     FROM venues WHERE org_id = ? AND active = 1 ORDER BY id`,
    [org_id],
  )
}

/** Says what helps with which incidents, and where videos lie; until 2.0 neither was known. */
export function fileResources(store: Store): void {
  for (const [title, categories] of subjects) {
    for (const category of categories) {
      // A title that matches nothing inserts nothing and raises no error, so a misspelt one goes
      // unnoticed. The category also decides the organisation: "Ban from site" is linked for
      // security to the entry of PELLMOOR and for estate to that of TARNBROOK.
      store.run(
        'INSERT OR IGNORE INTO resource_subjects SELECT ?, id FROM resources WHERE org_id = ? AND title = ?',
        [category, category === estate ? TARNBROOK : PELLMOOR, title],
      )
    }
  }
  // Skips the category and the detail; the title finds the row and the address is what it gets.
  for (const [, title, , { url } = {}] of resources.video) {
    // Not limited to one organisation, so both copies of a video are filled. An address that is
    // already there stays.
    store.run("UPDATE resources SET url = ? WHERE kind = 'video' AND title = ? AND url = ''", [url, title])
  }
}
