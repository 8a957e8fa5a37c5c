/** A part of a query; one without a member asks nothing. */
export type SearchClause = Record<string, object>

/** What must hold, of what at least one must, and what must not. */
export type Lists<Entry> = Record<'should' | 'must' | 'must_not', Entry[]>

interface Bool extends Partial<Lists<SearchClause>> {
  minimum_should_match?: 1
}

/** A query of the search engine; for incidents its lists lie one level deeper than for tasks. */
export interface SearchQuery {
  query?: { constant_score?: { filter?: { bool?: Bool | { must: { bool: Bool } } } } }
}

/** The query that asks for what is in the lists. */
export function queryOf({ should, must, must_not }: Lists<SearchClause>, isDeeper: boolean): SearchQuery {
  const lists = { should, must, must_not }
  // Beside something that must hold the engine would take alternatives for mere wishes.
  const bool = should.length && must.length ? { ...lists, minimum_should_match: 1 as const } : lists
  return { query: { constant_score: { filter: { bool: isDeeper ? { must: { bool } } : bool } } } }
}

/** The lists of a query and how deep they lie; a query from elsewhere may lack any of them. */
export function readQuery({ query }: SearchQuery): { lists: Lists<SearchClause>; isDeeper: boolean } {
  const bool = query?.constant_score?.filter?.bool ?? { must: { bool: {} } }
  const deeper = bool.must && 'bool' in bool.must ? bool.must.bool : undefined
  const { should = [], must = [], must_not = [] } = deeper ?? (bool as Bool)
  return { lists: { should, must, must_not }, isDeeper: !!deeper }
}

/** The same query for fewer records: those of a category, or of the part of all that a list shows. */
export function narrowed(
  query: SearchQuery,
  { must = [], must_not = [] }: Partial<Lists<SearchClause>>,
): SearchQuery {
  const { lists, isDeeper } = readQuery(query)
  return queryOf(
    {
      ...lists,
      must: [...missing(lists.must, must), ...lists.must],
      must_not: [...missing(lists.must_not, must_not), ...lists.must_not],
    },
    isDeeper,
  )
}

function missing(known: SearchClause[], wanted: SearchClause[]): SearchClause[] {
  const texts = known.map((clause) => JSON.stringify(clause))
  return wanted.filter((clause) => !texts.includes(JSON.stringify(clause)))
}
