import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { classification } from './classification'

/** The types that can be reported in a few taps, with those of their outcomes that have a group of questions. */
export function quickAddTypes(store: Store, user: SignedIn) {
  const { category: categories, outcome: outcomes, type: types } = classification(store, user)
  const groups = questionGroups(store, user.organisation)
  return types
    .map((type) => ({
      type_id: type.id_it,
      type_name: type.name_it,
      icon: type.app_icon_it,
      outcome: categories
        .filter(({ pk_incident_category }) => type.catId.includes(pk_incident_category))
        .flatMap(({ pk_incident_category: id, name, access_permission, outcomeId }) =>
          outcomeId
            .filter((outcome) => groups.has(`${outcome}/${type.id_it}`))
            .map((outcome) => ({
              id: outcome,
              name: outcomes.find(({ id_otc }) => id_otc === outcome)?.name_otc,
              additional_comment: 1,
              category: { id, name, access_permission },
              question_group: { id: groups.get(`${outcome}/${type.id_it}`) },
            })),
        ),
    }))
    .filter(({ outcome }) => outcome.length)
}

/** The outcomes in `keyseq` that a question belongs to, each with its types under its own number. */
type Belongs = { keyseq: [number[]] } & Record<number, number[]>

/** The group of questions by outcome and type. */
function questionGroups(store: Store, organisation: number): Map<string, number> {
  const questions = store.all<{ belongs: string; question_group: number }>(
    `SELECT record ->> 'questionOutcomes' AS belongs, record ->> 'question_grp_id' AS question_group FROM questions
     WHERE org_id = ? AND question_group <> 0 ORDER BY position`,
    [organisation],
  )
  const groups = new Map<string, number>()
  for (const { belongs, question_group } of questions) {
    const { keyseq, ...types } = JSON.parse(belongs) as Belongs
    for (const outcome of keyseq[0]) {
      for (const type of types[outcome] ?? []) groups.set(`${outcome}/${type}`, question_group)
    }
  }
  return groups
}
