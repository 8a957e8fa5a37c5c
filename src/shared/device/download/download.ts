import { address, constanObject } from '@/core/addresses'
import { listOf, same } from '@/core/compare'
import { checkFeature } from '@/core/config'
import { configuration } from '@/core/configuration'
import { serverTime } from '@/core/dates'
import { platform } from '@/core/device/platform'
import { failureText } from '@/core/failure'
import { FullDevice, keys, personalKeys } from '@/core/keys'
import { position } from '@/core/position'
import { FailedRequest, webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import type { CacheTable } from '@/core/tables'
import { withoutGaps, type Documents } from './documents'
import { downloadDynamicQuestions } from './questions'
import { readApart } from './readApart'
import { mockGetAllConfig } from './sample'

const ATTEMPTS = 4
const PAUSE = 250

/** Whoever wants these next asks for them anew: they offer what the configuration has. */
const outdated = {
  elasticSearchConfig: undefined,
  elasticSearchTaskConfig: undefined,
  countryStateVenuZoneCity: undefined,
}

/**
 * Brings the organisation's configuration onto the device: menus, rights, texts, lists and the incident form. It is
 * written at once, when all of it has arrived, so a page never works with half of it. Resolves when the main page may
 * open; rejects after the fourth failure in a row.
 */
export async function downloadConfiguration(): Promise<void> {
  try {
    for (let whose = ''; whose !== owner();) {
      whose = owner()
      await bringAll(whose).catch((failure) => {
        // Somebody else has signed in meanwhile, which ended the earlier session.
        if (whose === owner()) throw failure
      })
    }
    // The main page would send them back here without a word.
    if (!hasConfiguration())
      throw new Error('There is no menu for you. Please ask whoever manages your account.')
  } catch (failure) {
    // The next sign-in finds a new version and tries again.
    keys.set('incident_version', 0)
    if (failure instanceof FullDevice) throw failure
    throw new Error(`Failed to download configuration \n${failureText(failure)}`)
  }
}

/** The same for whoever signs in; on a full device they go on with what it has of theirs. Tells whether it is new. */
export const renewConfiguration = (): Promise<boolean> =>
  downloadConfiguration().then(
    () => true,
    (failure) => {
      if (failure instanceof FullDevice && hasConfiguration()) return false
      throw failure
    },
  )

/** Some browsers name no reason where there is no room. */
const store = (documents: Documents) =>
  configuration.replace(documents).catch((failure?: Error) => {
    throw failure && failure.name !== 'QuotaExceededError' ? failure : new FullDevice()
  })

async function bringAll(whose: string): Promise<void> {
  await forgetOtherUsers()
  const all = new Attempts()
  // The server compares it with its own times.
  const [day, time] = serverTime().split(' ')
  const beside: Documents = {}
  const bring = async (table: CacheTable, request: () => Promise<unknown>) => {
    beside[table] = withoutGaps(await all.of(request))
  }
  const side = Promise.all([
    bring('QuickAddSet', () => configured('quick-add', 102)),
    bring('FeatureFlag', () => configured('feature-flag', 103)),
    bring('dynamicQuestion', () => downloadDynamicQuestions('dynamicQuestions')),
  ])
  // Whoever fails first is told; the other failures are the same story.
  side.catch(() => {})

  const documents = await all.of(async (repeated) => {
    const content = await fullConfiguration(repeated)
    // Phones can't read on in what a page had when it was left, and it comes anew.
    return (await saysUnchanged(content)) ? undefined : readApart({ content })
  })
  // Then nobody waits for the others, but what has come is kept.
  if (!documents) return store(beside)
  await side
  await store({ ...outdated, ...documents, ...beside })
  // Only now: a download that never arrived must not count as the last one.
  keys.set('log_TimeStamp', day)
  keys.set('log_time', time.split(':').map(Number).join(':'))
  keys.set('configurationOf', whose)
}

async function fullConfiguration(repeated: boolean): Promise<Blob> {
  if (checkFeature('getMock')) return mockGetAllConfig.getData()
  const last = keys.get('log_TimeStamp')
  // If the clock was ahead then, the device would be told for as long that nothing has changed.
  const known = last <= serverTime().slice(0, 10) && last
  const date = known && (repeated || platform.name !== 'ios') ? `${known} ${keys.get('log_time')}` : undefined
  const url = address(constanObject.getAllConfig, { ...position, date })
  const options = { timeOut: Infinity, binary: true }
  return webRequestObject.postRequest('GET', url, null, WebRequestType.GET_ALL_CONFIG, options)
}

/** `{"data":1}` in place of a configuration: the device has all that there is. */
async function saysUnchanged(answer: Blob): Promise<boolean> {
  return answer.size < 100 && same(JSON.parse(await answer.text()).data, 1)
}

async function configured(part: string, requestType: number): Promise<unknown[]> {
  const url = address(constanObject.CONFIGURATION, part)
  return listOf((await webRequestObject.postRequest<{ data: unknown[] }>('GET', url, null, requestType)).data)
}

const owner = () => `${keys.get('SITE_ID')}/${keys.get('userId')}`

/** Whether the device has a configuration, and that of the person who is signed in. */
export function hasConfiguration(): boolean {
  return configuration.get('appMenuConfig') !== undefined && keys.get('configurationOf') === owner()
}

/** Nobody inherits another user's menus and rights. What waits to be sent stays for its owner. */
async function forgetOtherUsers(): Promise<void> {
  await configuration.load()
  if (hasConfiguration()) return
  keys.remove('log_TimeStamp', 'log_time', 'configurationOf', ...personalKeys)
  await configuration.clear()
}

/** Requests that are repeated until they succeed, all together allowed a few failures in a row. */
class Attempts {
  private failures = 0

  async of<Answer>(request: (repeated: boolean) => Promise<Answer>): Promise<Answer> {
    for (let repeated = false; ; repeated = true) {
      try {
        const answer = await request(repeated)
        this.failures = 0
        return answer
      } catch (failure) {
        const ended = failure instanceof FailedRequest && (failure.status === 400 || failure.status === 401)
        if (ended || ++this.failures >= ATTEMPTS) throw failure
        // A server in trouble, or a network that comes back, needs a moment.
        await new Promise((done) => setTimeout(done, PAUSE * 2 ** this.failures))
      }
    }
  }
}
