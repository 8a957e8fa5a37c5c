import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { makeFirstData, openInstance } from './instance'

// A process that holds the services of many test files, so that none of these has to load the service's code. Each
// request opens an instance, which lasts as long as the request is kept open.
process.on('disconnect', () => process.exit())
if (!process.connected) process.exit()
const firstData = process.argv[2] ?? (await makeFirstData())

const server = createServer(async (request, response) => {
  const pages = new URL(request.url!, 'http://host').searchParams.get('pages')
  const { close, ...instance } = await openInstance(firstData, pages ?? undefined)
  response.on('close', close)
  response.write(JSON.stringify(instance))
})
server.listen(0, '127.0.0.1', () => {
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  // The test run may be over already.
  process.send!({ url, firstData }, () => {})
})
