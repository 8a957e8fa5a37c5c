import { constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { Screen } from '@/core/screen'
import type { ColumnState } from '@/elements/grid/column'
import { GridSettings } from '@/elements/grid/settings'
import type { HVLConditionList } from '@/shared/search/conditions/conditions'
import { convertToHVL, type FilterModel } from '@/shared/search/conditions/filters'
import { familyFilters } from '@/shared/search/filters/families'
import { columnFilters, filterModel, panelNames } from '@/shared/search/filters/filterModel'
import type { SavedFilters } from '@/shared/search/filters/filters'
import { subjectOf } from '@/shared/records/notes/note'
import { RecordNotes } from '@/shared/records/notes/recordNotes'
import type { Search } from '@/shared/search/query/inForce'
import type { IncidentColumnDefinition } from '@/shared/search/rows/columns'
import { tellFailure } from '@/ui/notices'
import { headingOf, idleFilters } from '../category'
import { categoryColumns, ownColumns, resetColumns, saveColumns } from './columns'

/** What a reload of the page brings back. */
export interface SavedGrid {
  filters?: SavedFilters
  grid?: Pick<GridSettings, 'filters' | 'sort' | 'firstRow'>
  onMap?: boolean
}

/** The incidents of all categories or one, in a grid or on a map. */
export class IncidentGrid extends Screen {
  readonly settings = new GridSettings()
  readonly filters
  /** What is chosen in the filter panel. */
  filtered: FilterModel = {}
  onMap: boolean
  /** The note that is being written about an incident. */
  notes?: RecordNotes
  readonly columns: Loaded<IncidentColumnDefinition[]>
  readonly source

  constructor(
    readonly category?: Id,
    saved: SavedGrid = {},
  ) {
    super()
    const { rating } = headingOf(category)
    this.source = {
      url: constanObject.GET_LIST_INCIDENTS,
      elasticSearchUrl: constanObject.advancedSearch,
      category,
    }
    this.columns = new Loaded(async (signal) => {
      // Rows that come before the filter is known would only be replaced.
      await opened
      return category ? categoryColumns(rating, signal) : ownColumns(signal)
    })
    this.filters = familyFilters('incident', () => this.filter(), {
      without: idleFilters(category),
      placesOffered: true,
      wholeDays: true,
    })
    const opened = this.filters.start(saved.filters, () => this.filter()).then(() => this.filter())
    this.onMap = !!saved.onMap
    // Until a grid defines them fully, they name what is filtered.
    const defined = () => this.columns.value ?? []
    this.settings.define(() =>
      defined().map(({ title, field }) => ({ field: field.path, headerName: title })),
    )
    Object.assign(this.settings, saved.grid)
    this.settings.beside = {
      filters: () => columnFilters(this.filters.applied.fields),
      // Of two choices for one thing the last counts.
      release: (fields) => this.filters.release(fields.flatMap(panelNames)),
    }
  }

  get saved(): SavedGrid {
    const { filters, sort, firstRow } = this.settings
    return {
      filters: this.filters.saved,
      grid: { filters, sort, firstRow },
      onMap: this.onMap,
    }
  }

  /** What narrows the list beside a query, for whoever shows the same elsewhere. */
  conditions(search?: Search): HVLConditionList {
    return convertToHVL(this.settings.filters, this.filtered, search?.conditions)
  }

  async addNote(incident: Id, name: string, onSaved: () => unknown): Promise<void> {
    this.notes = new RecordNotes(subjectOf('incidentReport', incident), { name, onSaved })
    await this.notes.add()
  }

  async arrange(columns: ColumnState[]): Promise<void> {
    if (this.category) return
    await saveColumns(columns).catch(tellFailure)
  }

  /** Shows the columns as the organisation has them. */
  async resetColumns(): Promise<void> {
    try {
      await resetColumns()
      this.settings.restore()
      await this.columns.refresh()
    } catch (failure) {
      tellFailure(failure)
    }
  }

  private filter(): void {
    this.filtered = filterModel(this.filters.values)
    const beside = columnFilters(this.filters.applied.fields)
    const own = Object.entries(this.settings.filters)
    const left = own.filter(([field]) => !(field in beside))
    if (left.length < own.length) this.settings.filters = Object.fromEntries(left)
  }
}
