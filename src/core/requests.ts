import { contentOf, isJSON, isPage, isRaw } from './answers'
import { compareClocks } from './clock'
import { keys } from './keys'
import { offlineText } from './labels'
import { noteRefusal } from './lastSession'
import { log } from './log'
import { isCutOff, noteAnswer } from './network'
import { form, formWithPosition, query, testAddress } from './parameters'
import { WebRequestType, type RequestType } from './requestTypes'
import { endSession, isHeld, isOurs, sessionHeaders } from './session'
import { spinner } from './spinner'
import { upload } from './upload'
import { hearAnswer } from './upToDate'

export type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'

/** Refusals that say nothing of what was sent: nobody is signed in, the server is busy, or somebody else is at work on it. */
const passing = [400, 401, 408, 409, 425, 429]

/** A server in between may say so too, and takes it no other time either. */
const TOO_LARGE = 413

/** What servers in between say when they heard nothing of ours: it may have done what it was asked for. */
const between = [502, 503, 504]

/** Something else answered in place of the server. */
const PAGE = 'page'
const PAGE_TEXT =
  'The server did not answer, but something else did. Your network may want you to sign in to it first, or the service has a problem.'

/** Whether the server lets this person not do or see something: trying again changes nothing. */
export const isForbidden = (failure: unknown) => failure instanceof FailedRequest && failure.status === 403

/** A failed request. Its `message` is fit to be shown: the server's own text wherever it sent one. */
export class FailedRequest extends Error {
  override readonly name = 'FailedRequest'

  constructor(
    readonly requestType: RequestType | undefined,
    /** 0 when no answer came. */
    readonly status: number,
    readonly statusText: string,
    readonly responseText: string,
    /** The server's document; its `error` is a text, or texts by field. */
    readonly responseJSON: { error?: unknown } & Record<string, unknown>,
    /** The server says why. What stands in between, such as during an update, refuses with a page or a text. */
    readonly isExplained = true,
  ) {
    const said = readable(responseJSON)
    // "Bad Gateway" says nothing to anybody at work.
    const text = said && said !== statusText ? said : `The server could not do this (${status}).`
    super(status ? text : statusText === PAGE ? PAGE_TEXT : offlineText())
  }

  get error(): unknown {
    return this.responseJSON.error
  }

  /** The server doesn't take this as it is, and won't another time. */
  get isFinal(): boolean {
    const { status, isExplained } = this
    return status === TOO_LARGE || (isExplained && status >= 400 && status < 500 && !passing.includes(status))
  }
}

/** The answer may be all that got lost: the server may have done it. */
export const mayBeDone = (failure: unknown) =>
  failure instanceof FailedRequest && !failure.status && !isCutOff()

/** The server says that something no longer exists. */
export const isGone = (failure: unknown) =>
  failure instanceof FailedRequest && failure.status === 404 && failure.isExplained

/** For what deletes something: it has worked also where that was gone already. */
export async function untilGone(deletion: Promise<unknown>): Promise<void> {
  await deletion.catch((failure: unknown) => {
    if (!isGone(failure)) throw failure
  })
}

function readable(answer: Record<string, unknown>): string {
  const texts = [answer.error, answer.error_message, answer.static_error_message, answer.msg]
    // Texts by field belong at their fields; who has none shows them together.
    .map((said) => (typeof said === 'object' && said ? Object.values(said).join(' ') : said))
  return texts.find((text): text is string => typeof text === 'string' && text !== '' && !isRaw(text)) ?? ''
}

export interface RequestOptions {
  /** Shows the page's spinner while the request runs, with a text of its own or the usual one. */
  progress?: boolean | string
  signal?: AbortSignal
  /** For how many milliseconds nothing may go out or come in; Infinity waits as long as it takes. */
  timeOut?: number
  /** Much is sent, which goes on for as long as it makes progress. */
  upload?: boolean
  /** Hears how much of an upload has gone out, from 0 to 1. */
  onProgress?: (part: number) => void
  /** Hears whenever something goes out or comes in. */
  onMove?: () => void
  /** The answer is wanted as it came, a `Blob`, rather than as a document or text. */
  binary?: boolean
  /** Goes out also where the page is closed meanwhile. */
  keepalive?: boolean
}

const ANSWER = 300_000
/** Where somebody waits, or much is on its way that goes again later. Servers in between give up after the same time. */
const SILENCE = 60_000
const STORAGE = 120_000

interface Outgoing extends RequestOptions {
  method: Method
  url: string
  requestType?: RequestType
  headers?: Record<string, string>
  body?: XMLHttpRequestBodyInit
  /** Whether a refused token ends the session. */
  endsSession?: boolean
  logged?: boolean
  /** A file is wanted, which may be a page itself. */
  isFile?: boolean
  /** The browser keeps the answer, and asks whether it has changed. */
  kept?: boolean
}

/**
 * Every way to the servers. An operation resolves with the answer's document or throws a `FailedRequest`; a request
 * whose signal is aborted throws the signal's reason. Nothing is tried again here.
 */
export class WebRequestApi {
  /** Hears when somebody is refused something that their menus may still offer. */
  onForbidden = () => {}

  /** The usual request: parameters travel as a form, in the address of a GET, together with the device's position. */
  postRequest<Answer>(
    method: Method,
    url: string,
    parameters?: object | null,
    requestType?: RequestType,
    options?: RequestOptions,
  ): Promise<Answer> {
    return this.send<Answer>({
      ...options,
      ...carrying(method, testAddress(url), formWithPosition(parameters)),
      requestType,
      headers: sessionHeaders(),
      endsSession: requestType !== WebRequestType.reRegisterGCM,
      logged: true,
    })
  }

  /** A document sent as JSON. A refused token is only reported. */
  postRequestJSON<Answer>(
    method: Method,
    url: string,
    document?: object,
    requestType?: RequestType,
    options?: RequestOptions,
  ): Promise<Answer> {
    return this.send<Answer>({
      ...options,
      ...carrying(method, testAddress(url), formWithPosition(document), document && JSON.stringify(document)),
      requestType,
      headers: { 'Content-Type': 'application/json; charset=utf-8', ...sessionHeaders() },
      logged: true,
    })
  }

  /** One file under the name the server expects, with fields beside it. */
  postRequestBinary<Answer>(
    method: Method,
    url: string,
    fileKey: string,
    file: Blob,
    requestType?: RequestType,
    fields: Record<string, unknown> = {},
    options?: RequestOptions,
  ): Promise<Answer> {
    const body = new FormData()
    // The server reads the fields before the file arrives, so they go first.
    for (const [name, value] of Object.entries(fields)) body.append(name, String(value ?? ''))
    body.append(fileKey, file, file instanceof File ? file.name : 'file')
    return this.send<Answer>({
      upload: true,
      ...options,
      method,
      url,
      requestType,
      body,
      headers: sessionHeaders(),
      logged: true,
    })
  }

  /**
   * A large document that rarely changes, as it came. The browser keeps it and asks the server whether it has changed,
   * for which its address must stay the same.
   */
  getKeptDocument(url: string, requestType: RequestType, options?: RequestOptions): Promise<Blob> {
    return this.send<Blob>({
      ...options,
      method: 'GET',
      url: testAddress(url),
      requestType,
      headers: sessionHeaders(),
      endsSession: true,
      logged: true,
      binary: true,
      kept: true,
    })
  }

  /** A file of the server. */
  getDownloadedLink(
    method: Method,
    url: string,
    requestType?: RequestType,
    options?: RequestOptions,
  ): Promise<Blob> {
    const { Authorization } = sessionHeaders()
    return this.send<Blob>({
      timeOut: SILENCE,
      ...options,
      method,
      url,
      requestType,
      headers: Authorization && isOurs(url) ? { Authorization } : {},
      binary: true,
      isFile: true,
    })
  }

  /** Asks the storage and query service for credentials of its own. */
  postAWSLoginRequest<Answer>(url: string, requestType?: RequestType): Promise<Answer> {
    return this.postCustomRequest<Answer>('POST', url, '{}', {
      requestType,
      headers: {
        'Content-Type': 'application/json',
        Authorization: keys.get('token'),
        'x-org-id': keys.get('SITE_ID'),
      },
    })
  }

  /** A request to the storage and query service with the credentials of its logon. */
  postAWSFetchRequest<Answer>(
    method: Method,
    url: string,
    parameters?: object | string,
    requestType?: RequestType,
    options?: RequestOptions,
  ): Promise<Answer> {
    return this.postCustomRequest<Answer>(method, url, parameters, {
      ...options,
      requestType,
      headers: {
        'Content-Type': 'application/json',
        Authorization: keys.get('idToken_aws'),
        'x-access-token': keys.get('accessToken_aws'),
        'x-api-key': keys.get('apikey_aws'),
        'x-jwt-token': keys.get('jwt-token'),
      },
    })
  }

  /** Puts a CSV file, just as it is, at the address that the service handed out for it. */
  postAWSPutRequest(
    url: string,
    csv: Blob,
    requestType?: RequestType,
    options?: RequestOptions,
  ): Promise<void> {
    return this.postCustomRequest<void>('PUT', url, csv, {
      upload: true,
      ...options,
      requestType,
      headers: { 'Content-Type': 'text/csv' },
    })
  }

  /** Queries of the dashboards, which the service answers with the main server's token beside its own. */
  postAWSRequestCustomData<Answer>(
    method: Method,
    url: string,
    parameters?: object | string,
    options?: RequestOptions,
  ): Promise<Answer> {
    return this.postCustomRequest<Answer>(method, url, parameters, {
      ...options,
      headers: {
        'Content-Type': 'application/json',
        Authorization: keys.get('idToken_aws'),
        'x-laravel-auth': keys.get('token').replace('Bearer ', ''),
      },
    })
  }

  /** A request with exactly the given headers: no position, no session. */
  postCustomRequest<Answer>(
    method: Method,
    url: string,
    parameters: object | string | undefined,
    options: RequestOptions & { headers: Record<string, string>; requestType?: RequestType },
  ): Promise<Answer> {
    const target = testAddress(url, '/webwendle/')
    const sentAsItIs = typeof parameters === 'string' || parameters instanceof Blob
    const carried = sentAsItIs
      ? carrying(method, target, undefined, parameters)
      : carrying(method, target, parameters && form(parameters))
    return this.send<Answer>({ timeOut: STORAGE, ...options, ...carried })
  }

  private send<Answer>(request: Outgoing): Promise<Answer> {
    if (!request.progress) return this.exchange(request)
    const text = typeof request.progress === 'string' ? request.progress : undefined
    return spinner.during(() => this.exchange<Answer>(request), text)
  }

  private async exchange<Answer>(request: Outgoing): Promise<Answer> {
    if (!isHeld()) throw refused(request, 0, 'ended')
    const asked = performance.now()
    // Both ends in one signal by hand: not every browser in use has `AbortSignal.any`.
    const ended = new AbortController()
    const end = () => ended.abort()
    const timeOut = request.timeOut ?? (request.upload || spinner.works.length ? SILENCE : ANSWER)
    let timer: ReturnType<typeof setTimeout> | undefined
    const wait = () => {
      request.onMove?.()
      clearTimeout(timer)
      if (timeOut !== Infinity) timer = setTimeout(end, timeOut)
    }
    wait()
    request.signal?.addEventListener('abort', end)
    if (request.signal?.aborted) end()
    try {
      const { method, url, headers, body, keepalive } = request
      const { signal } = ended
      const onMove = (part: number) => {
        wait()
        request.onProgress?.(part)
      }
      const answer = request.upload
        ? await upload({ method, url, headers, body, signal, onMove })
        : await fetch(url, {
            ...{ method, headers, body, signal, keepalive },
            cache: request.kept ? 'no-cache' : 'no-store',
          })
      const came = Date.now()
      /** What a server in between says tells nothing of the time, nor that anything else gets through. */
      const hear = () => {
        compareClocks(answer.headers.get('date'), came)
        hearAnswer(asked)
      }
      if (answer.ok) {
        const document = await contentOf(answer, wait)
        const mayBePage = !request.isFile && (!request.binary || document.type.includes('html'))
        const text = mayBePage ? await document.text() : ''
        // No answer of the server has got here, so it counts as none.
        if (isPage(text)) throw refused(request, 0, PAGE)
        // Anything else may come from what the browser keeps.
        if (request.url.startsWith(APP_CONFIG.apiURL)) noteAnswer(asked)
        hear()
        if (request.binary) return document as Answer
        return (isJSON(answer) ? parse(text, request, answer.status) : text) as Answer
      }
      const failed = refused(request, answer.status, answer.statusText, await answer.text(), isJSON(answer))
      if (between.includes(answer.status) && !failed.isExplained) throw refused(request, 0, PAGE)
      hear()
      throw failed
    } catch (failure) {
      if (request.signal?.aborted) throw request.signal.reason
      const failed =
        failure instanceof FailedRequest
          ? failure
          : refused(request, 0, ended.signal.aborted ? 'timeout' : 'error')
      this.report(request, failed)
      throw failed
    } finally {
      clearTimeout(timer)
      request.signal?.removeEventListener('abort', end)
    }
  }

  private report(request: Outgoing, failed: FailedRequest): void {
    if (failed.status === 403) this.onForbidden()
    if (request.endsSession && (failed.status === 400 || failed.status === 401)) {
      // Neither a mistyped password nor a late answer to an earlier session says anything of this one.
      const isOwn = request.headers?.Authorization === keys.get('token')
      if (isOwn && request.requestType !== WebRequestType.LoginRequest) noteRefusal()
      endSession()
    } else if (request.logged) {
      log.error(`Error Status :${failed.status} ${failed.statusText}`)
      log.error(`Failed during request to  ${request.url.split('?')[0]}`)
    }
  }
}

/** Parameters travel in the address of a GET and otherwise as the body, unless that is another. */
function carrying(
  method: Method,
  url: string,
  fields?: URLSearchParams,
  body: XMLHttpRequestBodyInit | undefined = fields,
) {
  return method === 'GET' ? { method, url: query(url, fields) } : { method, url, body }
}

function parse(text: string, request: Outgoing, status: number): unknown {
  try {
    return text ? JSON.parse(text) : undefined
  } catch {
    throw refused(request, status, 'parsererror', text)
  }
}

function refused(request: Outgoing, status: number, statusText: string, body = '', json = false) {
  const responseText = body || statusText
  let said: FailedRequest['responseJSON'] | undefined
  try {
    if (json) said = JSON.parse(body)
  } catch {
    // The body is the error text.
  }
  const document = said ?? { error: responseText }
  return new FailedRequest(request.requestType, status, statusText, responseText, document, !!said?.error)
}

export const webRequestObject = new WebRequestApi()
