/*
 * Runs the SQL that searchClause makes against three jobs in an in-memory table and compares the
 * ids it finds. A case names only the lists it needs; the others are filled in empty, and queryOf
 * wraps them at both depths, which must find the same jobs.
 */
import { expect, test } from 'vitest'
import type { HVLCondition } from '../src/shared/search/conditions/conditions'
import { queryOf, type Lists, type SearchClause } from '../src/shared/search/engine/query'
import { number, where, type ListFields } from './conditions'
import { searchClause } from './search'
import { Store } from './store'

const store = new Store(':memory:')
store.execute(
  'CREATE TABLE jobs (id INTEGER PRIMARY KEY, title TEXT, length INTEGER, seven TEXT, eight TEXT)',
)
// Job 3 leaves `eight` NULL. Under must_not, asked(8) still keeps it, because the clause turns
// NULL into 0 before NOT.
for (const job of [
  { id: 1, title: 'Exits', length: 30, seven: 'Yes', eight: 'No' },
  { id: 2, title: 'Lamps', length: 60, seven: 'No', eight: 'Yes' },
  { id: 3, title: 'Alarms', length: 90, seven: 'No' },
])
  store.insert('jobs', job)

const fields: ListFields = {
  title: 'title',
  length: number('length'),
  // A question and its answer arrive as one condition whose value is a list of tests, keyed by the
  // question's number.
  answers: ({ value }: HVLCondition) =>
    where(value as HVLCondition[], { 7: { column: 'seven' }, 8: { column: 'eight' } }),
}

const match = (key: string, value: string | number) => ({ match: { [key]: value } })
/**
 * Followed directly by `no`, this asks for that answer; alone, it asks for any answer.
 */
const asked = (question: number) => match('answers.question_id', question)
const no = match('answers.answer', 'No')
const short = { range: { length: { lt: 90 } } }

test.each<[Partial<Lists<SearchClause>>, ids: number[]]>([
  [{}, [1, 2, 3]],
  [{ must: [{}] }, [1, 2, 3]],
  [{ must: [short, match('title', 'Exits')] }, [1]],
  [{ must: [asked(7), no] }, [2, 3]],
  [{ must: [asked(7), no, asked(8)] }, [2]],
  [{ must: [short], should: [match('title', 'Alarms')] }, []],
  [{ should: [{ bool: { must: [asked(8), no] } }, match('title', 'Alarms')] }, [1, 3]],
  [{ must_not: [match('title', 'Exits'), asked(8)] }, [3]],
])('%j finds %j, wherever the lists lie in the query', (some, ids) => {
  const lists = { must: [], should: [], must_not: [], ...some }
  for (const isDeeper of [true, false]) {
    const { sql, values } = searchClause(queryOf(lists, isDeeper), fields)
    const found = store.all<{ id: number }>(`SELECT id FROM jobs WHERE ${sql} ORDER BY id`, values)
    expect(found.map(({ id }) => id)).toEqual(ids)
  }
})
