import { shallowReactive } from 'vue'
import { constanObject } from '@/core/addresses'
import type { Code } from '@/core/configuration'
import { keys } from '@/core/keys'
import { isPage } from '@/core/answers'

/** The organisation's pictures and settings for the pages; the last known ones serve until the server answers. */
export interface Branding {
  /** Address of the application's logo. */
  client?: string
  /** Address of the organisation's logo. */
  parnter?: string
  /** Address of the page's icon. */
  partner_white?: string
  /** The sign-in's first step: 2 asks for the e-mail alone. */
  login_process?: Code
  gmapKey?: string
  /** Where the application runs for browsers, as links in messages name it. */
  appUrl?: string
}

export const branding = shallowReactive<Branding>(keys.read<Branding>('appIcons') ?? {})

/** The deployment's own logo, which every page has at hand. */
export const logoUrl = `./images/logo_${globalThis.APP_CONFIG?.project}.png`

/** Fetches pictures and style sheets anew. What can't be had stays as it was. */
export async function loadBranding(): Promise<void> {
  showIcon()
  await Promise.all([
    fetchText(constanObject.getAppIcons).then((text) => {
      if (!text) return
      keys.set('appIcons', text)
      Object.assign(branding, keys.read<Branding>('appIcons'))
      showIcon()
    }),
    applySheet('pageCSS', constanObject.getDynamicCss),
    applySheet('getPrintCss', constanObject.getPrintCss, 'print'),
    applySheet('pageLocalCSS', `css/site_specific/${APP_CONFIG.project}.css`),
  ])
}

function showIcon(): void {
  if (!branding.partner_white) return
  const link =
    document.getElementById('dynamic-favicon') ?? document.head.appendChild(document.createElement('link'))
  Object.assign(link, { id: 'dynamic-favicon', rel: 'shortcut icon', href: branding.partner_white })
}

async function applySheet(key: string, url: string, media = ''): Promise<void> {
  const text = await fetchText(url)
  if (text !== undefined) keys.set(key, text)
  const sheet = document.createElement('style')
  sheet.media = media
  sheet.textContent = keys.get(key)
  document.head.append(sheet)
}

async function fetchText(url: string): Promise<string | undefined> {
  const answer = await fetch(url).catch(() => undefined)
  const text = answer?.status === 200 ? await answer.text().catch(() => undefined) : undefined
  // A network that wants to be signed in to first answers everything with its own page.
  return text && isPage(text) ? undefined : text
}
