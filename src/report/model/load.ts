/*
 * Gathers everything that the report form is built from into one configuration. The parts are read
 * side by side; the form itself is asked for again when it has no pages, and questions are
 * downloaded when none are stored. Missing lists become empty ones, whereas a missing form is an
 * error, because nothing could be shown without pages.
 */
import { constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { keys } from '@/core/keys'
import { network } from '@/core/network'
import { inTime } from '@/core/patience'
import { FailedRequest, webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { dataBaseObj } from '@/core/tables'
import { downloadDynamicQuestions } from '@/shared/device/download/questions'
import { CachedList } from '@/shared/device/lists/cachedList'
import { venuesWithKeyholders } from '@/shared/device/lists/keyholders'
import { civilRecoveryRules as storedRules, incidentConfiguration } from '@/shared/device/lists/lists'
import { venueAreas } from '@/shared/device/lists/venueAreas'
import { readQuestions, type QuestionRecord } from '@/shared/questions/question'
import { productSettings } from '../rules/counts'
import { layOut } from '../rules/layout'
import { policeForces } from './policeForces'
import type {
  CategoryOutcomeTypeList,
  CivilRecoveryConfiguration,
  FormConfiguration,
  IncidentConfiguration,
} from './configuration'

const CIVIL_RECOVERY_MODULE = 260

const formConfiguration = incidentConfiguration as CachedList<IncidentConfiguration>

/**
 * Partial, as the answer may lack a list or have null for it; the loader puts an empty list in its
 * place.
 */
const classification = new CachedList<Partial<CategoryOutcomeTypeList>>('reportCategories', () =>
  download(constanObject.Listcategory, WebRequestType.ReportCategory),
)

export const civilRecoveryRules = storedRules as CachedList<CivilRecoveryConfiguration>

/** What the form is made of: from the device, and from the server where the device has none. */
export async function loadFormConfiguration(): Promise<FormConfiguration> {
  // The names on the left follow the order of the calls below, so a new part needs the same place
  // in both. One rejection fails the whole load.
  const [incident, { category, outcome, type }, questions, venues, civilRecovery, areas, forces] =
    await Promise.all([
      loadForm(),
      classification.get(),
      loadQuestions(),
      venuesWithKeyholders(),
      civilRecoveryRules.stored(),
      venueAreas.stored(),
      policeForces.stored(),
    ])
  const menu = configuration.get('appMenuConfig')
  // `Object.values` reads a list and a record alike, and no menu at all means that no module is
  // installed.
  const installed = Object.values(menu?.modules_installed ?? {}) as { mod_id?: number | string }[]
  return {
    incident,
    classification: { category: category ?? [], outcome: outcome ?? [], type: type ?? [] },
    questions: readQuestions(questions),
    productFields: productSettings.filter(([name]) => same(menu?.[name], 1)).map(([, member]) => member),
    civilRecovery,
    areas: areas ?? [],
    policeForces: forces,
    hasCivilRecovery: installed.some(({ mod_id }) => same(mod_id, CIVIL_RECOVERY_MODULE)),
    venuesWithKeyholders: venues,
    accessLevel: parseInt(keys.get('access_level'), 10),
  }
}

/** A form without pages is asked for anew: the organisation may have made one since. */
async function loadForm(): Promise<IncidentConfiguration> {
  const stored = await formConfiguration.get()
  // Asked for again once at most; the answer has to pass the same test of its pages before it is
  // used.
  const form = layOut(stored).pages.length ? stored : await formConfiguration.refresh()
  if (layOut(form).pages.length) return form
  throw new Error('Your organisation has no report form yet. Please ask whoever manages it.')
}

async function loadQuestions(): Promise<QuestionRecord[]> {
  const stored = await dataBaseObj.getDatafromDataBase<QuestionRecord>('dynamicQuestion')
  // An organisation may have no questions at all, and must report without a network too, or on one that carries nothing.
  if (stored.length || !network.online) return stored
  // The wait is limited, so a network that never answers can't keep the form from opening. It may
  // end without a list, and then the stored one is returned.
  const questions = await inTime(downloadQuestions()).catch((failure) => {
    // Without a status no answer came, and the form opens with what is stored. A refusal such as a
    // 500 has one and is thrown on, so that nobody reports without questions that should be there.
    if (failure instanceof FailedRequest && !failure.status) return stored
    throw failure
  })
  return questions ?? stored
}

/**
 * Stores the questions before returning them, so the next opening finds them on the device. An
 * empty answer leaves nothing to find and is asked for again.
 */
async function downloadQuestions(): Promise<QuestionRecord[]> {
  const questions = await downloadDynamicQuestions(WebRequestType.DYNAMIC_QUESTION, { progress: true })
  await configuration.replace({ dynamicQuestion: questions })
  return questions
}

function download<Answer>(url: string, requestType: number): Promise<Answer> {
  return webRequestObject.postRequest<Answer>('GET', url, null, requestType, { progress: true })
}
