import { watch } from 'vue'
import { pages } from '@/core/pages'
import './cover.css'

/**
 * Covers the page as soon as another is to take its place: its session is over, and nobody may read or do anything
 * here, however long the other one takes. It stays in the document, since forms keep what was written as it closes.
 */
export function coverWhenLeft(): void {
  watch(
    () => pages.next,
    (address) => {
      document.getElementById('cover')?.remove()
      const cover = document.createElement('main')
      const link = document.createElement('a')
      cover.id = 'cover'
      link.href = address
      link.textContent = 'Continue'
      cover.append(link)
      document.body.after(cover)
      document.body.classList.add('covered')
    },
    { flush: 'sync' },
  )
}
