import { same } from '@/core/compare'
import { keys } from '@/core/keys'
import { spinner } from '@/core/spinner'
import {
  chosenLanguage,
  listLanguages,
  tellLanguage,
  type Language,
} from '@/shared/application/translation/language'
import { downloadConfiguration } from '@/shared/device/download/download'
import { confirm } from '@/ui/dialogs'

/** Offers the languages, with the one that this device speaks. */
export async function offerLanguages(): Promise<void> {
  const known = keys.read<Language>('loginSelectedLanguage')
  // One whose texts have never come can be chosen again.
  chosenLanguage.value = known?.name && keys.get('log_TimeStamp') ? known : undefined
  await listLanguages()
}

/**
 * Makes the application speak another language until the next sign-in. All texts are replaced at once when they have
 * come, so nobody is left without any. Resolves with whether the page must open anew to show them.
 */
export async function speakFromNowOn(language: Language): Promise<boolean> {
  if (same(language.name, chosenLanguage.value?.name)) return false
  const agreed = await confirm({
    title: `Change the language to ${language.name}?`,
    text: 'All texts are downloaded again, and this page opens anew. Reports waiting to be sent stay on this device.',
    yes: 'Change',
    no: 'Cancel',
  })
  if (!agreed) return false
  await spinner.during(async () => {
    await tellLanguage(language)
    // Without these the server sends everything, not only what has changed.
    keys.remove('log_TimeStamp', 'log_time')
    await downloadConfiguration().catch((failure) => {
      chosenLanguage.value = undefined
      throw failure
    })
  }, `Changing to ${language.name}`)
  return true
}
