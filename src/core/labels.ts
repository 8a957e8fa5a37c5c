import { shallowRef } from 'vue'
import { configuration, type LabelTexts } from './configuration'
import type { Id } from './ids'

/** The texts of the sign-in page, which has no configuration yet. */
export const signInLabels = shallowRef<LabelTexts>({})

/** The organisation's own word for something, or else the given text. */
export function label(group: string, id: Id, text = ''): string {
  const incident = configuration.get('ListIncidentReportFieldLabels')?.data
  const texts = configuration.get('AllFieldLabels')
  const own = group === 'incident' && incident ? incident[id] : texts?.[group]?.[id]
  return own?.lable_name || signInLabels.value[group]?.[id]?.lable_name || text
}

/** What to say when no answer came. */
export const offlineText = () =>
  label('app_common', 2157, 'No connection to the server. Please try again when you are online.')
