import { fields } from '@/shared/questions/formFields'
import type {
  FieldId,
  FieldRecord,
  FieldsetId,
  IncidentConfiguration,
  TabRecord,
} from '../model/configuration'

const PAGE_BREAK = 0

/** One page of the form; in a dynamic fieldset its fields are questions. */
export interface ReportPageEntry {
  /** Names the page for as long as the form is open. */
  key: string
  fields: FieldId[]
  field_group_title: string
  fieldSetId: FieldsetId
  fieldsType: 'static' | 'dynamic'
  parent_tab_id: string
}

export interface ReportTabEntry {
  id: string
  name: string
  fieldSet: FieldsetId[]
}

export interface Layout {
  pages: ReportPageEntry[]
  tabs: ReportTabEntry[]
  /** What the organisation says about each static field. */
  fields: Record<FieldId, FieldRecord | undefined>
}

/** Cuts the configured form into pages. */
export function layOut({ incident_tabs }: IncidentConfiguration): Layout {
  const layout: Layout = { pages: [], tabs: [], fields: {} }
  for (const tabId of incident_tabs?.incident_report_tabs_sequence ?? []) {
    const tab = incident_tabs![tabId] as TabRecord | undefined
    // One that the organisation has put away may still be named.
    if (!tab) continue
    const fieldSet: FieldsetId[] = []
    for (const id of tab.fieldset_sequence ?? []) {
      const fieldset = tab.fieldset?.[id]
      if (!fieldset?.field_sequence) continue
      const { type, fieldset_name } = fieldset.config
      const pages = cutPages(fieldset.field_sequence.map(Number))
      if (pages.length) fieldSet.push(String(id))
      if (type === 'static') Object.assign(layout.fields, fieldset.fields)
      layout.pages.push(
        ...pages.map((fields, position) => ({
          key: `${id}/${position}`,
          fields,
          field_group_title: (type === 'static' ? fieldset_name : fieldset.grp_title) ?? '',
          fieldSetId: String(id),
          fieldsType: type,
          parent_tab_id: String(tabId),
        })),
      )
    }
    layout.tabs.push({ id: String(tabId), name: tab.config.name ?? '', fieldSet })
  }
  const last = layout.pages.at(-1)
  if (last && !layout.pages.some(isThankYou)) layout.pages.push({ ...last, ...thankYou })
  return layout
}

/** Whoever submits a report is told its number, also where the organisation left that page out. */
const thankYou: Omit<ReportPageEntry, 'parent_tab_id'> = {
  key: 'thank you',
  fields: [fields.thankYou],
  field_group_title: 'Thank you',
  fieldSetId: 'thank you',
  fieldsType: 'static',
}

function cutPages(sequence: FieldId[]): FieldId[][] {
  const pages: FieldId[][] = [[]]
  for (const field of sequence) {
    if (field === PAGE_BREAK) pages.push([])
    else pages.at(-1)!.push(field)
  }
  return pages.filter((fields) => fields.length)
}

/** Whether a page asks one of the form's own fields. */
export const hasField = ({ fieldsType, fields }: ReportPageEntry, field: FieldId) =>
  fieldsType === 'static' && fields.includes(field)

/** Names a field within the form: a question may have the number of another field. */
export const nameOf = ({ fieldsType }: ReportPageEntry, field: FieldId) => `${fieldsType} ${field}`

export const isThankYou = (page: ReportPageEntry) =>
  page.fieldsType === 'static' && page.fields[0] === fields.thankYou
