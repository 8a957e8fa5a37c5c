import { branding } from '@/shared/application/branding/branding'
import { router } from './router'

/** The screen to which a link of a text from outside leads, where it leads into the application itself. */
export function ownScreen(link: string): string | undefined {
  const { appUrl } = branding
  const isOwn = !/^([a-z][a-z\d+.-]*:|\/\/)/i.test(link) || (!!appUrl && link.startsWith(appUrl))
  return isOwn ? link.split('#')[1] || '/dashboard' : undefined
}

/** Opens the screen that a pressed link names. Others leave the application where it is. */
export function openOwnLink(event: MouseEvent): void {
  const link = (event.target as Element).closest('a')?.getAttribute('href')
  const screen = link == null ? undefined : ownScreen(link)
  if (!screen || event.ctrlKey || event.metaKey || event.shiftKey) return
  event.preventDefault()
  void router.push(screen)
}
