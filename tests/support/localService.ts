import { once } from 'node:events'
import { createServer, request, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Store } from '../../service/store'
import type { Instance } from './instance'

interface Refusal {
  path: string
  status: number
  body: unknown
}

/**
 * The way from a device to a service of its own, which a test can disturb. The service opens with the first request
 * or `open`, so tests that need none don't wait for it.
 */
export class LocalService {
  readonly url: string
  private instance?: Promise<Instance>
  private data?: Store
  private readonly refusals: Refusal[] = []
  private readonly lost: string[] = []
  private reachable = true

  private constructor(
    private readonly server: Server,
    private readonly openInstance: () => Promise<Instance>,
  ) {
    this.url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
    server.on('request', (asked, response) => void this.answer(asked, response))
  }

  static async start(openInstance: () => Promise<Instance>): Promise<LocalService> {
    const server = createServer()
    await once(server.listen(0, '127.0.0.1'), 'listening')
    return new LocalService(server, openInstance)
  }

  async open(): Promise<void> {
    const { Store } = await import('../../service/store')
    this.instance ??= this.openInstance()
    this.data ??= new Store((await this.instance).database)
  }

  /** The service's database, once it is open. */
  get store(): Store {
    return this.data!
  }

  /** From now on no request gets an answer, as without a network. */
  cutOff(): void {
    this.reachable = false
    this.server.closeAllConnections()
  }

  reconnect(): void {
    this.reachable = true
  }

  /** The next request whose address contains the path is refused, with a text as a page; others are answered as ever. */
  refuseNext(
    path: string,
    status: number,
    body: unknown = { error: 'The service could not do this.' },
  ): void {
    this.refusals.push({ path, status, body })
  }

  /** The service gets the next request whose address contains the path, but the device hears no answer. */
  loseNextAnswer(path: string): void {
    this.lost.push(path)
  }

  /** Ends every disturbance. */
  calm(): void {
    this.refusals.length = this.lost.length = 0
    this.reachable = true
  }

  /** Starts over at the same address with first data. */
  async renew(): Promise<void> {
    await this.end()
    await this.open()
  }

  async close(): Promise<void> {
    this.server.close()
    await this.end()
  }

  private async end(): Promise<void> {
    this.server.closeAllConnections()
    this.data?.close()
    const instance = await this.instance
    this.data = this.instance = undefined
    instance?.close()
  }

  private async answer(asked: IncomingMessage, response: ServerResponse): Promise<void> {
    if (!this.reachable) return void asked.socket.destroy()
    const index = this.refusals.findIndex(({ path }) => asked.url?.includes(path))
    if (index >= 0) {
      const [{ status, body }] = this.refusals.splice(index, 1) as [Refusal]
      const isPage = typeof body === 'string'
      response.writeHead(status, { 'Content-Type': isPage ? 'text/html' : 'application/json' })
      response.end(isPage ? body : JSON.stringify(body))
      return
    }
    const lost = this.lost.findIndex((path) => asked.url?.includes(path))
    if (lost >= 0) this.lost.splice(lost, 1)
    try {
      this.instance ??= this.openInstance()
      passOn(asked, response, (await this.instance).url, lost >= 0)
    } catch (failure) {
      response.writeHead(500).end(String(failure))
    }
  }
}

function passOn(asked: IncomingMessage, response: ServerResponse, service: string, isLost: boolean): void {
  const { method, headers, url } = asked
  const passed = request(service + url, { method, headers }, (answer) => {
    if (isLost) return void asked.socket.destroy()
    response.writeHead(answer.statusCode!, answer.headers)
    answer.pipe(response)
  })
  passed.on('error', () => response.destroy())
  response.on('close', () => passed.destroy())
  asked.pipe(passed)
}
