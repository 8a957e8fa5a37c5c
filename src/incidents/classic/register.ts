import { reactive } from 'vue'
import { constanObject } from '@/core/addresses'
import { isOn, listOf } from '@/core/compare'
import { label } from '@/core/labels'
import { webRequestObject } from '@/core/requests'
import { IncidentReport, type ListedStatus, type ListQuery } from '@/shared/incidents/incidentReport'
import { recordAddress, type ListPart } from '@/shared/navigation/modules'
import { modules } from '@/core/modules'
import type { Search } from '@/shared/query/inForce'
import { noneFound, type ListPage, type PageQuery } from '@/shared/records/pages'
import type { Asked, Register } from '@/shared/records/register'
import type { Column } from '@/ui/columns'
import { formFor, headingOf } from '../category'
import { foundRow, incidentRow, type FoundIncident, type IncidentRow } from './rows'

/** A full page may have others behind it. */
const PAGE = 20

/** The lists that an address can ask for by type. */
const types = ['myincident', 'mydraft'] as const

export const typeOf = ({ type }: ListPart) => types.find((one) => one === type)

function queryOf(part: ListPart): ListQuery {
  const { staff, venue } = part
  if (staff) return { staff }
  if (venue) return { venue }
  const type = typeOf(part)
  return type ? { [type]: 1 } : {}
}

interface FoundPage {
  hits: {
    total?: number
    hits?: { _source: FoundIncident }[]
    current_page?: number
    last_page?: number
    prev_page_id?: string | number | null
    next_page_id?: string | number | null
  }
}

/**
 * The incidents of all categories or one, page by page; or one's own, one's drafts and those of a colleague or venue.
 * While a search is in force it shows what that finds.
 */
export function incidentRegister(
  category: string | undefined,
  search: () => Search | undefined,
): Register<IncidentRow> {
  const { title, status, rating } = headingOf(category)
  const form = formFor(category)
  const shown = reactive({ scores: false, drafts: false })

  let statuses: Promise<ListedStatus[]> | undefined
  /** Without them the rows have no colours, which keeps nobody from reading them. */
  const statusesOf = (type: ListQuery) =>
    (statuses ??= IncidentReport.getIncidentReportStatus(type).catch(() => {
      statuses = undefined
      return []
    }))

  async function list({ part, search: words }: Asked, at: PageQuery, signal: AbortSignal) {
    const type = queryOf(part)
    const own = typeOf(part)
    const page = Number(at.page ?? 1)
    const [answer, known] = await Promise.all([
      IncidentReport.getIncidentReportList(
        category ?? 0,
        type,
        page,
        { search: { ...words, ...(category && { by_category: [category] }) }, ...(own && { [own]: 1 }) },
        signal,
      ),
      statusesOf(type),
    ])
    const { data, count, current_page = page, last_page, list_type, enable_score } = answer
    const rows = listOf(data)
    const [current, last] = [Number(current_page), last_page === undefined ? undefined : Number(last_page)]
    shown.scores = isOn(enable_score)
    shown.drafts = list_type === 'draft'
    return {
      rows: rows.map((row) => incidentRow(row, known)),
      next: rows.length >= PAGE && current !== last ? { page: current + 1 } : undefined,
      previous: current > 1 ? { page: current - 1 } : undefined,
      page: current,
      pages: last,
      total: count === undefined ? undefined : Number(count),
    }
  }

  async function find(data: object, at: PageQuery, signal: AbortSignal): Promise<ListPage<IncidentRow>> {
    const [{ hits }, known] = await Promise.all([
      webRequestObject.postRequest<FoundPage>(
        'POST',
        constanObject.advancedSearch,
        { data, ...at },
        'advancedSearch',
        { signal },
      ),
      statusesOf({}),
    ])
    const { prev_page_id: previous, next_page_id: next } = hits
    return {
      rows: listOf(hits.hits).map(({ _source }) => foundRow(_source, known)),
      next: next == null ? undefined : { page: next },
      previous: previous == null ? undefined : { page: previous },
      page: Number(hits.current_page ?? 1),
      pages: hits.last_page,
      total: hits.total,
    }
  }

  const columns = (): Column<IncidentRow>[] => {
    const searched = !search()?.query
    return [
      { name: 'reference', label: label('incident', 9, 'Reference'), sorts: ['reference'], searched },
      { name: 'category', label: label('incident', 2624, 'What happened'), sorts: ['name_otc'], searched },
      {
        name: 'reported_by',
        label: label('incident', 2752, 'Reported by and venue'),
        sorts: ['reported_by', 'venue'],
        searched,
      },
      { name: 'status', label: status, sorts: ['status', 'priority'], searched },
      ...(shown.scores
        ? [{ name: 'score', label: label('incident', 2749, 'Score'), sorts: ['scoreShare'], number: true }]
        : []),
    ]
  }

  return {
    role: 'incidentReport',
    title,
    add: form ? { title: label('app_common', 3360, 'Add New Incident'), path: form } : undefined,
    family: 'incident',
    without: [
      'by_venu_details',
      ...(['priority', 'severity'] as const).filter((one) => one !== rating).map((one) => `by_${one}`),
      ...(category ? ['by_category'] : []),
    ],
    rowKey: 'inc_id',
    address: ({ inc_id, isDraft }) =>
      isDraft
        ? `/incident/${encodeURIComponent(inc_id)}/edit`
        : recordAddress(modules.incidentReport, inc_id)!,
    load(asked, at, signal) {
      const query = search()?.query
      return (query ? find(query, at, signal) : list(asked, at, signal)).catch(noneFound)
    },
    get columns() {
      // Drafts stay in the order in which they were written.
      return shown.drafts ? columns().map((column) => ({ ...column, sorts: undefined })) : columns()
    },
    words: 'Reference, type, venue or reporter',
    none: () => label('incident', search()?.query ? 2763 : 2765, 'Nothing fits this.'),
    parts: { myincident: `${title} (My Incidents)`, mydraft: `${title} (Drafts Incidents)` },
    notes: {},
    bookmarks: 'incident',
    imports: ['Incident', 'Product_Stock'],
    changing: true,
    get found() {
      return !!search()?.query
    },
  }
}
