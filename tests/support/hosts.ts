/*
 * Lets test workers share a few long-lived service processes. The setup runs a small directory
 * server whose address workers get as `hosts`; asked for a worker's number, it starts or finds a
 * host process and answers its URL. A worker then sends that host a request and keeps it open for
 * as long as it needs its instance.
 */
import { fork, type ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { createServer, get, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { TestProject } from 'vitest/node'
import type { Instance } from './instance'

declare module 'vitest' {
  interface ProvidedContext {
    /** Address that names the host of services for a worker. */
    hosts: string
  }
}

interface Host {
  url: string
  firstData: string
}

/**
 * Workers share by remainder: with 4, worker 5 gets the same host as worker 1.
 */
const MOST = 4

/** Starts the first host with the tests, and others when more workers ask for services. */
export default async function setup(project: TestProject) {
  let processes: ChildProcess[] = []
  let hosts: Promise<Host>[] = []

  const start = async (firstData: string[] = []): Promise<Host> => {
    const host = fork('tools/run.mjs', ['tests/support/host.ts', ...firstData], { execArgv: [] })
    // It ends with the test run, which doesn't wait for it.
    host.unref()
    host.channel?.unref()
    processes.push(host)
    // The race also handles this rejection when the host exits long after its message, so an
    // ordinary end raises no unhandled rejection.
    const ended = once(host, 'exit').then(() => Promise.reject(new Error('The service does not start.')))
    return ((await Promise.race([once(host, 'message'), ended])) as [Host])[0]
  }
  const end = () => {
    for (const host of processes) if (host.connected) host.disconnect()
    processes = []
    hosts = []
  }
  const hostOf = (worker: number): Promise<Host> => {
    // Promises are kept, not results, so workers that ask at the same time share one start. Later
    // hosts wait for the first because they copy its data file instead of making their own.
    hosts[0] ??= start()
    return (hosts[worker % MOST] ??= hosts[0].then(({ firstData }) => start([firstData])))
  }

  const directory = createServer((request, response) => {
    hostOf(Number(request.url!.slice(1))).then(
      ({ url }) => response.end(url),
      (failure: Error) => response.writeHead(500).end(failure.message),
    )
  })
  await once(directory.listen(0, '127.0.0.1').unref(), 'listening')
  project.provide('hosts', `http://127.0.0.1:${(directory.address() as AddressInfo).port}`)
  // Starts the first host ahead of demand. A failure is dropped here since the kept promise
  // repeats it to whoever asks.
  hostOf(0).catch(() => {})
  project.onTestsRerun(end)
}

/** Opens a service for a test file. */
export async function openHosted(hosts: string, pages?: string): Promise<Instance> {
  const answer = await fetch(`${hosts}/${process.env.VITEST_POOL_ID ?? 0}`)
  const host = await answer.text()
  if (!answer.ok) throw new Error(host)
  const request = get(`${host}/${pages ? `?pages=${encodeURIComponent(pages)}` : ''}`)
  const [response] = (await once(request, 'response')) as [IncomingMessage]
  const [instance] = (await once(response, 'data')) as [Buffer]
  return { ...JSON.parse(instance.toString()), close: () => request.destroy() }
}
