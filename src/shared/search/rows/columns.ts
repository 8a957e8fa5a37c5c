import { address, constanObject } from '@/core/addresses'
import { checkFeature } from '@/core/config'
import { configuration } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { label } from '@/core/labels'
import { can } from '@/core/rights'
import { dataBaseObj } from '@/core/tables'
import { apostrophes, type QuestionRecord } from '@/shared/questions/question'
import { organisationChoices, regionChoices, venueChoices, yesNo, type Choices } from './choices'
import { fetchJson } from './requests'

/** A column of the staff or venue list. */
export interface ListColumn {
  path: string
  title: string
  /** How it is filtered; a column without can't be. */
  filter?: 'text' | 'set'
  choices?: Choices
  /** Hidden until somebody shows it. */
  hidden?: boolean
  /** The column that opens its row, or shows a flag as a word. */
  shows?: 'title' | 'yesNo'
}

/** The columns of the staff list under the organisation's own names. */
export function staffColumns(): ListColumn[] {
  const staff = (id: number, text: string) => label('staff', id, text)
  const text = { filter: 'text' } as const
  const hidden = { hidden: true } as const
  const flag = { filter: 'set', choices: yesNo, shows: 'yesNo' } as const
  return [
    { path: 'staff_name', title: staff(2121, 'NAME'), ...text, shows: 'title' },
    { path: 'email', title: staff(50, 'EMAIL'), ...text },
    { path: 'user_reference', title: staff(2224, 'USER REFERENCE'), ...text },
    { path: 'active', title: staff(2133, 'ACTIVE'), ...flag },
    { path: 'keyholder', title: 'Keyholder', ...flag },
    { path: 'venue_name', title: staff(2522, 'VENUE'), filter: 'set', choices: venueChoices, ...hidden },
    { path: 'region_name', title: staff(2211, 'REGION'), filter: 'set', choices: regionChoices, ...hidden },
    {
      path: 'organisation_name',
      title: staff(38, 'ORGANISATION'),
      filter: 'set',
      choices: organisationChoices,
      ...hidden,
    },
    { path: 'work_mobile', title: 'Work mobile', ...text, ...hidden },
    { path: 'personal_mobile', title: staff(2251, 'PERSONAL MOBILE'), ...text, ...hidden },
    { path: 'home_number', title: 'Home number', ...text, ...hidden },
    { path: 'work_extension', title: staff(2303, 'WORK EXTENSION'), ...text, ...hidden },
  ]
}

/** The staff list shows names but filters by ids. */
export const staffFilteredBy = {
  organisation_name: 'organisation_id',
  venue_name: 'linked_venues',
  region_name: 'region_id',
}

/** Labels of the venue screens, by id. Each has a second name for its field, which is the one that the list shows. */
export type VenueLabels = Record<string, { lable_name?: string; display_name?: string }>

/** The columns of the venue list under the organisation's own names. */
export function venueColumns(
  labels: VenueLabels | undefined = configuration.get('AllFieldLabels')?.venue,
): ListColumn[] {
  const titled = (id: number, text: string) => labels?.[id]?.display_name || label('venue', id, text)
  const text = { filter: 'text' } as const
  const hidden = { hidden: true } as const
  return [
    { path: 'name', title: titled(1, 'Name'), ...text, shows: 'title' },
    { path: 'venue_code', title: titled(2162, 'Site Code'), ...text },
    { path: 'venue_site_number', title: titled(2163, 'Site Number'), ...text },
    { path: 'name_rgs', title: titled(12, 'Region') },
    { path: 'org_name', title: titled(40, 'Organisation') },
    { path: 'telephone', title: titled(6, 'Telephone'), ...text, ...hidden },
    { path: 'address1', title: titled(2168, 'Address 1'), ...text, ...hidden },
    { path: 'address2', title: titled(2169, 'Address 2'), ...text, ...hidden },
    { path: 'address3', title: titled(2170, 'Address 3'), ...text, ...hidden },
    { path: 'city', title: titled(10, 'Town/City'), ...text, ...hidden },
    { path: 'postcode', title: titled(2171, 'Postcode'), ...text, ...hidden },
  ]
}

/** A column of the incident list, as the server configures it or made from a question. */
export interface IncidentColumnDefinition {
  title: string
  field: {
    type: 'static' | 'dynamic'
    path: string
    /** Names the column in a stored order. */
    id?: Id
    question_id?: Id
    /** The field of the answer that is shown. */
    answerPath?: string
    /** The categories of incidents that have the column; a static column belongs to all. */
    category?: string[]
  }
  dataType: string
  width?: number
  sortable?: boolean
  filterable?: boolean
  hidden?: boolean
  options?: { id: Id; label: string }[]
  detail?: QuestionRecord
}

interface ServerColumn extends Omit<IncidentColumnDefinition, 'dataType' | 'options'> {
  datatype: string
  options?: { key: Id; label: string }[]
}

/** The columns that the server configured for the incident list. */
export async function getIncidentColumnDefination(signal?: AbortSignal): Promise<IncidentColumnDefinition[]> {
  const url = address(constanObject.CONFIGURATION, 'incident-report', { type: 'aggrid' })
  const configured = await fetchJson<ServerColumn[]>(url, signal)
  return configured.map(({ datatype, field, options, ...column }) => ({
    ...column,
    dataType: datatype,
    sortable: false,
    field: field.type === 'dynamic' ? { ...field, path: `custom_questions_${field.question_id}` } : field,
    options: options?.map((option) => ({ ...option, id: option.key })),
  }))
}

/**
 * The columns of the incident list: those that the server configured, and where the deployment wants it one for each
 * question whose answer fits into a cell. The number of notes is for those who may see notes.
 */
export async function incidentColumns(
  configured: IncidentColumnDefinition[] = [],
): Promise<IncidentColumnDefinition[]> {
  const notes = checkFeature('comment-column-in-grid') && can('comms')
  const questions = checkFeature('custom-question-as-columns-in-list')
    ? await dataBaseObj.getDatafromDataBase<QuestionRecord>('dynamicQuestion')
    : []
  const known = new Set(configured.map(({ field }) => String(field.question_id)))
  return [
    ...configured.filter(({ field }) => notes || field.path !== 'comments'),
    ...questions
      .filter(
        ({ question_id, question_type }) => question_type in dataTypes && !known.has(String(question_id)),
      )
      .map(questionColumn),
  ]
}

/** Question types whose answers fit into a cell. */
const dataTypes: Record<string, string> = {
  1: 'string',
  2: 'set',
  3: 'set',
  4: 'set',
  5: 'set',
  6: 'string',
  10: 'string',
  11: 'string',
  12: 'date',
  16: 'string',
}

function questionColumn(question: QuestionRecord): IncidentColumnDefinition {
  const { question_id, question_type, question_title, questionIncidentCategory } = question
  return {
    title: `${question_id} - ${apostrophes(question_title)}`,
    field: {
      type: 'dynamic',
      path: `custom_questions_${question_id}`,
      question_id,
      answerPath: 'answer',
      category: questionIncidentCategory?.split(',').filter(Boolean) ?? [],
    },
    dataType: dataTypes[question_type],
    options: optionTexts(question).map((text) => ({ id: text, label: apostrophes(text) })),
    sortable: false,
    filterable: true,
    hidden: true,
    detail: question,
  }
}

function optionTexts({ questionoptions }: QuestionRecord): string[] {
  try {
    const texts: unknown = JSON.parse(questionoptions ?? '')
    return Array.isArray(texts) ? texts.map(String) : []
  } catch {
    return []
  }
}
