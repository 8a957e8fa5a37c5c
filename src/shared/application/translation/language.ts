import { shallowRef } from 'vue'
import { constanObject } from '@/core/addresses'
import { isOn, same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { keys } from '@/core/keys'
import { signInLabels } from '@/core/labels'
import { Latest } from '@/core/latest'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'

export interface Language {
  name: string
  selected?: string
  /** The address of a small picture. */
  flag?: string
  [field: string]: unknown
}

export const languages = shallowRef<Language[]>([])
export const chosenLanguage = shallowRef<Language>()

/** Offers the server's languages. */
export async function listLanguages(): Promise<void> {
  const answer = await webRequestObject.postRequest<Language[] | undefined>(
    'GET',
    constanObject.languagePack,
    null,
    WebRequestType.LANGUAGE_PACK,
  )
  languages.value = answer ?? []
}

/** Whoever is about to sign in sees the server's default language. */
export async function loadLanguages(): Promise<void> {
  await listLanguages()
  await speak(languages.value.find((language) => isOn(language.selected)))
}

/** It was chosen on this page, and the server has not heard of that. */
let isUntold = false

/** Somebody chose another language before they sign in: everything downloaded comes anew in it. */
export async function changeLanguage(language: Language): Promise<void> {
  await speak(language)
  isUntold = true
  keys.remove('log_TimeStamp', 'log_time')
  await configuration.clear()
}

/** Makes the server speak a language to whoever is signed in. */
export async function tellLanguage(language = isUntold ? chosenLanguage.value : undefined): Promise<void> {
  if (!language) return
  const { updateLanguage } = constanObject
  const type = WebRequestType.UPDATE_LANGUAGE_REQUEST
  await webRequestObject.postRequest('POST', updateLanguage, { language_selected: language }, type)
  keepLanguage(language)
}

const loads = new Latest()

/** A language whose texts can't be had is not chosen, nor one that somebody has replaced before they came. */
async function speak(language: Language | undefined): Promise<void> {
  const { updateLoginPageLabel } = constanObject
  const type = WebRequestType.UPDATE_LOGIN_LABEL
  signInLabels.value = await loads.run((signal) =>
    webRequestObject.postRequest('POST', updateLoginPageLabel, language, type, { signal }),
  )
  chosenLanguage.value = language
  sayLanguage(language)
}

/** Tells browsers and those who read aloud what the page is written in. */
export function sayLanguage(language = keys.read<Language>('loginSelectedLanguage')): void {
  if (globalThis.document) document.documentElement.lang = String(language?.code ?? 'en')
}

/** The server speaks it from now on: other pages go by that, and texts in another one come anew. */
export function keepLanguage(language: Language | undefined): void {
  if (!language) return
  if (!same(language.name, keys.read<Language>('loginSelectedLanguage')?.name))
    keys.remove('log_TimeStamp', 'log_time')
  isUntold = false
  chosenLanguage.value = language
  sayLanguage(language)
  keys.write('loginSelectedLanguage', language)
}
