/*
 * Describes offenders to the code that handles all kinds of named records. A report refers to an
 * offender in its list, in the police actions and among those who pay in a civil recovery, so
 * `put` changes all three together; otherwise temporary ids would linger in the last two once
 * records exist.
 */
import { same } from '../../../../src/core/compare'
import { modules } from '../../../../src/core/modules'
import { FileUploadModuleId } from '../../../../src/core/requestTypes'
import { offenderStatuses } from '../../../data/fixed/choices'
import { pictureCount } from '../../../data/recordPictures'
import { addOffender, changeOffender } from '../../offenderForm'
import { storedOffender } from '../../offenders'
import { knownInjury } from '../injuries'
import type { NamedEntry, NamedKind } from '../named'

interface OffenderPart {
  offenderDetails?: NamedEntry[] | ''
  /** What the police did, by the ids of the offenders. */
  actionTaken?: Record<string, unknown> | ''
}

interface CivilRecovery {
  /** Those who pay, by their ids. */
  civilRecOffender?: (number | string)[] | ''
}

const offenders: NamedKind = {
  module: modules.offender,
  member: 'offender',
  table: 'offenders',
  shown: `id AS id_usr, first_name AS firstname_usr, middle_name AS middlename_usr, last_name AS lastname_usr,
    gender AS sex_usr, build AS weight_usr, hair_colour AS hair_color_usr,
    record ->> 'approximate_age_usr' AS approximate_age_usr, record ->> 'clothing_usr' AS clothing_usr,
    ${pictureCount('Offender', 'offenders.id')} AS images`,
  idName: 'id_usr',
  pictures: 'Offender',
  fileModule: FileUploadModuleId.OFFENDER,
  of: ({ offender }) => (offender as OffenderPart | undefined)?.offenderDetails,
  put({ offender, civilRecovery }, offenderDetails, ids) {
    const { actionTaken, ...part } = (offender ?? {}) as OffenderPart
    // Renaming must come before the filter, because the details already have the new ids. If '-5'
    // became 41, the action under '-5' moves to 41 and is kept; actions for people who aren't in
    // the list are dropped.
    const actions = Object.entries(actionTaken || {})
      .map(([id, action]) => [ids.get(id) ?? id, action] as const)
      .filter(([id]) => offenderDetails.some(({ id_usr }) => same(id_usr, id)))
    // Payers are renamed but not checked against the list. Without any list of payers,
    // civilRecovery is left out of the result and the report keeps its own.
    const { civilRecOffender: paying, ...claim } = (civilRecovery ?? {}) as CivilRecovery
    return {
      ...(paying && {
        civilRecovery: { ...claim, civilRecOffender: paying.map((id) => ids.get(String(id)) ?? id) },
      }),
      offender: {
        ...part,
        isOffenderInvolved: 'yes',
        whyNot: '',
        offenderDetails,
        actionTaken: actions.length ? Object.fromEntries(actions) : '',
      },
    }
  },
  known(store, { id_usr: id, offenderStatus }, incident) {
    // A status that matches no fixed choice adds nothing. withKnown uses the value only where the
    // entry has none yet.
    const status = offenderStatuses.find(({ id_it }) => same(id_it, offenderStatus))
    return {
      ...(status && { civil_recovery_it: status.civil_recovery_it }),
      ...knownInjury(store, incident, id),
    }
  },
  insert: addOffender,
  correct: (store, user, id, changes) =>
    changeOffender(store, user, storedOffender(store, user, id)!, changes),
}
/**
 * named.ts gathers its kinds from the default exports in this folder.
 */
export default offenders
