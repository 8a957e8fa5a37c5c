/*
 * Starts the service from the command line: reads switches and settings, prepares the data folder,
 * opens the store, serves the application and lists the accounts to sign in with. The order
 * matters: all that can be refused without touching data comes first, and the store is open before
 * the server that works on it. Failures expected on the way go through `end`, which prints one
 * message and exits with code 1.
 */
import { mkdirSync } from 'node:fs'
import { createServer as createProbe } from 'node:net'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { refreshPages } from '../tools/pages'
import { accounts } from './data/accounts'
import { forget, isDamaged, reasonOf } from './folder'
import { servePages, serveSources } from './pages'
import { fits } from './passwords'
import { hostedConfiguration } from './routes/hosted/configuration'
import { createServer } from './server'
import { growStore, largest, openStore } from './store'

const USAGE = `npm start                the service with what it kept
npm start -- --fresh     forgets everything, then starts with the first data
npm start -- --empty     forgets everything, then starts with no more than is needed to sign in
npm start -- --grow      adds 50,000 venues, 20,000 staff, 1,000,000 incidents and vehicles, and other
                         records, to measure with
npm start -- --hosted    lets people sign in at an identity service and shows the menus and forms of an example

Settings: PORT (8080), and DATA (data), the folder in which the service keeps everything.`

/**
 * The type `never` tells the compiler that nothing goes on after a call, so values checked before
 * it count as valid below.
 */
function end(text: string): never {
  console.error(text)
  process.exit(1)
}

function switches() {
  const flag = { type: 'boolean', default: false } as const
  try {
    // Throws on a switch it doesn't know, so a mistyped one ends the start instead of being
    // ignored.
    return parseArgs({
      options: { fresh: flag, empty: flag, grow: flag, hosted: flag, dev: flag, help: flag },
    }).values
  } catch (failure) {
    return end(`${(failure as Error).message}\n\n${USAGE}`)
  }
}

/** Asked before anything else, so that a second start never touches the data of the first. */
function refuseTakenPort(port: number): Promise<void> {
  return new Promise((free) => {
    const probe = createProbe()
    probe.on('error', (failure: NodeJS.ErrnoException) =>
      end(
        failure.code === 'EADDRINUSE'
          ? `Port ${port} is in use already. Choose another one: PORT=${port + 1} npm start`
          : `Port ${port} can't be used: ${failure.message}`,
      ),
    )
    // Tries the same address as the server later on. The promise is fulfilled only once the probe
    // is closed, or it would hold the port itself.
    probe.listen(port, '127.0.0.1', () => probe.close(() => free()))
  })
}

const chosen = switches()
if (chosen.help) {
  console.log(USAGE)
  process.exit()
}
/**
 * An empty PORT counts as not set. A text such as "abc" becomes NaN and is refused in the next
 * line.
 */
const port = Number(process.env.PORT || 8080)
if (!Number.isInteger(port) || port < 1 || port > 65_535) end(`PORT is no port: "${process.env.PORT}".`)
const data = process.env.DATA || 'data'
const database = join(data, 'service.db')
const files = join(data, 'files')

await refuseTakenPort(port)
if (!chosen.dev) await refreshPages('tmp/pages').catch((failure: Error) => end(failure.message))
try {
  // Has to come before the folder is made and the store is opened, since it removes what both of
  // them use.
  if (chosen.fresh || chosen.empty) forget(database, files)
  mkdirSync(files, { recursive: true })
} catch (failure) {
  end(`The folder "${data}" can't be used: ${reasonOf(failure as Error)}.`)
}
const store = await openStore(database, { empty: chosen.empty }).catch((failure: Error) => {
  const advice = `
If it was put back from a copy, move ${database}-wal and ${database}-shm elsewhere and start again. Don't delete them: after
a crash they hold the last work.
To forget everything instead: npm start -- --fresh`
  return end(`${database} can't be used: ${reasonOf(failure)}.${isDamaged(failure) ? advice : ''}`)
})
if (chosen.grow) {
  console.log('Adding venues, staff, incidents and other records; this takes a few minutes …')
  await growStore(store, largest)
}

/**
 * Mail isn't sent but printed on the console, where whoever runs the service can read it.
 */
const app = await createServer(store, files, (address, text) => console.log(`Mail to ${address}: ${text}`))
if (chosen.hosted) {
  app.get('/appconfig.js', (_request, reply) => reply.type('text/javascript').send(hostedConfiguration()))
}
if (chosen.dev) await serveSources(app)
else servePages(app, 'tmp/pages')
await app.listen({ port, host: '127.0.0.1' })

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, async () => {
    // Requests still running may need the store, so the server closes first. A second signal of
    // the same kind meets no handler and ends the process at once.
    await app.close()
    store.close()
    process.exit()
  })
}

/**
 * The longest entry plus two spaces, so that the columns line up.
 */
const widest = (field: 'email' | 'password') =>
  Math.max(...accounts.map((account) => account[field].length)) + 2
const [email, password] = [widest('email'), widest('password')]
console.log(`\nOpen http://localhost:${port} and sign in as one of these (Ctrl+C ends the service):\n`)
for (const account of accounts) {
  const kept = store.one<{ password: string }>('SELECT password FROM users WHERE email = ?', [account.email])
  // The first password is shown only while it still fits the one in the store; otherwise its
  // column stays blank.
  const [secret, purpose] = fits(account.password, kept?.password)
    ? [account.password, account.purpose]
    : ['', 'has chosen another password']
  console.log(`  ${account.email.padEnd(email)}${secret.padEnd(password)}${purpose}`)
}
console.log()
