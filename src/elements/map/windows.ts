/*
 * Keeps the list of windows open on a map, at most one for each item. The canvas makes a window
 * and gets a callback that takes it off the list; the view renders from that list.
 */
import { nextTick, shallowReactive, toRaw, type ShallowRef } from 'vue'
import type { Point } from '@/core/geometry'
import type { MapCanvas, MapWindow } from './canvas'
import type { MapMarker, MapShape } from './content'

interface OpenWindow<Item> extends MapWindow {
  id: symbol
  item: Item
}

/** The windows that stand open on a map; the view fills their elements. */
export function useWindows<Item>(canvas: ShallowRef<MapCanvas | undefined>) {
  const windows = shallowReactive<OpenWindow<Item>[]>([])

  async function open(content: MapMarker<Item> | MapShape<Item>, place: Point): Promise<void> {
    const item = content.item as Item
    if (!canvas.value || isOpen(item)) return
    const id = Symbol()
    const forget = () => {
      // Looked up by id at the time of closing, since positions shift as other windows go.
      const index = windows.findIndex((window) => window.id === id)
      if (index >= 0) windows.splice(index, 1)
    }
    const window = canvas.value.openWindow(place, !('kind' in content), forget)
    windows.push({ ...window, id, item })
    // The view fills the new element in this tick; `settle` has to come after it.
    await nextTick()
    window.settle()
  }

  const isOpen = (item: Item) => windows.some((window) => toRaw(window.item) === toRaw(item))

  /** Closes all, or those of items that are no longer on the map. */
  function close(kept: readonly { item?: Item }[] = []): void {
    const items = new Set(kept.map(({ item }) => toRaw(item)))
    // Goes through a copy, as closing may shorten the list meanwhile.
    for (const window of [...windows]) if (!items.has(toRaw(window.item))) window.close()
  }

  return { windows, open, close }
}
