/*
 * Lists the categories of equipment, finds a piece by its number and adds new ones. Equipment
 * lives in the vehicles table under a kind of its own: the search filters by that kind and
 * addEquipment() sets it, so both have to agree. Each query is bound to the organisation of
 * whoever asks.
 */
import { modules } from '../../src/core/modules'
import { byName, type Clause } from '../clauses'
import { vehicleKinds } from '../data/vehicles'
import { receiveForm, type Making } from '../receivedForms'
import { Refusal } from '../refusal'
import { venueOfNew } from '../registers'
import type { Asked, Service, With } from '../server'
import { textOf } from '../texts'

/** What is special to equipment; its lists and details are those of the vehicles. */
export default function routes(app: Service): void {
  const { store } = app

  app.get('/api/v1/get_equpimentCategory', async ({ user }) => {
    // Some may only add equipment, and others only look at it.
    if (!user.may(modules.Equipment, 'open')) user.must(modules.Equipment, 'view')
    return {
      data: store.all(
        'SELECT id AS id_ctg, name AS name_ctg FROM equipment_categories WHERE org_id = ? ORDER BY name',
        [user.organisation],
      ),
    }
  })

  /** What a report says about a piece of equipment whose number somebody reads off it. */
  app.post<With<'asset'>>('/api/v1/get_equpiments/:asset', async ({ user, params }) => {
    user.must(modules.Equipment, 'view')
    // byName() supplies the condition and find() runs it, so the limits of organisation and kind
    // hold for whatever condition it tries.
    const find = ({ sql, values }: Clause) =>
      store.all(
        `SELECT id AS id_vtk, asset_number AS asset_no_vtk, title AS type_vtk, description AS description_vtk
         FROM vehicles WHERE org_id = ? AND kind = ? AND ${sql}`,
        [user.organisation, vehicleKinds.equipment, ...values],
      )
    // Spaces around the number are cut off first, and of several matches the first is taken.
    const [data] = byName(find, 'asset_number', params.asset.trim())
    if (!data) throw new Refusal(404, 'No equipment has this number.')
    return { data }
  })

  app.post('/api/v1/Add_Equipments', async (request) =>
    receiveForm(store, request, 'vehicles', (making) => ({ data: addEquipment(request, making) })),
  )

  function addEquipment({ user, input }: Asked, making: Making): number {
    user.must(modules.Equipment, 'add')
    const category_id = Number(input.title_vtk) || 0
    // A category has to belong to the same organisation. A missing or unreadable one becomes 0 and
    // goes through the same check, which ends in a 422 when no row is found.
    const category = store.one('SELECT id FROM equipment_categories WHERE id = ? AND org_id = ?', [
      category_id,
      user.organisation,
    ])
    if (!category) throw new Refusal(422, 'Please choose a category.')
    const item = {
      category_id,
      asset_number: textOf(input.asset_no_vtk),
      title: textOf(input.type_vtk),
      description: textOf(input.description_vtk),
    }
    // Organisation, author and kind are set here from the session and a constant; nothing that the
    // form says about them is read.
    return making.put(item, {
      ...{ org_id: user.organisation, created_by: user.id, kind: vehicleKinds.equipment },
      venue_id: venueOfNew(store, user, undefined),
    })
  }
}
