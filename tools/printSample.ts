/*
 * Prints the source of a module with two exports, taken from a service that lives only in memory
 * and is called without a network port. Standard output is the result and gets built into the
 * pages, so nothing else may be printed there.
 */
import { accounts } from '../service/data/accounts'
import { createServer } from '../service/server'
import { openStore } from '../service/store'

/** Prints a module with the answers that the first account gets from a new service, as texts. */
async function print(): Promise<void> {
  const store = await openStore(':memory:')
  const app = await createServer(store, '')
  const { email, password } = accounts[0]
  const { token } = (
    await app.inject({ method: 'POST', url: '/api/v1/login', payload: { email, password } })
  ).json()
  const answers = { configuration: 'GetAllConfig', questions: 'GenerateDynamicQuestions' }
  for (const [name, path] of Object.entries(answers)) {
    const headers = { authorization: `Bearer ${token}` }
    const { statusCode, body } = await app.inject({ url: `/api/v1/${path}`, headers })
    // The error ends the program with a failure, so no module with an error message as its answer
    // gets built.
    if (statusCode !== 200) throw new Error(`${path}: ${body}`)
    // The body is text already; encoding it again makes it a string literal, which whoever imports
    // it has to parse.
    console.log(`export const ${name} = ${JSON.stringify(body)}`)
  }
  await app.close()
  store.close()
}

await print()
