import { platform } from '@/core/device/platform'
import { branding } from '@/shared/application/branding/branding'
import { router } from '@/shared/application/navigation/router'

/** On a device, links to the organisation's own application lead to its screens here, and not to a browser. */
export function withOwnLinks(text: string): string {
  const { appUrl } = branding
  if (platform.name === 'browser' || !appUrl) return text
  return ['"', "'"].reduce((now, mark) => now.replaceAll(`href=${mark}${appUrl}`, `href=${mark}`), text)
}

/** Opens the screen that such a link names. */
export function openOwnLink(event: MouseEvent): void {
  const target = (event.target as Element).closest('a')?.getAttribute('href')
  if (target == null || platform.name === 'browser' || /^[a-z][a-z\d+.-]*:/i.test(target)) return
  event.preventDefault()
  void router.push(target.split('#')[1] || '/dashboard')
}
