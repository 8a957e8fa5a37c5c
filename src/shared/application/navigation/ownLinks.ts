import { files } from '@/core/pages'
import { branding } from '@/shared/application/branding/branding'
import { tell } from '@/ui/notices'
import { isAllowed, router } from './router'

/** The screen to which a link of a text from outside leads, where it leads into the application itself. */
export function ownScreen(link: string): string | undefined {
  // As people copy it from the address bar.
  const page = new URL(files.main, document.baseURI).href
  const isOwn =
    !/^([a-z][a-z\d+.-]*:|\/\/)/i.test(link) ||
    [branding.appUrl, page].some((address) => !!address && link.startsWith(address))
  return isOwn ? link.split('#')[1] || '/dashboard' : undefined
}

/** Opens the screen that a pressed link names. Others leave the application where it is. */
export function openOwnLink(event: MouseEvent): void {
  const link = (event.target as Element).closest('a')?.getAttribute('href')
  const screen = link == null ? undefined : ownScreen(link)
  if (!screen || event.ctrlKey || event.metaKey || event.shiftKey) return
  event.preventDefault()
  const to = router.resolve(screen)
  // Texts are for everybody, also for those who would only be led home from there.
  if (isAllowed(to) || to.meta.tellsRefusal) void router.push(to)
  else tell('You do not have the permission to access this page.', 'failure')
}
