import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

/** Title, path, kind of data and width of the columns that every list of incidents has. */
const fixed: [title: string, path: string, datatype: string, width: number, hidden?: boolean][] = [
  ['Reference', 'reference', 'reference', 102],
  ['Date', 'date', 'date', 144],
  ['Category', 'category', 'set', 150, true],
  ['Type', 'type', 'set', 161],
  ['Outcome', 'outcome', 'set', 160],
  ['Venue', 'venues', 'set', 175],
  ['Reported by', 'reportedBy', 'set', 115],
  ['Status', 'status', 'set', 97],
  ['Priority', 'priority', 'set', 86],
  ['Severity', 'severity', 'set', 95, true],
  ['Score', 'score', 'number', 90, true],
  ['Organisation', 'organisation', 'set', 160, true],
  ['Item', 'item', 'set', 140, true],
  ['Where in the venue', 'productLocation', 'set', 150, true],
  ['Notes', 'comments', 'count', 80],
]

/** Kinds of questions whose answers fit into a column. */
const answered = [1, 2, 3, 4, 5, 6, 10, 11, 12, 16]

interface Question {
  question_id: number
  question_title: string
  question_type: number
  questionoptions: string
  questionIncidentCategory: string
}

/** The questions whose answers lists can show and search. */
export const questionsInLists = (store: Store, user: SignedIn): Question[] =>
  store
    .all<{ record: string }>('SELECT record FROM questions WHERE org_id = ? ORDER BY position', [
      user.organisation,
    ])
    .map(({ record }) => JSON.parse(record) as Question)
    .filter(({ question_type }) => answered.includes(Number(question_type)))

/** The columns in which incidents can be listed: the fixed ones, then one hidden column for each question. */
export function incidentColumns(store: Store, user: SignedIn) {
  return [
    ...fixed.map(([title, path, datatype, width, hidden = false], index) => ({
      title,
      field: { type: 'static', id: index + 1, path },
      datatype,
      width,
      hidden,
      filterable: true,
      options: [],
    })),
    ...questionsInLists(store, user).map(({ question_id, question_title, questionIncidentCategory }) => ({
      title: question_title,
      field: {
        type: 'dynamic',
        id: question_id,
        question_id,
        answerPath: 'answer',
        category: questionIncidentCategory.split(',').filter(Boolean),
      },
      datatype: 'string',
      width: 160,
      hidden: true,
      filterable: true,
      options: [],
    })),
  ]
}
