import { accounts } from '../../service/data/accounts'
import { createServer } from '../../service/server'
import { openStore } from '../../service/store'
import { temporaryFolder } from '../../tools/temporary'

/** A service of its own with first data and everybody signed in: their tokens by their e-mail addresses. */
export async function everybodySignedIn() {
  const store = await openStore(':memory:')
  const app = await createServer(store, temporaryFolder())
  const tokens: Record<string, string> = {}
  for (const { email, password } of accounts) {
    const payload = { email, password, imei: 'web', answer1: 'biscuit', answer2: 'poole' }
    tokens[email] = (await app.inject({ method: 'POST', url: '/api/v1/login', payload })).json().token
  }
  /** The answer to somebody who asks or, with a payload, sends something; a refusal has its status as `refused`. */
  async function ask(email: string, path: string, payload?: object) {
    const headers = { authorization: `Bearer ${tokens[email]}` }
    const method = payload ? 'POST' : 'GET'
    const answer = await app.inject({ method, url: `/api/v1/${path}`, payload, headers })
    return answer.statusCode === 200 ? answer.json() : { ...answer.json(), refused: answer.statusCode }
  }
  return { store, app, tokens, ask }
}
