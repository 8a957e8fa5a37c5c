import { receivedForm } from '../receivedForms'
import { Refusal } from '../refusal'
import type { Service, With } from '../server'

/** Tells devices whose answers got lost what has arrived. */
export default function routes(app: Service): void {
  app.get<With<'key'>>('/api/v1/receivedForm/:key', async ({ user, params }) => {
    const data = receivedForm(app.store, user, params.key)
    if (!data) throw new Refusal(404, 'Nothing of this has arrived.')
    return { data }
  })
}
