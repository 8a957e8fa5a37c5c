import { reactive, watch } from 'vue'
import { keys } from '@/core/keys'
import { withChoices, type FieldChoices, type FilterField } from '@/shared/filters/fields'
import type { Choice } from '@/shared/rows/choices'
import { searchView, type SearchFamily, type SearchParams } from '@/shared/search/searchView'
import { searchConfig, type FilterGroup } from './families'
import { headerSearch } from './search'

/** More choices than these in one filter share a chip. */
const FEW = 3

export interface FilterChip {
  label: string
  field: FilterField
  /** Without it the chip stands for all that is chosen there. */
  choice?: Choice
}

/** What the record for a list says of the choices: a list for each filter that has some, in the filters' order. */
function searchParamsOf(fields: readonly FilterField[], chosen: FieldChoices): SearchParams {
  const filters = fields.map(({ name }) => [name, chosen[name]?.flatMap(({ id }) => id) ?? []] as const)
  return Object.fromEntries(filters.filter(([, ids]) => ids.length))
}

/** The header's filters for whichever list is shown. */
class HeaderFilter {
  /** The panel is open. */
  enableFilter = false
  /** What stands in the panel, and what the list was last asked for. */
  chosen: FieldChoices = {}
  applied: FieldChoices = {}

  constructor() {
    const filter = reactive(this) as this
    watch(searchView, () => filter.forget(), { flush: 'sync' })
    return filter
  }

  get groups(): FilterGroup[] {
    const family = searchConfig[searchView.value.moduleType as SearchFamily]
    return family?.(this.chosen) ?? []
  }

  get fields(): FilterField[] {
    return this.groups.flatMap(({ fields }) => fields)
  }

  /** Whether the list that is shown can be filtered. */
  get offered(): boolean {
    return searchView.value.hasFilter && searchView.value.moduleType in searchConfig
  }

  get chips(): FilterChip[] {
    return this.fields.flatMap((field) => {
      const choices = this.applied[field.name] ?? []
      return choices.length > FEW
        ? [{ label: `${field.label}: ${choices.length}`, field }]
        : choices.map((choice) => ({ label: `${field.label}: ${choice.label}`, field, choice }))
    })
  }

  updateFilterView(show: boolean): void {
    this.enableFilter = show
    this.chosen = this.applied
    const levels = searchView.value.screen?.staff_level_mobile_filter
    const field = this.fields.find(({ name }) => name === 'access_level')
    if (show && levels?.length && field && Array.isArray(field.options)) {
      this.choose(
        field,
        (field.options as Choice[]).filter(({ label }) => levels.includes(label)),
      )
    }
  }

  choose(field: FilterField, choices: readonly Choice[]): void {
    this.chosen = withChoices(this.chosen, field, choices)
  }

  /** A filter with only one choice has one as soon as somebody turns to it: the first, or what the list shows already. */
  selectFilter(field: FilterField): void {
    const witnesses =
      searchView.value.moduleType === 'victimwitness' && keys.get('listType') === 'moveToWitnessList'
    const choice = (field.options as Choice[])[witnesses ? 1 : 0]
    this.choose(field, choice ? [choice] : [])
  }

  /** Has the list show what was chosen. */
  mobileFilterData(): void {
    this.enableFilter = false
    headerSearch.cancelSearch()
    this.applied = this.chosen
    if (this.groups.length) searchView.value.screen?.mobileSearch?.(searchParamsOf(this.fields, this.applied))
  }

  /** Empties the panel. */
  clearFilters(): void {
    this.chosen = {}
  }

  remove({ field, choice }: FilterChip): void {
    const left = choice ? this.applied[field.name].filter(({ id }) => id !== choice.id) : []
    this.chosen = { ...this.applied, [field.name]: left }
    this.mobileFilterData()
  }

  removeAll(): void {
    this.clearFilters()
    this.mobileFilterData()
  }

  private forget(): void {
    this.enableFilter = false
    this.chosen = this.applied = {}
  }
}

export const headerFilter = new HeaderFilter()
