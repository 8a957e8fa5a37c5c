import { shallowRef } from 'vue'
import { constanObject } from '@/core/addresses'
import { isOn } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { keys } from '@/core/keys'
import { signInLabels } from '@/core/labels'
import { Latest } from '@/core/latest'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'

export interface Language {
  name: string
  selected?: string
  [field: string]: unknown
}

export const languages = shallowRef<Language[]>([])
export const chosenLanguage = shallowRef<Language>()

/** Offers the server's languages and shows its default one. */
export async function loadLanguages(): Promise<void> {
  const answer = await webRequestObject.postRequest<Language[] | undefined>(
    'GET',
    constanObject.languagePack,
    null,
    WebRequestType.LANGUAGE_PACK,
  )
  languages.value = answer ?? []
  await speak(languages.value.find((language) => isOn(language.selected)))
}

/** A person chose another language: everything downloaded comes anew in it. */
export async function changeLanguage(language: Language): Promise<void> {
  await speak(language)
  keys.remove('log_TimeStamp', 'log_time')
  await configuration.clear()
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
  if (language) keys.write('loginSelectedLanguage', language)
  else keys.remove('loginSelectedLanguage')
}
