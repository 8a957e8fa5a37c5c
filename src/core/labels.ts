import { shallowRef } from 'vue'
import { isOn } from './compare'
import { configuration, type FieldLabel, type LabelTexts } from './configuration'
import type { Id } from './ids'

/** The texts of the sign-in page, which has no configuration yet. */
export const signInLabels = shallowRef<LabelTexts>({})

/** All that the organisation says about the things of one group, by their numbers; "injury" is shaped differently. */
export function labelGroup<Group = Record<string, FieldLabel>>(group: string): Group | undefined {
  const incident = configuration.get('ListIncidentReportFieldLabels')?.data
  const texts = configuration.get('AllFieldLabels')
  return ((group === 'incident' && incident) || texts?.[group]) as Group | undefined
}

export const fieldLabel = (group: string, id: Id): FieldLabel | undefined => labelGroup(group)?.[id]

/** The organisation's own word for something, or else the given text. */
export function label(group: string, id: Id, text = ''): string {
  return fieldLabel(group, id)?.lable_name || signInLabels.value[group]?.[id]?.lable_name || text
}

/** Whether the organisation wants the field filled in that a label names. */
export const isRequired = (group: string, id: Id): boolean =>
  isOn(fieldLabel(group, id)?.required_information)

/** What to say when no answer came. */
export const offlineText = () => label('app_common', 2157, 'No connection to the server.')
