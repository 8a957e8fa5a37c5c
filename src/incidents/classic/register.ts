import { reactive } from 'vue'
import type { Id } from '@/core/ids'
import { label } from '@/core/labels'
import { modules } from '@/core/modules'
import {
  IncidentReport,
  type ListedStatus,
  type ListQuery,
} from '@/shared/registers/incidents/incidentReport'
import { incidentFormAddress, recordAddress, type ListPart } from '@/shared/application/navigation/modules'
import { noneFound } from '@/shared/records/pages'
import type { Register } from '@/shared/records/register'
import type { SearchQuery } from '@/shared/search/engine/query'
import type { Column } from '@/ui/columns'
import { viewport } from '@/ui/viewport'
import { formFor, headingOf, idleFilters } from '../category'
import { findIncidents, listIncidents, partQuery, withinPart } from './requests'
import { incidentRow, isDraftName, type IncidentRow } from './rows'

/** Asks for the statuses until they have come once. */
function statusList() {
  let asked: Promise<ListedStatus[]> | undefined
  return (type: ListQuery) =>
    (asked ??= IncidentReport.getIncidentReportStatus(type).catch((failure) => {
      asked = undefined
      throw failure
    }))
}

const isPart = (part: ListPart) => !!Object.keys(partQuery(part)).length

/**
 * The incidents of all categories or one, page by page; or one's own, one's drafts and those of a colleague or venue.
 * While there is a query it shows what that finds.
 */
export function incidentRegister(
  category: Id | undefined,
  query: () => SearchQuery | undefined,
): Register<IncidentRow> {
  const { title, status } = headingOf(category)
  const form = formFor(category)
  const statuses = statusList()
  const shown = reactive({ scores: false, drafts: false })

  const columns = (): Column<IncidentRow>[] => {
    const searched = !query()
    const score = {
      name: 'score',
      label: label('incident', 2749, 'Score'),
      sorts: ['scoreOrder'],
      number: true,
    }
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
      ...(shown.scores ? [score] : []),
    ]
  }

  return {
    role: 'incidentReport',
    title,
    add: form ? { title: label('app_common', 3360, 'Add New Incident'), path: form } : undefined,
    family: 'incident',
    without: idleFilters(category),
    // A draft may have no place yet.
    isEverywhere: isPart,
    rowKey: 'inc_id',
    address: ({ inc_id, isDraft }) =>
      isDraft ? incidentFormAddress(inc_id) : recordAddress(modules.incidentReport, inc_id)!,
    async load(asked, at, signal) {
      const wanted = query()
      const known = statuses(partQuery(asked.part))
      const find = async (all: SearchQuery) => {
        if (!isPart(asked.part)) return findIncidents(all, at, signal)
        const draft = (await known).find(({ name_it }) => isDraftName(name_it))
        return findIncidents(withinPart(all, asked.part, draft?.id_it), at, signal)
      }
      try {
        const [{ rows, scores, drafts, ...around }, colours] = await Promise.all([
          wanted ? find(wanted) : listIncidents(category, asked, at, signal),
          // Rows without their colours can be read all the same.
          known.catch(() => []),
        ])
        // A page of what was found may have no score to show, and the next one some.
        Object.assign(shown, { scores: scores || (!!wanted && shown.scores), drafts })
        return { ...around, rows: rows.map((row) => incidentRow(row, colours)) }
      } catch (failure) {
        return noneFound(failure)
      }
    },
    get columns() {
      // Drafts stay in the order in which they were written.
      return shown.drafts ? columns().map((column) => ({ ...column, sorts: undefined })) : columns()
    },
    words: 'Reference, title, type, venue, reporter',
    none(_tab, part = {}) {
      const { myincident, mydraft } = partQuery(part)
      if (myincident || mydraft) return 'None of your own incidents fits this.'
      return label('incident', query() ? 2763 : 2765, 'Nothing fits this.')
    },
    parts: { myincident: `${title} (My Incidents)`, mydraft: `${title} (Drafts Incidents)` },
    notes: {},
    bookmarks: 'incident',
    // Nobody picks such files on a phone.
    get imports() {
      return viewport.wide ? (['Incident', 'Product_Stock'] as const) : undefined
    },
    get found() {
      return !!query()
    },
  }
}
