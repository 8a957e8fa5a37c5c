import type { Id } from '@/core/ids'
import { Latest } from '@/core/latest'
import { Loaded } from '@/core/loaded'
import { Screen } from '@/core/screen'
import { carryOut } from '@/ui/carryOut'
import { tellFailure } from '@/ui/notices'
import { linkTitles, listTitles, titlesOf, unlinkTitles } from './requests'
import type { Title } from './title'
import { TitleForm } from './titleForm'

/** Those of the first that are not among the others. */
const without = (titles: readonly Title[], others: readonly Title[]) =>
  titles.filter(({ id }) => !others.some((other) => other.id === id))

/** The titles of an incident, while somebody links and unlinks some. */
export class LinkedTitles extends Screen {
  /** As the server has them. */
  readonly linked: Loaded<Title[]>
  /** As they are to be. */
  chosen: Title[] = []
  /** What somebody looks for. */
  text = ''
  form?: TitleForm
  private readonly searches = new Latest()

  constructor(private readonly incident: Id) {
    super()
    this.linked = new Loaded((signal) => titlesOf(incident, signal))
  }

  /** What is offered where nothing was found. */
  get offer(): string {
    return `[${this.text}] new Title`
  }

  async open(): Promise<void> {
    await this.linked.refresh()
    this.chosen = [...(this.linked.value ?? [])]
  }

  /** Finds titles to choose from. Nearly all have any single letter. */
  async find(text = ''): Promise<Title[]> {
    if (text) this.text = text
    try {
      return await this.searches.run((signal) => listTitles(signal, text.length > 1 ? text : ''))
    } catch (failure) {
      tellFailure(failure)
      return []
    }
  }

  /** Resolves with whether the server has it so; otherwise it stays chosen. */
  async save(chosen: Title[]): Promise<boolean> {
    const linked = this.linked.value ?? []
    const gone = without(linked, chosen)
    const isMore = without(chosen, linked).length > 0
    this.chosen = chosen
    const isDone = await carryOut(async () => {
      if (gone.length) await unlinkTitles(this.incident, gone)
      if (isMore) await linkTitles(this.incident, chosen)
    })
    await (isDone ? this.open() : this.linked.renew())
    return isDone
  }

  cancel(): void {
    this.chosen = [...(this.linked.value ?? [])]
    void this.open()
  }

  /** A new title is linked at once; what else was chosen stays chosen. */
  add(): void {
    this.form = new TitleForm({
      incident: this.incident,
      term: this.text,
      renew: async () => {
        const before = this.linked.value ?? []
        const isThere = await this.linked.renew()
        this.chosen = [...this.chosen, ...without(this.linked.value ?? [], [...before, ...this.chosen])]
        return isThere
      },
    })
  }
}
