/*
 * Sorts the answers given about an incident into groups, one for a part of the form. Questions,
 * parts and files are loaded once, and the answers come from the report or, if it has none, from
 * storage. An answer becomes a row or drops out in rowOf, and add collects the rows in a map that
 * both loops share. The groups are then put in the form's order, with the timetables behind them
 * as entries of their own.
 */
import { apostrophes } from '../../../../src/shared/questions/question'
import { questionTypes } from '../../../../src/shared/questions/questionTypes'
import type { DynamicAnswerEntry, DynamicAnswerGroup } from '../../../../src/shared/questions/answers'
import type { AnswerRow } from '../../../../src/shared/registers/incidents/details'
import { PAGE_BREAK } from '../../../data/questions/fieldset'
import { storedAnswers } from '../../reports/handOut'
import { ownAnswers } from '../../reports/ownAnswers'
import { questionsOf, wordsOf, type KnownQuestion } from '../../reports/questions'
import { addressOf, isPicture, ownFilesOf, type IncidentFile } from '../../reports/files'
import { beneath, signedAnswersOf } from '../../reports/signedAnswers'
import type { Store } from '../../../store'
import type { DetailPart } from '../details'

/** The parts of the form in their order, by the questions that they ask. */
const partsOf = (store: Store, organisation: number) =>
  new Map(
    store
      .all<{ id: number; title: string; question: number }>(
        `SELECT part.value AS id, fieldset -> 'config' ->> 'fieldset_name' AS title, field.value AS question
         FROM (
           SELECT part.value, tab.value -> ('$.fieldset."' || part.value || '"') AS fieldset
           FROM incident_configuration, json_each(record -> 'incident_tabs') AS tab,
             json_each(tab.value -> 'fieldset_sequence') AS part
           WHERE org_id = ? AND tab.type = 'object'
         ) AS part, json_each(fieldset -> 'field_sequence') AS field
         WHERE field.value <> ${PAGE_BREAK}`,
        [organisation],
      )
      .map((part) => [part.question, part]),
  )

/**
 * Gives undefined for an answer whose question is unknown or that has nothing to show, so callers
 * must drop it.
 */
function rowOf(
  entry: DynamicAnswerEntry,
  question: KnownQuestion | undefined,
  files: IncidentFile[],
  origin: string,
): AnswerRow | undefined {
  const { answer, score, fileid, grid: kept, ragNotes } = entry
  // A grid stands on the entry itself or inside its answer. The check for an object comes before
  // `in`, which throws on plain text.
  const grid = kept ?? (answer && typeof answer === 'object' && 'grid' in answer ? answer.grid : undefined)
  // Ids are compared as text, and one without a file among the incident's own is left out.
  const multi = (fileid ?? []).flatMap((id) => {
    const file = files.find(({ temporary_id }) => temporary_id === String(id))
    if (!file) return []
    const url = addressOf(file, origin)
    return [{ file_name: file.name, url, ...(isPicture(file) && { icon: url }) }]
  })
  if (!question) return undefined
  const words = grid ? '' : wordsOf(question, entry)
  // Options are kept as JSON text, so '[]' means none. Words of a question with options go through
  // apostrophes, others stay as wordsOf gives them.
  const offers = (question.options ?? '[]') !== '[]'
  if (!grid && !multi.length && !words) return undefined
  return {
    question: apostrophes(question.title),
    question_type: question.type,
    answer: [offers ? apostrophes(words) : words, ragNotes].filter(Boolean).join(', '),
    score: Number(score) || null,
    ...(multi.length && { multi }),
    ...(grid && { grid }),
  }
}

/** Pages know the weekly timetable by this number. */
const TIMETABLE = 203

/** The answers of the timetable, which is one question whose answer is a list of days. */
const timetables = (questions: Map<number, KnownQuestion>, given: DynamicAnswerGroup[]) =>
  given
    .flatMap(({ answer = [] }) => answer)
    .filter(({ question_id }) => questions.get(question_id)?.type === questionTypes.timetable)
    .map(({ question_id, answer }) => ({
      question_id: TIMETABLE,
      question: apostrophes(questions.get(question_id)!.title),
      question_type: questionTypes.timetable,
      answer,
    }))

/** What was asked about it and what people said, by the parts of the form. */
const answers: DetailPart = ({ store, user, incident, report, origin }) => {
  const questions = questionsOf(store, user.organisation)
  const parts = partsOf(store, user.organisation)
  const files = ownFilesOf(store, incident.id)
  const groups = new Map<number, { title: string; score: number; rows: AnswerRow[] }>()
  // An empty list in the report still counts as sent; storage is asked only when the member is
  // null or missing.
  const given: DynamicAnswerGroup[] = report.dynamicQues ?? storedAnswers(store, incident.id)
  function add(question: number, rows: AnswerRow[]): void {
    const part = parts.get(question)
    // A question outside the form's parts gets a group under its own id, without a title, which
    // makes `group` false below.
    const id = part?.id ?? question
    const group = groups.get(id) ?? { title: part?.title ?? '', score: 0, rows: [] }
    group.rows.push(...rows)
    group.score += rows.reduce((sum, { score }) => sum + Number(score ?? 0), 0)
    // A part whose answers all dropped out is not stored, so no empty group is shown.
    if (group.rows.length) groups.set(id, group)
  }
  for (const { parentQuestioId: parent, answer = [] } of given) {
    const rows = answer.flatMap(
      (entry) => rowOf(entry, questions.get(entry.question_id), files, origin) ?? [],
    )
    // Map keys are compared strictly: the text '12' would not find the number 12.
    add(Number(parent), rows)
  }
  for (const { step, ...row } of ownAnswers(report)) {
    add(step, [{ ...row, question_type: questionTypes.line }])
  }
  const signed = signedAnswersOf(incident)
  // A part's id stands here once for each of its questions, and indexOf takes the first. With [7,
  // 7, 9], part 7 gets 0, part 9 gets 2, and an id outside the form gets -1 and comes first.
  const order = [...parts.values()].map(({ id }) => id)
  return {
    dyn_question_answer_group: true,
    dyn_question_answer: [
      ...[...groups]
        .sort(([a], [b]) => order.indexOf(a) - order.indexOf(b))
        .map(([id, { title, score, rows }]) => ({
          question_id: id,
          group: !!title,
          group_id: id,
          group_title: title,
          score: score || null,
          answer: rows.map((row, fieldSortIndex) => ({
            ...row,
            ...beneath(signed, id, row),
            fieldSortIndex,
          })),
        })),
      ...timetables(questions, given),
    ],
  }
}
export default answers
