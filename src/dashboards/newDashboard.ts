import { Entry } from '@/shared/forms/entries/entry'
import { multiDashboardWidgetService as store } from './store'

const UNTITLED = 'Untitled Widget Dashboard'

/** The title, or with the first number behind it that no other dashboard has. */
export function freeTitle(wanted: string, taken: (string | null)[]): string {
  const title = wanted || UNTITLED
  const numbered = Array.from({ length: 99 }, (_, place) => `${title} (${place + 1})`)
  return [title, ...numbered].find((one) => !taken.includes(one)) ?? title
}

const randomKey = () =>
  `_${Array.from(crypto.getRandomValues(new Uint32Array(9)), (one) => (one % 36).toString(36)).join('')}`

export class NewDashboard extends Entry<{ title: string }> {
  readonly about = 'new dashboard'
  written = { title: '' }
  /** A second press makes the same one. */
  private readonly storeKey = randomKey()

  /** Resolves with its key once it is stored. */
  save(): Promise<string | undefined> {
    return this.submit(async () => {
      const { items } = await store.loaded()
      const { myDashboard } = await store.getAllDetails(items, [])
      const others = myDashboard.filter(({ key }) => key !== this.storeKey)
      const title = freeTitle(
        this.written.title.trim(),
        others.map(({ payload }) => payload.title),
      )
      return (await store.save(this.storeKey, title, [])).key
    })
  }
}
