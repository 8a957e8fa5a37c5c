import { reactive } from 'vue'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { filterPreselection } from '@/shared/device/lists/lists'
import {
  locationValues,
  preselected,
  shownLevels,
  type LocationFilter,
} from '@/shared/search/location/cascade'
import { levels, type Level, type LocationRecord } from '@/shared/search/location/locations'
import type { Choice } from '@/shared/search/rows/choices'
import { fieldValues, withChoices, type FieldChoices, type FilterField } from './fields'
import {
  placeId,
  placeName,
  placesAt,
  plurals,
  restored,
  withPlaces,
  type Place,
  type SavedPlaces,
} from './places'

/** A group of a filter panel: places by level, fields, or both. */
export interface FilterSection {
  title?: string
  /** The levels of places that the list can be filtered by; the organisation may hide some of them. */
  levels?: readonly Level[]
  fields?: readonly FilterField[]
}

/** What is chosen at one moment. It is never changed; each choice makes a new one. */
export interface Chosen {
  readonly places: LocationFilter
  readonly fields: FieldChoices
}

/** Something chosen, in few words; without an id it stands for all that was chosen there. */
export interface FilterChip {
  label: string
  of: Level | FilterField
  id?: string
}

/** What a screen kept of earlier choices, or begins with. Without places it begins with the user's. */
export interface SavedFilters {
  places?: SavedPlaces
  fields?: FieldChoices
}

/** How a server wants to be told what was chosen. */
export interface FilterOptions {
  /** Its names of the levels, where they are others. */
  names?: Partial<Record<Level, string>>
  /** What stands for a level without a choice, 0 unless said otherwise. */
  cleared?: 0 | []
  /** How many places of one level can be chosen at most. */
  most?: number
  /** Single values go as lists too. */
  lists?: boolean
  /** The list begins with everything; the user's own places are chosen in the panel, but count only once applied. */
  placesOffered?: boolean
}

/** More than this of one kind share a chip. */
const FEW = 3

/**
 * What a list is filtered by. The panel works on a draft, which counts once it is applied; the screen then hears of it
 * and loads its list with the `values`.
 */
export class ListFilters {
  /** Everything that can be chosen; places come from the device. */
  readonly record = new Loaded<LocationRecord>(async () =>
    Object.freeze({ ...(await filterPreselection.get()) }),
  )
  applied: Chosen = Object.freeze({ places: preselected(), fields: {} })
  draft = this.applied
  /** What the panel begins with until somebody applies anything, where that isn't what the list shows. */
  private offered?: Chosen
  /** Places that were saved, while nothing tells yet what they are. They filter the list all the same. */
  private unnamed?: SavedPlaces

  constructor(
    private readonly contents: readonly FilterSection[] | ((draft: Chosen) => readonly FilterSection[]),
    private readonly changed: () => unknown = () => {},
    readonly options: FilterOptions = {},
  ) {
    return reactive(this) as this
  }

  /**
   * To be awaited before the list is loaded, so that it begins with the user's places or with what was saved. Where the
   * device never had the places, they may take minutes: a list that can be loaded anew doesn't wait for them.
   */
  async start(saved?: SavedFilters, loadAnew?: () => unknown): Promise<void> {
    if (loadAnew && !(await filterPreselection.stored())) {
      void this.startLate(saved, loadAnew)
      return
    }
    await this.record.refresh()
    this.begin(saved)
  }

  private async startLate(saved: SavedFilters | undefined, loadAnew: () => unknown): Promise<void> {
    this.begin(saved)
    const { applied } = this
    await this.record.refresh()
    if (!this.record.value) return
    // What somebody chose meanwhile counts.
    if (this.applied !== applied) return this.namePlaces()
    const { fields } = this.draft
    this.begin(saved)
    this.draft = Object.freeze({ ...this.draft, fields })
    if (!saved?.places && this.chips.length) loadAnew()
  }

  /** Goes back to where it started, and the list doesn't hear of it: it shows something else already. */
  begin(saved?: SavedFilters): void {
    this.unnamed = this.record.value ? undefined : saved?.places
    this.offered = this.options.placesOffered && !saved ? this.first : undefined
    const ids = saved?.places ?? (this.offered && {})
    this.applied = Object.freeze({
      places: ids ? restored(this.places, ids) : this.first.places,
      fields: saved?.fields ?? {},
    })
    this.cancel()
  }

  /** Gets the places again that could not be had. */
  async retry(): Promise<void> {
    await this.record.refresh()
    if (this.record.value) this.namePlaces()
  }

  private namePlaces(): void {
    const places = restored(this.places, this.unnamed)
    this.applied = Object.freeze({ ...this.applied, places })
    this.draft = Object.freeze({ ...this.draft, places: this.unnamed ? places : preselected(this.places) })
    this.unnamed = undefined
  }

  get sections(): readonly FilterSection[] {
    return typeof this.contents === 'function' ? this.contents(this.draft) : this.contents
  }

  /** What a list request sends: for places ids by level, or 0; and the fields that have a value. */
  get values(): Record<string, unknown> {
    const { names = {}, cleared = 0, lists } = this.options
    const places = this.sections.some((section) => section.levels?.length)
      ? levels.map((level) => [names[level] ?? level, this.placeIds[level] || cleared])
      : []
    return { ...Object.fromEntries(places), ...fieldValues(this.applied.fields, this.fields, lists) }
  }

  /** What a screen keeps in order to `start` with it another time; nothing as long as it is as it began. */
  get saved(): SavedFilters | undefined {
    if (this.offered) return undefined
    return { places: this.placeIds, fields: this.applied.fields }
  }

  /** What is applied, to be shown above the list. Of places only the nearest: these say where they lie. */
  get chips(): FilterChip[] {
    const nearest = levels.findLast((level) => this.placeIds[level])
    const shown = levels.filter((level) => ['sector', 'organisation', nearest].includes(level))
    return [
      ...shown.flatMap((level) => {
        const ids = this.placeIds[level] || []
        return ids.length > FEW || this.unnamed
          ? ids.length
            ? { label: `${ids.length} ${plurals[level].toLowerCase()}`, of: level }
            : []
          : placesAt(this.applied.places, level).map((place) => ({
              label: placeName(level)(place),
              of: level,
              id: String(placeId(level)(place)),
            }))
      }),
      ...this.fields.flatMap((field) => {
        const chosen = this.applied.fields[field.name] ?? []
        return chosen.length > FEW
          ? { label: `${field.label}: ${chosen.length}`, of: field }
          : chosen.map((one) => ({ label: `${field.label}: ${one.label}`, of: field, id: String(one.id) }))
      }),
    ]
  }

  levelsOf({ levels: offered = [] }: FilterSection): Level[] {
    return shownLevels(this.places).filter((level) => offered.includes(level))
  }

  choosePlaces(level: Level, places: Place[]): void {
    this.draft = Object.freeze({
      ...this.draft,
      places: withPlaces(this.places, this.draft.places, level, places),
    })
  }

  choose(field: FilterField, choices: readonly Choice[]): void {
    this.draft = Object.freeze({ ...this.draft, fields: withChoices(this.draft.fields, field, choices) })
    const narrowed = this.fields.find(({ name }) => name === field.narrows)
    const offered = narrowed?.options
    if (!narrowed || !offered || typeof offered === 'function') return
    const left = this.draft.fields[narrowed.name]?.filter(({ id }) => offered.some((one) => same(one.id, id)))
    this.choose(narrowed, left ?? [])
  }

  /** Back to what the screen began with. */
  reset(): void {
    this.draft = this.first
  }

  apply(): void {
    this.applied = this.draft
    this.offered = undefined
    this.changed()
  }

  /** Forgets what was chosen but not applied. */
  cancel(): void {
    this.draft = this.offered ?? this.applied
  }

  remove({ of, id }: FilterChip): void {
    const remains = (one: unknown) => id !== undefined && String(one) !== id
    this.cancel()
    if (typeof of === 'object') {
      this.choose(
        of,
        this.draft.fields[of.name].filter((one) => remains(one.id)),
      )
    } else if (this.unnamed) {
      this.unnamed = undefined
    } else {
      const left = placesAt(this.draft.places, of).filter((one) => remains(placeId(of)(one)))
      this.choosePlaces(of, left)
    }
    this.apply()
  }

  /** Takes back what was chosen for some levels and fields, because somebody chose it elsewhere since. */
  release(names: readonly string[]): void {
    this.cancel()
    for (const level of levels) if (names.includes(level)) this.choosePlaces(level, [])
    for (const field of this.fields) if (names.includes(field.name)) this.choose(field, [])
    this.apply()
  }

  clear(): void {
    this.unnamed = undefined
    this.draft = Object.freeze({ places: restored(this.places), fields: {} })
    this.apply()
  }

  private get placeIds(): Record<Level, readonly Id[] | 0> {
    return { ...locationValues(this.applied.places), ...this.unnamed }
  }
  private get places(): LocationRecord {
    return this.record.value ?? {}
  }
  private get first(): Chosen {
    return Object.freeze({ places: preselected(this.places), fields: {} })
  }
  private get fields(): readonly FilterField[] {
    return this.sections.flatMap((section) => section.fields ?? [])
  }
}
