/*
 * Makes up incident reports and saves them, one for each call of the function that `inventor`
 * returns. Venues and areas are read once, when that function is made; the staff of the chosen
 * venue are read for each report. A story of the category sets the texts and the possible
 * outcomes, and the same `Chance` makes every choice. Each draw moves its state on, so adding,
 * removing or reordering draws changes everything invented afterwards.
 */
import { sentTime } from '../../src/core/dates'
import { categoryIds, outcomeIds, typeIds } from '../data/categories'
import { incidentStatuses } from '../data/choices'
import { daysAgo, type Chance } from '../invented'
import type { Store } from '../store'
import { saveIncident, type IncidentAnswer, type IncidentProduct } from './save'
import { goods, stories, type Story } from './stories'

export type Category = keyof typeof categoryIds

interface Venue {
  id: number
  latitude: number
  longitude: number
  areas: string
}

/**
 * Taken by position, so these names depend on the order of `incidentStatuses`.
 */
const [OPEN, IN_REVIEW, CLOSED, DRAFT] = incidentStatuses.map(({ id_it }) => id_it)

/** Writes reports as the organisation's people would, each at a venue where somebody works. */
export function inventor(store: Store, org_id: number, chance: Chance) {
  // Both conditions are needed further down: an area is drawn from `areas`, and a reporter from
  // the venue's staff.
  const venues = store.all<Venue>(
    `SELECT id, latitude, longitude, areas FROM venues
     WHERE org_id = ? AND areas <> '' AND id IN (SELECT venue_id FROM staff_venues)`,
    [org_id],
  )
  const areas = new Map(
    store.all<{ id: number; name: string }>('SELECT id, name FROM areas').map(({ id, name }) => [id, name]),
  )
  const staffOf = (venue: Venue) =>
    store
      .all<{ user_id: number }>('SELECT user_id FROM staff_venues WHERE venue_id = ?', [venue.id])
      .map(({ user_id }) => user_id)

  return (category: Category, day: number): void => {
    // A story is put in as many times as its `often` says. In security these add up to 20, so
    // theft with 9 comes up in 9 of 20 draws on average.
    const story = chance.of(stories[category].flatMap((one) => Array<Story>(one.often).fill(one)))
    const venue = chance.of(venues)
    const area_id = Number(chance.of(venue.areas.split(',')))
    // Only the first {place} of a title and of a description is filled in, with the area's name in
    // small letters.
    const [title, description] = chance
      .of(story.texts)
      .map((text) => text.replace('{place}', areas.get(area_id)!.toLowerCase()))
    const began = happened(day, chance)
    const minutes = (count: number) => sentTime(new Date(began.getTime() + count * 60_000))
    const severity = story.severities && chance.of(story.severities)
    const answers = answered(story, chance)
    saveIncident(
      store,
      {
        org_id,
        title,
        date: minutes(0),
        finish_date: minutes(5 + chance.below(50)),
        created: minutes(60),
        updated: minutes(60 + chance.below(600)),
        category_id: categoryIds[category],
        outcome_id: outcomeIds[chance.of(story.outcomes)],
        type_id: typeIds[story.type],
        status: day > 45 ? CLOSED : chance.of([OPEN, OPEN, IN_REVIEW, CLOSED, day < 10 ? DRAFT : CLOSED]),
        priority: story.priorities && chance.of(story.priorities),
        severity,
        score: severity && severity * 10 + chance.below(10),
        reporter_id: chance.of(staffOf(venue)),
        venue_id: venue.id,
        area_id,
        latitude: venue.latitude,
        longitude: venue.longitude,
        details: {
          description,
          ...(story.police && {
            police_log_number: `${100 + chance.below(800)} of ${sentTime(began).slice(0, 10)}`,
          }),
          ...(story.walked && { user_movement: walk(venue, chance) }),
        },
      },
      { answers, products: story.goods ? taken(area_id, chance) : [] },
    )
  }
}

/** A moment of that day when people are about, and never one to come. */
function happened(day: number, chance: Chance): Date {
  // From 8:00 to 21:59. `daysAgo` reads the parts as numbers, so "8:5" is five past eight.
  const moment = daysAgo(day, `${8 + chance.below(14)}:${chance.below(60)}`)
  return moment.getTime() > Date.now() ? daysAgo(1, '17:20') : moment
}

/** The first question is always asked, the next only where the answer was "Fail". */
function answered({ answers = {} }: Story, chance: Chance): IncidentAnswer[] {
  const given: IncidentAnswer[] = []
  for (const [question, choices] of Object.entries(answers)) {
    // Number-like keys come in ascending order, so 5001 is asked before 5002.
    if (given.length && given[0].answer !== 'Fail') break
    given.push({ question_id: Number(question), answer: chance.of(choices) })
  }
  return given
}

function taken(area_id: number, chance: Chance): IncidentProduct[] {
  return Array.from({ length: 1 + chance.below(3) }, () => {
    const [kind_id, name, brand, size, value] = chance.of(goods)
    const quantity = 1 + chance.below(3)
    // Never more recovered than taken, nor more damaged than recovered: of 3 taken perhaps 2 come
    // back, and then 0 to 2 are damaged.
    const recovered = chance.below(quantity + 1)
    return {
      ...{ kind_id, name, brand, size, value, quantity, recovered, area_id },
      code: String(50_000 + chance.below(50_000)),
      damaged: chance.below(recovered + 1),
    }
  })
}

/** A round of some hundred metres. */
function walk({ latitude, longitude }: Venue, chance: Chance) {
  // Twelve steps of half a radian make 5.5 of the 6.28 of a full circle, each point shifted a
  // little. Five decimals are about a metre.
  return Array.from({ length: 12 }, (_, step) => ({
    lat: Number((latitude + Math.sin(step / 2) / 900 + chance.below(20) / 100_000).toFixed(5)),
    lng: Number((longitude + Math.cos(step / 2) / 600 + chance.below(20) / 100_000).toFixed(5)),
  }))
}
