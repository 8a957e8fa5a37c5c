export interface Upload {
  method: string
  url: string
  headers?: Record<string, string>
  body?: XMLHttpRequestBodyInit
  signal: AbortSignal
  /** Called whenever something has gone out or come in, with the part of the body that has gone out, from 0 to 1. */
  onMove: (part: number) => void
}

/** Does what `fetch` does, and tells how far it is, which `fetch` can't. */
export function upload({ method, url, headers, body, signal, onMove }: Upload): Promise<Response> {
  const way = new XMLHttpRequest()
  way.open(method, url)
  for (const [name, value] of Object.entries(headers ?? {})) way.setRequestHeader(name, value)
  way.upload.onprogress = ({ loaded, total }) => onMove(total ? loaded / total : 0)
  way.onprogress = () => onMove(1)
  const end = () => way.abort()
  return new Promise<Response>((resolve, reject) => {
    way.onload = () => {
      const { status, statusText } = way
      const type = way.getResponseHeader('content-type') ?? ''
      // An answer without content may have no body, not even an empty one.
      resolve(
        new Response(way.responseText || null, { status, statusText, headers: { 'content-type': type } }),
      )
    }
    way.onerror = way.onabort = () => reject(new TypeError('Nothing got through.'))
    signal.addEventListener('abort', end)
    if (signal.aborted) reject(signal.reason)
    else way.send(body)
  }).finally(() => signal.removeEventListener('abort', end))
}
