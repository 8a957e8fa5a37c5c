/*
 * Checks the points and percentages worked out from incident answers against the service's own
 * store of questions. The expected shares are rounded: 1 of 3 gives 33, 3 of 10 gives 30, and a
 * missing score gives no points at all.
 */
import { beforeAll, expect, test } from 'vitest'
import { service, signIn } from '../../../tests/support/service'
import type { IncidentListRow } from './list'
import { pointsOf } from './points'

const [FIRST_AID_BOX, BEHAVIOUR, OWN_WORDS] = [5811, 5201, 5805]

beforeAll(() => signIn())

test.each([
  [1, [[FIRST_AID_BOX, 'Something is missing']], { incidentScoreOutOff: 3, incidentScorePercentage: 33 }],
  [
    3,
    [
      [FIRST_AID_BOX, 'There is none'],
      [BEHAVIOUR, 'Drank or took drugs, Begged'],
      [OWN_WORDS, 'Mara'],
    ],
    { incidentScoreOutOff: 10, incidentScorePercentage: 30 },
  ],
  [null, [[OWN_WORDS, 'Mara']], {}],
])('%s points for %j are %j', (score, answers, points) => {
  const custom_questions = answers.map(([question_id, answer]) => ({ question_id, answer }))
  // Only the score and the answers are read, so the rest of the row may be missing.
  const row = { score, custom_questions } as Partial<IncidentListRow> as IncidentListRow
  expect(pointsOf(service.store, [row])(row)).toEqual(points)
})
