/*
 * Turns short stories into full reports and saves them. `inventor` reads the places, people and
 * scores of an organisation once and returns a function that writes one report per call. That
 * function picks a story of the category, then a scene that suits it, and derives times, texts,
 * goods and score from the two. The helpers below only draw values; saving is left to
 * `saveIncident`.
 */
import { shownTime } from '../../../src/core/dates'
import { daysAgo, type Chance } from '../../invented'
import type { Store } from '../../store'
import { sentTime } from '../../times'
import { incidentStatus } from '../fixed/choices'
import { categories, categoryIds, outcomeIds, typeIds, type Category } from '../fixed/classification'
import { levels } from '../fixed/levels'
import { checks } from './checks'
import { estate } from './estate'
import { goods } from './goods'
import { parking } from './parking'
import { safety } from './safety'
import { saveIncident, type IncidentProduct } from './save'
import { security } from './security'
import type { Story } from './story'

const stories: Record<Category, Story[]> = { security, safety, parking, checks, estate }

/**
 * An area of a venue together with somebody who works there.
 */
interface Scene {
  venue_id: number
  area_id: number
  area: string
  latitude: number
  longitude: number
  reporter_id: number
}

/** Writes reports as the organisation's people would, each about an area of a venue where they work. */
export function inventor(store: Store, org_id: number, chance: Chance) {
  // `areas` is a list of ids with commas; the added commas keep area 1 from being found in "12,3".
  // Each combination of area and member of staff gives a row, and auditors are left out as they
  // don't report.
  const scenes = store.all<Scene>(
    `SELECT venues.id AS venue_id, areas.id AS area_id, areas.name AS area, venues.latitude, venues.longitude,
       users.id AS reporter_id
     FROM venues JOIN staff_venues ON venue_id = venues.id JOIN users ON users.id = user_id
     JOIN areas ON ',' || areas || ',' LIKE '%,' || areas.id || ',%'
     WHERE venues.org_id = ? AND access_level <> ? ORDER BY venues.id, areas.id, users.id`,
    [org_id, levels.auditor.id],
  )
  // Keys are the question's id and the text of the answer with a space between, the same form that
  // is looked up for `score` below.
  const scores = new Map(
    store
      .all<{ answer: string; score: string }>(
        `SELECT questions.id || ' ' || key AS answer, value ->> 'value' AS score
         FROM questions, json_each(record ->> 'scoring') WHERE org_id = ?`,
        [org_id],
      )
      .map(({ answer, score }) => [answer, Number(score)]),
  )
  // A story with `often: 3` goes into the round three times. The turns live outside the returned
  // function, so they go on from call to call.
  const next = Object.fromEntries(
    Object.entries(stories).map(([category, all]) => [
      category,
      chance.inTurn(all.flatMap((story) => Array<Story>(story.often ?? 1).fill(story))),
    ]),
  )

  return (category: Category, day: number): void => {
    const story = next[category]()
    // `area` is taken out because the rest is spread into the record, which knows the area by its
    // id only. At least one scene must match the story's places.
    const { area, ...scene } = chance.of(scenes.filter(({ area }) => story.at.includes(area)))
    const products = story.goods ? taken(story, scene.area_id, chance) : []
    const began = happened(day, story.hours, chance)
    // Fills in each placeholder once, the first time it occurs. A text may use {goods} only if its
    // story has `goods`, since the name comes from the first product.
    const told = (text: string) =>
      text
        .replace('{place}', area.toLowerCase())
        .replace('{goods}', products[0]?.name)
        .replace('{time}', shownTime(began))
    // An answer may be one text or several; both become a list here.
    const answers = Object.entries(story.answers ?? {}).map(([id, answer]) => [id, [answer].flat()] as const)
    // Answers without a score count as 0, and a sum of 0 is saved as null.
    const score = answers
      .flatMap(([id, chosen]) => chosen.map((text) => scores.get(`${id} ${text}`) ?? 0))
      .reduce((sum, one) => sum + one, 0)
    // Never later than now: a report that began 30 minutes ago and would be created after 60 is
    // created now.
    const minutesLater = (minutes: number) =>
      sentTime(new Date(Math.min(began.getTime() + minutes * 60_000, Date.now())))
    // The story's weight is used only for those of the two that the category has.
    const { priority, severity } = categories[category]
    saveIncident(
      store,
      {
        org_id,
        title: told(story.title),
        date: sentTime(began),
        finish_date: minutesLater(5 + chance.below(50)),
        created: minutesLater(60),
        updated: minutesLater(60 + chance.below(600)),
        category_id: categoryIds[category],
        outcome_id: outcomeIds[story.outcome],
        type_id: typeIds[story.type],
        status: statusAfter(day, chance),
        priority: priority ? story.weight : null,
        severity: severity ? story.weight : null,
        score: score || null,
        ...scene,
        details: {
          description: told(story.text),
          ...(story.outcome === 'policeInformed' && {
            police_log_number: `${100 + chance.below(800)} of ${sentTime(began).slice(0, 10)}`,
          }),
          ...(story.type === 'patrol' && { user_movement: walk(scene, chance) }),
        },
      },
      {
        answers: answers.map(([id, chosen]) => ({
          question_id: Number(id),
          answer: told(chosen.join(', ')),
        })),
        products,
      },
    )
  }
}

/** A moment of that day between two hours, or of the day before where that is still to come. */
function happened(day: number, [from, to] = [8, 21], chance: Chance): Date {
  // The last hour counts in full: 22 to 23 gives times from 22:00 to 23:59.
  const time = `${from + chance.below(to - from + 1)}:${chance.below(60)}`
  const moment = daysAgo(day, time)
  return moment.getTime() > Date.now() ? daysAgo(day + 1, time) : moment
}

/**
 * Reports older than 45 days are closed. Of the five choices for later ones two are open, one is
 * in review and one closed; the fifth is a draft within the latest ten days and closed before
 * that.
 */
function statusAfter(day: number, chance: Chance): number {
  const { open, inReview, closed, draft } = incidentStatus
  if (day > 45) return closed
  return chance.of([open, open, inReview, closed, day < 10 ? draft : closed])
}

function taken({ outcome }: Story, area_id: number, chance: Chance): IncidentProduct[] {
  // Goods come back either all or not at all, depending on the outcome.
  const areBack = outcome === 'goodsRecovered' || outcome === 'askedToLeave'
  const next = chance.inTurn(goods)
  return Array.from({ length: 1 + chance.below(3) }, () => {
    const [kind_id, name, brand, size, value] = next()
    const quantity = 1 + chance.below(3)
    const recovered = areBack ? quantity : 0
    // `damaged` stays between 0 and `recovered`, so goods that are gone are never counted as
    // damaged.
    return {
      kind_id,
      name,
      brand,
      code: String(50_000 + chance.below(50_000)),
      size,
      area_id,
      value,
      quantity,
      recovered,
      damaged: chance.below(recovered + 1),
    }
  })
}

/** A round of some hundred metres. */
function walk({ latitude, longitude }: Pick<Scene, 'latitude' | 'longitude'>, chance: Chance) {
  // Twelve steps of half a radian reach 5.5 of the 6.28 of a full circle. A 900th of a degree of
  // latitude is about 120 metres, the draws shift each point by up to about 20, and five decimals
  // are exact to about a metre.
  return Array.from({ length: 12 }, (_, step) => ({
    lat: Number((latitude + Math.sin(step / 2) / 900 + chance.below(20) / 100_000).toFixed(5)),
    lng: Number((longitude + Math.cos(step / 2) / 600 + chance.below(20) / 100_000).toFixed(5)),
  }))
}
