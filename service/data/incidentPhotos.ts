/*
 * Adds invented photos to the incidents that have a type. The type decides which scenes are
 * possible, a draw decides which of them stay, and each that stays becomes one row of
 * `incident_files`.
 */
import { Chance } from '../invented'
import type { Store } from '../store'
import { typeIds, type Type } from './fixed/classification'
import { sceneContent, scenesOf } from './pictures/scenes'

export const after = ['incidents', 'reports']
export const onlyNew = true

/** Most people take photos of what can be seen. */
export function firstData(store: Store): void {
  const chance = new Chance('photos')
  // Turns `typeIds` round, from id to name; a type id that is missing there would reach `scenesOf`
  // as undefined.
  const types = new Map(Object.entries(typeIds).map(([type, id]) => [Number(id), type as Type]))
  for (const { id, type_id } of store.all<{ id: number; type_id: number }>(
    'SELECT id, type_id FROM incidents WHERE type_id IS NOT NULL ORDER BY id',
  )) {
    // A draw of 0 drops the scene, so an incident may end up without photos.
    const scenes = scenesOf(types.get(type_id)!).filter(() => chance.below(3))
    scenes.forEach((scene, place) =>
      store.insert('incident_files', {
        incident_id: id,
        temporary_id: String(place + 1),
        module: 1,
        name: `IMG_${2000 + chance.below(7000)}.svg`,
        media_type: 'image/svg+xml',
        content: sceneContent(scene),
      }),
    )
  }
}
