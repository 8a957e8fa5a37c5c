/*
 * Prints the part of an incident's document that tells what happened: description, answers by
 * group, timetable, goods and equipment. Nothing is returned; each function writes on the Paper
 * that it is given, so the order of calls is the order on the page. The two helpers for drawings
 * and later changes also serve the signature beneath the whole report.
 */
import { listOf } from '../../../src/core/compare'
import { shownTime } from '../../../src/core/dates'
import { hoursOf } from '../../../src/shared/questions/timetable'
import type { Grid, GridCell } from '../../../src/shared/questions/question'
import type { ChangeSince } from '../../../src/shared/records/trail/trail'
import type { AnswerRow, IncidentDetailRecord } from '../../../src/shared/registers/incidents/details'
import { answersOf, givenAnswer } from '../../../src/shared/registers/incidents/told/answers'
import {
  equipmentOf,
  goodsColumns,
  goodsTotals,
  type Product,
} from '../../../src/shared/registers/incidents/told/goods'
import type { Wording } from '../../../src/shared/registers/incidents/told/wording'
import { rowsOf, textOf } from '../../../src/shared/questions/grid/gridQuestion'
import type { Fact, Paper } from '../../pdf/paper'
import { line, linesOf, text } from './words'

/** A drawing as its address has it. */
export function drawingIn(address: unknown): Buffer | undefined {
  // Takes only PNG and JPEG in base64: 'data:image/png;base64,iVBO' gives the bytes of 'iVBO'. For
  // anything else, a missing address included, exec returns null, and the empty list in its place
  // makes drawing undefined instead of throwing.
  const [, drawing] = /^data:image\/(?:png|jpe?g);base64,(.+)$/.exec(String(address ?? '')) ?? []
  return drawing ? Buffer.from(drawing, 'base64') : undefined
}

/** Stands beneath a signature that doesn't stand for all that is told by now. */
export function changedSince(paper: Paper, changes: ChangeSince[] = []): void {
  // One line for each change, and nothing at all when there are none.
  for (const { name, time } of changes)
    paper.paragraph(`Changed since by ${name}, ${shownTime(time)}`, { size: 9, bold: true })
}

/** What happened, as it was told and as questions were answered, and the goods that it was about. */
export function whatHappened(paper: Paper, record: IncidentDetailRecord, words: Wording): void {
  const { label } = words
  const description = text(record.incident_details.description)
  const { groups, timetable } = answersOf(record)
  // The heading needs at least one of the three parts. Goods and equipment don't count, as they
  // bring headings of their own.
  if (description || groups.length || timetable) paper.heading(label('incident', 2729, 'What happened'))
  if (description) paper.paragraph(description)
  // With the default label, a question with the score 4 reads 'question · Score 4'. A score of 0
  // or none never gets the word.
  const scored = (name: string | undefined, score: unknown) =>
    line(' · ', name, score && `${label('incident', 2749, 'Score')} ${score}`)
  for (const { title, score, rows } of groups) {
    if (title) paper.name(scored(title, score))
    answers(paper, rows, (row) => scored(row.question, row.score))
  }
  if (timetable) {
    paper.name(timetable.question ?? '')
    paper.table(
      [
        { label: 'Day', share: 1, value: ({ day }) => day },
        { label: label('app_common', 3485, 'Time'), share: 1, value: hoursOf },
        { label: label('incident', 2734, 'How'), share: 3, value: ({ how }) => how },
      ],
      timetable.days,
    )
  }
  goods(paper, record, words)
}

/** Answers in their order: words and names of files beside each other, tables and drawings by themselves. */
function answers(paper: Paper, rows: AnswerRow[], nameOf: (row: AnswerRow) => string): void {
  // Gathers neighbouring answers so that they are printed as one block. The block must be printed
  // before each table or drawing, or earlier answers would end up below it.
  let facts: Fact[] = []
  const print = () => {
    paper.facts(facts)
    // Starts a new list instead of emptying the old one, which paper has been handed.
    facts = []
  }
  for (const row of rows) {
    const given = givenAnswer(row)
    if (given.shape === 'grid' && row.grid) {
      print()
      paper.name(nameOf(row))
      table(paper, row.grid)
    } else if (given.shape === 'signature' && given.text) {
      // A signature without a drawing doesn't get here; it goes on as an ordinary fact without a
      // value, so its question is still told.
      print()
      paper.name(nameOf(row))
      paper.drawing(drawingIn(given.text))
      changedSince(paper, row.changed_since)
    } else {
      const files = given.files.map(({ name }) => name).join(', ')
      const words = given.shape === 'formattedText' ? linesOf(given.text ?? '') : given.text
      facts.push({ label: nameOf(row), value: given.shape === 'files' ? files : words })
    }
  }
  // Answers after the last table or drawing are still waiting, and would be lost without this
  // call.
  print()
}

const table = (paper: Paper, grid: Grid) =>
  paper.table(
    grid.columns.map(({ template_column_name }, index) => ({
      label: template_column_name,
      share: 1,
      // A row may have fewer cells than the grid has columns. The test leaves such a place empty
      // and keeps textOf from being called without a cell.
      value: (row: GridCell[]) => row[index] && textOf(row[index]),
    })),
    rowsOf(grid),
  )

/** How wide the columns of goods are beside each other. */
const shares: Record<string, number> = { name: 3, product_type: 2, recovered: 2 }

function goods(paper: Paper, record: IncidentDetailRecord, words: Wording): void {
  const { label } = words
  const products = listOf(record.linked_products?.products)
  if (products.length) {
    paper.heading(label('incident', 2433, 'Goods'))
    // Columns that shares doesn't name get 1.2, so the name, at 3, is two and a half times as wide
    // as those.
    paper.table(
      goodsColumns(products, words).map((column) => ({
        label: column.label,
        share: shares[column.name] ?? 1.2,
        number: column.number,
        value: (product: Product) => text(column.value(product)),
      })),
      products,
    )
    // The exclamation mark holds because products were found above, so linked_products exists. A
    // quantity of 3 worth 45 reads '3 (45)'.
    paper.facts(
      goodsTotals(record.linked_products!, words).map(({ name, quantity, value }) => ({
        label: name,
        value: `${quantity} (${value})`,
      })),
    )
  }
  const equipment = equipmentOf(record, words)
  // Reached with or without goods, since the part above is skipped rather than left by a return.
  if (!equipment.length) return
  paper.heading(label('incident', 2784, 'Equipment'))
  paper.facts(equipment.map(({ title, text, status }) => ({ label: title, value: line('\n', text, status) })))
}
