import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { webRequestObject, type Method } from '@/core/requests'
import { isTokenRefused, withCredentials } from '@/shared/application/session/storageLogon'
import type { Changes } from '@/shared/forms/entries/difference'
import type { Sent } from '@/shared/forms/entries/entry'
import type { Title, TitleFields } from './title'

/** Without an address of its service nothing is monitored. */
export const isMonitoring = () => !!APP_CONFIG.webWendleUrl

/** A title as its service takes it, which knows the blocked terms by two names. */
const recordOf = (fields: TitleFields) => ({ ...fields, blockTerms: fields.blockedTerms })

function ask<Answer>(method: Method, url: string, record?: object, signal?: AbortSignal): Promise<Answer> {
  return withCredentials(() => {
    const headers = { Authorization: keys.get('idToken_aws') }
    // The service wants JSON, but not by that name.
    const type = record && { 'Content-Type': 'application/x-www-form-urlencoded; charset=UTF-8' }
    return webRequestObject.postCustomRequest<Answer>(method, url, record && JSON.stringify(record), {
      headers: { ...headers, ...type },
      signal,
    })
  }, isTokenRefused)
}

/** All titles, or those whose text has the one given. */
export const listTitles = (signal?: AbortSignal, search?: string): Promise<Title[]> =>
  ask(
    'GET',
    address(constanObject.webWendleDataSearchTerms, { page: 0, sandbox: 'false', search }),
    undefined,
    signal,
  )

export const createTitle = (fields: TitleFields, sent: Sent): Promise<unknown> =>
  ask('PUT', constanObject.webWendleCreateSearchTerms, { id: '', ...recordOf(fields), ...sent })

export const updateTitle = (id: Id, fields: TitleFields & Changes, sent: Sent): Promise<unknown> =>
  ask('POST', constanObject.webWendleUpdateSearchTerms, { id, ...recordOf(fields), ...sent })

/** Incidents keep their links elsewhere, so these go after the title. */
export async function deleteTitle(id: Id): Promise<void> {
  await ask('DELETE', address(constanObject.webWendleDeleteSearchTerms, { id: Number(id) }))
  await webRequestObject.postRequest('DELETE', constanObject.webWendleForIncident, { tag_ids: Number(id) })
}

/** The titles linked to an incident, in the order in which they were linked. */
export async function titlesOf(incident: Id, signal: AbortSignal): Promise<Title[]> {
  const [{ tag_ids = [] }, titles] = await Promise.all([
    webRequestObject.postRequest<{ tag_ids?: Id[] }>(
      'GET',
      address(constanObject.webWendleForIncident, incident),
      null,
      undefined,
      { signal },
    ),
    listTitles(signal),
  ])
  return tag_ids.flatMap((id) => titles.find((title) => String(title.id) === String(id)) ?? [])
}

export const linkTitles = (incident: Id, titles: readonly Title[]): Promise<unknown> =>
  webRequestObject.postRequest('POST', constanObject.webWendleForIncident, {
    incident_id: incident,
    tag_details: titles,
  })

/** Links a title that was only just made, whose number nobody knows here. */
export const linkNewTitle = (incident: Id, fields: TitleFields, sent: Sent): Promise<unknown> =>
  webRequestObject.postRequest('POST', constanObject.webWendleForIncident, {
    incident_id: incident,
    tag_details: [recordOf(fields)],
    ...sent,
  })

export const unlinkTitles = (incident: Id, titles: readonly Title[]): Promise<unknown> =>
  webRequestObject.postRequest('DELETE', constanObject.webWendleForIncident, {
    incident_id: incident,
    tag_ids: titles.map(({ id }) => id),
  })
