import { checkFeature } from '@/core/config'
import { remoteFlag } from '@/core/features'
import { keys } from '@/core/keys'

/** The translation service's script, as far as we call it. */
interface TranslationService {
  translate: { TranslateElement: new (options: { pageLanguage: string }, element: string) => unknown }
}

declare global {
  var google: TranslationService | undefined
  var googleTranslateElementInit: (() => void) | undefined
}

/** The element in which the service puts its language list. */
export const WIDGET = 'google_translate_element'

const PAGE_LANGUAGE = 'en'

/** Whether the organisation lets people have the pages translated. */
export function translationOffered(): boolean {
  if (!APP_CONFIG.translationURL) return false
  // Acceptance tests turn it on by storing any text.
  return checkFeature('ACTest') ? keys.get('google_translate') !== '' : remoteFlag('google-translate-option')
}

/** Loads the service and lets it put its list into the widget's element, which must be on the page. */
export function startTranslation(): void {
  globalThis.googleTranslateElementInit = () => {
    new MutationObserver((_changes, observer) => {
      if (!languageList()?.options.length) return
      observer.disconnect()
      const chosen = keys.get('google_translate_lang')
      if (chosen && chosen !== PAGE_LANGUAGE) choose(chosen)
    }).observe(document.getElementById(WIDGET)!, { childList: true, subtree: true })
    new google!.translate.TranslateElement({ pageLanguage: PAGE_LANGUAGE }, WIDGET)
  }
  if (globalThis.google?.translate) return globalThis.googleTranslateElementInit()
  const src = new URL(APP_CONFIG.translationURL!, document.baseURI)
  src.searchParams.set('cb', 'googleTranslateElementInit')
  document.head.append(Object.assign(document.createElement('script'), { src: src.href, async: true }))
}

/** Lets the service translate what has just come onto the page. */
export function translateAgain(): void {
  if (keys.get('google_translate_lang') !== PAGE_LANGUAGE) tellChoice()
}

/** Brings the page back to its own language. */
export function endTranslation(): void {
  const first = languageList()?.options[0]
  if (first) choose(first.value)
}

function choose(language: string): void {
  languageList()!.value = language
  tellChoice()
}

function tellChoice(): void {
  languageList()?.dispatchEvent(new Event('change', { bubbles: true }))
}

const languageList = () => document.querySelector<HTMLSelectElement>(`#${WIDGET} select`)
