import { constanObject, address } from '@/core/addresses'
import { same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { platform } from '@/core/device/platform'
import { keys } from '@/core/keys'
import { position } from '@/core/position'
import { FailedRequest, webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { documentsOf, type Parts } from './documents'

const ATTEMPTS = 4

/**
 * Brings the organisation's configuration onto the device: menus, rights, texts, lists and the incident form. It is
 * written at once, when all of it has arrived, so a page never works with half of it. Resolves when the main page may
 * open; rejects after the fourth failure in a row.
 */
export async function downloadConfiguration(): Promise<void> {
  await forgetOtherUsers()
  const all = new Attempts()
  const began = new Date()
  const side = Promise.all([
    all.of(() => configured('quick-add', 102)),
    all.of(() => configured('feature-flag', 103)),
    all.of(() =>
      webRequestObject.postRequest<unknown[]>(
        'GET',
        constanObject.dynamicQuestionUrl,
        null,
        'dynamicQuestions',
      ),
    ),
  ])
  // Whoever fails first is told; the other failures are the same story.
  side.catch(() => {})

  const { data } = await all.of((repeated) => fullConfiguration(repeated))
  if (same(data, 1)) return
  if (!data) throw new Error('The server sent none.')
  const [QuickAddSet, FeatureFlag, dynamicQuestion] = await side
  await configuration.replace({ ...documentsOf(data as Parts), QuickAddSet, FeatureFlag, dynamicQuestion })
  // Only now: a download that never arrived must not count as the last one.
  keys.set('log_TimeStamp', localDate(began))
  keys.set('log_time', [began.getHours(), began.getMinutes(), began.getSeconds()].join(':'))
  keys.set('configurationOf', owner())
}

function fullConfiguration(repeated: boolean) {
  const known = keys.get('log_TimeStamp')
  const date = known && (repeated || platform.name !== 'ios') ? `${known} ${keys.get('log_time')}` : undefined
  const url = address(constanObject.getAllConfig, { ...position, date })
  return webRequestObject.postRequest<{ data: Parts | number | string }>(
    'GET',
    url,
    null,
    WebRequestType.GET_ALL_CONFIG,
    {
      timeOut: Infinity,
    },
  )
}

async function configured(part: string, requestType: number): Promise<unknown> {
  const url = address(constanObject.CONFIGURATION, part)
  return (await webRequestObject.postRequest<{ data: unknown }>('GET', url, null, requestType)).data
}

const owner = () => `${keys.get('SITE_ID')}/${keys.get('userId')}`

/** Nobody inherits another user's menus and rights. What waits to be sent stays for its owner. */
async function forgetOtherUsers(): Promise<void> {
  if (keys.get('configurationOf') === owner()) return
  keys.remove('log_TimeStamp', 'log_time', 'configurationOf')
  await configuration.clear()
}

function localDate(time: Date): string {
  const two = (value: number) => String(value).padStart(2, '0')
  return `${time.getFullYear()}-${two(time.getMonth() + 1)}-${two(time.getDate())}`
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
      }
    }
  }
}
