import { Entry } from '@/shared/forms/entries/entry'
import type { Received } from '@/shared/forms/entries/received'
import { multiDashboardWidgetService as store } from './store'

const UNTITLED = 'Untitled Widget Dashboard'

/** The title, or with the first number behind it that no other dashboard has. */
export function freeTitle(title: string, taken: (string | null)[]): string {
  const numbered = Array.from({ length: 99 }, (_, place) => `${title} (${place + 1})`)
  return [title, ...numbered].find((one) => !taken.includes(one)) ?? title
}

/** The same for each press and after a reload, so that an answer that got lost makes no second dashboard. */
const storeKeyOf = (key: string) => `_${key.replace('-', '').slice(-9)}`

export class NewDashboard extends Entry<{ title: string }> {
  readonly about = 'new dashboard'
  written = { title: '' }

  protected override async received(key: string): Promise<Received | undefined> {
    return (await store.get(storeKeyOf(key))) && { sent: Infinity, parts: [] }
  }

  /** Resolves with its key once it is stored. */
  save(): Promise<string | undefined> {
    // What nobody has written is not kept.
    this.written.title = this.written.title.trim() || UNTITLED
    return this.submit(async ({ form_key }) => {
      const key = storeKeyOf(form_key)
      const { items } = await store.loaded()
      const { myDashboard } = await store.getAllDetails(items, [])
      const others = myDashboard.filter((one) => one.key !== key)
      const title = freeTitle(
        this.written.title,
        others.map(({ payload }) => payload.title),
      )
      // Somebody may have put widgets on it already.
      const made = await store.get(key)
      if (!made) await store.save(key, title, [])
      else if (made.payload.title !== title) await store.edit(key, 'title', title)
      return key
    })
  }
}
