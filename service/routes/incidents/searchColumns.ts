/*
 * Lists the columns that the search form for incidents offers, each with its comparisons and,
 * where the choice is short enough to send along, its values. The values come from fixed lists or
 * from tables of the user's organisation, and are gathered first. Categories and the offender's
 * date of birth depend on what the user may view. The column names must match those by which the
 * search looks up its fields.
 */
import { modules } from '../../../src/core/modules'
import { allows } from '../../../src/core/permissions'
import type { SearchColumn, SearchValue } from '../../../src/shared/search/query/builderQuery'
import { apostrophes } from '../../../src/shared/questions/question'
import { categoriesOf } from '../../data/categories'
import { incidentStatuses, priorities, severities } from '../../data/fixed/choices'
import { categoryPermission } from '../../rights'
import { comparisons, searchColumn, type ColumnEntry } from '../../search'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { questionsInLists } from '../configuration/columns'

/**
 * Keys of an object are text, so they are turned back into the numbers that are used as ids.
 */
const listed = (texts: Record<string, string>): SearchValue[] =>
  Object.entries(texts).map(([id, label]) => ({ id: Number(id), label }))

/** By what people search for incidents. Venues and staff are chosen from their directories, which may be long. */
export function searchColumns(store: Store, user: SignedIn): SearchColumn[] {
  // The table's name goes into the SQL as it stands and must come from code; the organisation is
  // bound as a value. Sorting by id as well keeps equal names in a steady order.
  const named = (table: string) =>
    store.all<SearchValue & Record<string, never>>(
      `SELECT id, name AS label FROM ${table} WHERE org_id = ? ORDER BY label, id`,
      [user.organisation],
    )
  // Permission is asked for each category by itself, so two people of one organisation may get
  // different lists.
  const categories = categoriesOf(store, user.organisation)
    .filter(({ pk_incident_category: id }) => allows(categoryPermission(user, id), 'view'))
    .map(({ pk_incident_category: id, name: label }) => ({ id, label }))
  const statuses = incidentStatuses.map(({ id_it: id, name_it: label }) => ({ id, label }))
  const questions = questionsInLists(store, user).map(
    ({ question_id: id, question_title, questionoptions }) => {
      // Options are kept as JSON text. An empty list has the length 0, and spreading that adds
      // nothing, so questions answered freely have no options key at all.
      const options = (JSON.parse(questionoptions) as string[]).map(apostrophes)
      return { id, label: apostrophes(question_title), ...(options.length && { options }) }
    },
  )
  // Some columns stand here twice under different labels, such as incidentDate for a single date
  // and for a range, so the column name alone doesn't tell entries apart. Those that end after the
  // comparisons carry no values.
  const columns: ColumnEntry[] = [
    ['Status', 'incidentStatusId', 2, comparisons.choice, statuses],
    ['Venue', 'siteId', 2, comparisons.choice],
    ['Date', 'incidentDate', 3, comparisons.order],
    ['Date range', 'incidentDate', 4, ['between']],
    ['Category', 'incidentCategoryId', 2, comparisons.choice, categories],
    ['Type', 'incidentTypeId', 2, comparisons.choice, named('types')],
    ['Outcome', 'incidentOutcomeId', 2, comparisons.choice, named('outcomes')],
    ['Reported by', 'incidentReporterId', 2, comparisons.choice],
    ['Priority', 'incidentPriorityId', 2, comparisons.choice, listed(priorities)],
    ['Severity', 'incidentSeverityId', 2, comparisons.choice, listed(severities)],
    ['Reference', 'incidentReference', 1, comparisons.text],
    ['Score', 'incidentScore', 1, comparisons.number],
    ['Organisation', 'organisationId', 2, comparisons.choice, named('companies')],
    ['Venue name', 'siteName', 1, ['contains']],
    ['Where in the venue the goods were', 'products', 8, ['=='], named('areas')],
    ['Offender’s date of birth', 'offenderDob', 3, ['==', '>=', '<=', '>', '<']],
    ['Answer to', 'customQuestionIncluded', 5, ['=='], questions],
    ['Question', 'customQuestionIncluded', 6, comparisons.choice, questions],
  ]
  // The same permission decides in the search itself whether this field exists, so the two must
  // change together.
  return columns
    .filter(([, column]) => column !== 'offenderDob' || user.may(modules.offender, 'view'))
    .map(searchColumn)
}
