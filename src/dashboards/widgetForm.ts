import { same } from '@/core/compare'
import { readMoment } from '@/core/dates'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { untilGone } from '@/core/requests'
import { dataBaseObj } from '@/core/tables'
import { exchanged } from '@/shared/forms/aside'
import { Entry } from '@/shared/forms/entries/entry'
import type { Received } from '@/shared/forms/entries/received'
import { apostrophes, type QuestionRecord } from '@/shared/questions/question'
import {
  categoryPickers,
  widgetTypes,
  type DashboardWidget,
  type WidgetChoices,
  type WidgetColumn,
  type WidgetDetail,
  type WidgetFields,
  type WidgetType,
} from '@/shared/widgets/widget'
import { widgetDashboardService as service } from '@/shared/widgets/widgetDashboardService'
import type { SavedForm } from '@/ui/SavingDialog.vue'
import type { Dashboard } from './dashboard'

/** What is chosen, as far as it is; days as "2027-01-31". */
export interface Written {
  type?: WidgetType
  filter?: number
  /** Each with its type: "static_incidentDate". */
  columns: string[]
  records?: number
  category?: Id
  /** Ids of options, staff, venues or questions, or days. */
  specific: Id[]
  from: string
  to: string
  name: string
  format?: number
  refresh?: number
}

export type Step = keyof Omit<Written, 'to'>

/** What each type of widget is made of, in the order in which it is asked. */
const steps: Record<WidgetType, Step[]> = {
  [widgetTypes.list]: ['filter', 'columns', 'records'],
  [widgetTypes.bars]: ['filter', 'category', 'specific', 'from', 'format', 'name', 'refresh'],
  [widgetTypes.pie]: ['filter', 'category', 'specific', 'from', 'name', 'refresh'],
  [widgetTypes.counts]: ['filter', 'category', 'specific', 'from', 'name', 'refresh'],
  [widgetTypes.crossMatch]: ['specific', 'from', 'name', 'refresh'],
}

/** Cross-match compares organisations. */
const ORGANISATIONS = 1

const blank = (): Written => ({ columns: [], specific: [], from: '', to: '', name: '' })

const columnId = ({ type, id }: Pick<WidgetColumn, 'id' | 'type'>) => `${type}_${id}`
const sentDay = (day: string) => readMoment(day)?.format('DD/MM/YYYY') ?? ''
const ownDay = (day: string | null) => readMoment(day)?.format('YYYY-MM-DD') ?? ''

/** A widget that is there, as the form shows it. */
function writtenOf(detail: WidgetDetail): Written {
  const isMatch = same(detail.widget_type, widgetTypes.crossMatch)
  const isByDay = categoryPickers[detail.widget_category ?? ''] === 'dates'
  const specific = isMatch ? detail.cross_match_options : detail.widget_specific.map(({ id }) => id)
  return {
    type: Number(detail.widget_type) as WidgetType,
    filter: isMatch ? undefined : Number(detail.widget_filter),
    columns: detail.columns.map(columnId),
    records: detail.record_count ?? undefined,
    category: isMatch ? undefined : (detail.widget_category ?? undefined),
    specific: isByDay ? specific.map(ownDay) : specific,
    from: ownDay(detail.widget_dateFrom),
    to: ownDay(detail.widget_dateTo),
    name: detail.widget_name,
    format: detail.widget_format_id ?? undefined,
    refresh: detail.widget_refresh,
  }
}

/** What means nothing without the other: a widget counts some options of one category, from one day to another. */
const together: (keyof WidgetFields)[][] = [
  ['widget_type', 'widget_filter', 'columns', 'widget_category', 'widget_category_type', 'widget_specific'],
  ['widget_dateFrom', 'widget_dateTo'],
]

/** What the server gets: only what belongs to the type. */
export function fieldsOf(written: Written, categories: WidgetColumn[], order: number): WidgetFields {
  const type = written.type!
  const { filter = 0, columns, records, category, specific, from, to, name, format, refresh } = written
  if (type === widgetTypes.list) {
    return { widget_type: type, widget_filter: filter, columns, record_count: records, order }
  }
  const isMatch = type === widgetTypes.crossMatch
  const kind = categories.find(({ id }) => same(id, category))?.type
  const isByDay = !isMatch && categoryPickers[category!] === 'dates'
  return {
    widget_type: type,
    widget_filter: isMatch ? 0 : filter,
    widget_category: isMatch ? ORGANISATIONS : category,
    ...(!isMatch && kind && { widget_category_type: kind }),
    widget_specific: isByDay ? specific.map((day) => sentDay(String(day))) : specific,
    widget_dateFrom: sentDay(from),
    widget_dateTo: sentDay(to),
    widget_name: name.trim(),
    ...(type === widgetTypes.bars && { widget_format: format }),
    widget_refresh: refresh,
    order,
  }
}

type Lists = Omit<WidgetChoices, 'options'> & { questions: QuestionRecord[]; detail?: WidgetDetail }

/** A widget while somebody puts it together. Each choice brings the next question. */
export class WidgetForm extends Entry<Written> implements SavedForm {
  readonly changes: boolean
  readonly removed?: string
  readonly title: string
  readonly success: string
  readonly farewell = 'The widget is no longer on this dashboard.'
  readonly about: string
  readonly lists = new Loaded((signal) => this.loadLists(signal))
  /** The columns of the chosen list, or the categories that the chosen records are counted by. */
  readonly offered = new Loaded((signal) => this.loadOffered(signal))
  readonly options = new Loaded((signal) => this.loadOptions(signal))
  written = blank()
  override id?: number

  constructor(
    private readonly dashboard: Dashboard,
    private readonly widget?: DashboardWidget,
  ) {
    super()
    this.id = widget?.id
    this.changes = !!widget
    this.removed = widget && `the widget “${widget.title}” with all that was chosen for it`
    this.title = widget ? 'Edit Widget' : 'Add New Widget'
    this.success = widget ? 'The widget is changed.' : 'The widget is on your dashboard.'
    this.about = `widget ${widget?.id ?? 'new'} of ${dashboard.key}`
  }

  private async loadLists(signal: AbortSignal): Promise<Lists> {
    const [types, filters, recordCounts, refreshIntervals, formats, questions, detail] = await Promise.all([
      service.listDashboardWidgetsTypes(signal),
      service.listDashboardWidgetsFilters(signal),
      service.listDashboardWidgetsRecordCount(signal),
      service.listDashboardWidgetsRefreshFilters(signal),
      service.listDashboardWidgetsFormatFilters(signal),
      dataBaseObj.getDatafromDataBase<QuestionRecord>('dynamicQuestion'),
      this.id === undefined ? undefined : service.getDashboardWidgetsDetails(this.id, signal),
    ])
    const offered = types.filter(({ id }) => id !== widgetTypes.crossMatch || APP_CONFIG.graphqlServiceURL)
    return { types: offered, filters, recordCounts, refreshIntervals, formats, questions, detail }
  }

  private async loadOffered(signal: AbortSignal): Promise<WidgetColumn[]> {
    const { type, filter } = this.written
    if (!type || filter === undefined) return []
    const { family } = this
    if (family === undefined) return []
    return service.listDashboardWidgetsColumns(family, this.id ?? 0, type, signal)
  }

  private async loadOptions(signal: AbortSignal): Promise<WidgetChoices['options']> {
    const { category } = this.written
    if (category === undefined || this.picker) return []
    if (this.offered.value?.find(({ id }) => same(id, category))?.type !== 'dynamic') {
      return service.listDashboardWidgetsOptions(category, signal)
    }
    const question = this.lists.value?.questions.find(({ question_id }) => same(question_id, category))
    return textsOf(question).map((name, place) => ({ id: String(place), name: apostrophes(name) }))
  }

  override async show(): Promise<void> {
    await this.lists.refresh()
    const { value } = this.lists
    if (value) await this.open(value.detail && (async () => writtenOf(value.detail!)))
  }

  private get filter() {
    return this.lists.value?.filters.find(({ id }) => same(id, this.written.filter))
  }

  /** The kind of records that it shows or counts. */
  private get family() {
    return this.filter?.type ?? this.widget?.filter_type
  }

  /** The search that the widget was made with is gone, and no other is chosen yet. The widget goes on with it. */
  get lacksFilter(): boolean {
    return this.written.filter !== undefined && !this.filter && this.steps.includes('filter')
  }

  /** How the options of the chosen category are picked, where there is no list of them. */
  get picker() {
    const { type, category } = this.written
    return type === widgetTypes.crossMatch ? undefined : categoryPickers[category ?? '']
  }

  /** Everything up to the first question that is still open. */
  get steps(): Step[] {
    const all: Step[] = ['type', ...(this.written.type ? steps[this.written.type] : [])]
    const open = all.findIndex((step) => !this.isAnswered(step))
    return open < 0 ? all : all.slice(0, open + 1)
  }

  private isAnswered(step: Step): boolean {
    const answer = this.written[step]
    if (step === 'from') return !!this.written.from && !!this.written.to
    if (Array.isArray(answer)) return answer.length > 0
    return answer !== undefined && String(answer).trim() !== ''
  }

  get ready(): boolean {
    return (
      this.offered.state === 'there' &&
      !!this.written.type &&
      this.steps.length > steps[this.written.type].length &&
      this.isAnswered(this.steps.at(-1)!)
    )
  }

  /** What depends on an answer stays while the same is asked. Otherwise it is as it was with that answer, or begins anew. */
  choose(step: 'type' | 'filter' | 'category', answer: Id): void {
    const { written } = this
    if (same(written[step], answer)) return
    const listed = () => {
      const asked = steps[written.type ?? widgetTypes.bars].find(
        (one) => one === 'columns' || one === 'category',
      )
      return `${asked} of ${this.family}`
    }
    const before = listed()
    const { category, specific, columns } = written
    Object.assign(written, { [step]: answer, specific: [], columns: [] })
    if (step !== 'category') written.category = undefined
    const earlier =
      step === 'category'
        ? exchanged(this.aside, before, [category, answer], { specific, columns })
        : exchanged(this.aside, 'category', [before, listed()], { category, specific, columns })
    Object.assign(written, earlier)
  }

  /** A new one has only arrived when it is on the dashboard, too. */
  protected override async received(key: string): Promise<Received | undefined> {
    const received = await super.received(key)
    return this.dashboard.widgets.some(({ id }) => same(id, received?.id)) ? received : undefined
  }

  async save(): Promise<boolean> {
    const { written, dashboard } = this
    const categories = this.offered.value ?? []
    // The server no longer counts by what this widget was made of.
    if (written.category !== undefined && !categories.some(({ id }) => same(id, written.category))) {
      this.failure = 'Error with filter, please remove widget'
      return false
    }
    const fieldsAs = (written: Written) => fieldsOf(written, categories, dashboard.tiles.length + 1)
    const isSaved = await this.submit(async (sent) => {
      const fields = this.changes ? this.asChanged(fieldsAs, together) : fieldsAs(written)
      // Whatever fails from here on, another press changes the same widget.
      this.id = await service.saveDashboardWidget(fields, sent, this.id)
      const saved = (await service.listDashboardWidgets()).find(({ id }) => same(id, this.id))
      if (!saved) this.failure = 'The server has saved the widget but does not list it. Please try again.'
      else await dashboard.put(saved)
      return !!saved
    })
    return !!isSaved
  }

  async remove(): Promise<boolean> {
    const failed = await this.send(async () => {
      await untilGone(service.deleteWidget(this.id!))
      await this.dashboard.drop(this.id!)
    })
    if (!failed) await this.discard()
    return !failed
  }
}

/** The options of a question, which come as JSON. */
function textsOf(question?: QuestionRecord): string[] {
  try {
    const options: unknown = JSON.parse(String(question?.questionoptions))
    return Array.isArray(options) ? options.map(String) : []
  } catch {
    return []
  }
}
