import type { Id } from '@/core/ids'
import { Entry } from '@/shared/forms/entries/entry'
import type { BuilderQuery } from './builderQuery'
import type { SearchKind } from './kinds'
import { saveFilter } from './savedFilters'

interface Written {
  title: string
  /** What is searched for; nothing before a search was put together. */
  query?: BuilderQuery
}

/** The title under which somebody saves a search. */
export class FilterTitle extends Entry<Written> implements Written {
  readonly unsaved = 'The search was not saved.'
  readonly about: string
  title = ''

  constructor(
    private readonly kind: SearchKind,
    category?: Id,
    public query?: BuilderQuery,
  ) {
    super()
    this.about = ['title for a search of', kind.role, category].join(' ')
  }

  /** A title that was begun for another search is of no use for this one. */
  override async show(): Promise<void> {
    const { query } = this
    await this.open()
    const isOther = query && JSON.stringify(query) !== JSON.stringify(this.query)
    if (this.resumed && isOther) await this.discard()
  }

  get written(): Written {
    return { title: this.title, query: this.query }
  }
  set written(written: Written) {
    Object.assign(this, written)
  }

  protected override get problems() {
    return { name: this.title.trim() ? undefined : 'Please add title' }
  }

  async save(): Promise<boolean> {
    if (!this.check() || this.busy) return false
    await this.submit((sent) => saveFilter(this.kind, this.title.trim(), this.query!, sent))
    return !this.refusal
  }
}
