import { constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import type { Sent } from '@/shared/forms/entries/entry'
import type { StoredInjury } from './answers'

/** Whose injuries, and in which incident: its number, or the device's own id of a report that is still being written. */
export interface InjurySubject {
  person: Id
  incident: Id
}

export const injuryService = {
  /** Whether reports of a type and outcome ask who was hurt. */
  async applies(type_id: Id, outcome_id: Id, signal?: AbortSignal): Promise<boolean> {
    const { injury } = await webRequestObject.postRequest<{ injury?: unknown }>(
      'POST',
      constanObject.get_injury_show,
      { type_id, outcome_id },
      WebRequestType.get_injury_show,
      { signal },
    )
    return !!Number(injury)
  },

  /** What is known; nothing where nobody has filled in the questionnaire. */
  async stored({ person, incident }: InjurySubject, signal?: AbortSignal): Promise<StoredInjury | undefined> {
    const { data } = await webRequestObject.postRequest<{ data?: StoredInjury[] | null }>(
      'POST',
      constanObject.get_injury_details,
      { type_id: person, incdent_id: incident },
      WebRequestType.get_injury_details,
      { signal },
    )
    return data?.[0]
  },

  async save(
    { person, incident }: InjurySubject,
    editing: boolean,
    answers: object,
    sent: Sent,
  ): Promise<void> {
    await webRequestObject.postRequest(
      'POST',
      constanObject.addinjury,
      { offendar_id: person, incdent_id: incident, input_type: editing ? 2 : 1, ...answers, ...sent },
      WebRequestType.addinjury,
    )
  },
}
