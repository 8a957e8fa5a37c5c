/*
 * Plays through presses on Next that come faster than records load, with a plain ref in place of
 * the address.
 */
import { expect, test } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { useNeighbours } from './neighbours'

test('whoever presses Next three times while the first record still loads gets three records further', async () => {
  const [id, last] = [ref(1), 5]
  const linkOf = (record: number) => ({
    link: { previous: record - 1, next: record < last ? record + 1 : 0 },
  })
  const shown = ref(linkOf(1))
  const steps = effectScope().run(() =>
    useNeighbours(
      () => String(id.value),
      () => shown.value,
      (wanted) => (id.value = Number(wanted)),
    ),
  )!
  const arrive = async () => {
    shown.value = linkOf(id.value)
    await nextTick()
  }
  // The first press opens 2; the other two find no neighbour yet and are counted. Each arrival
  // spends one, so 3 and 4 follow, and 5 stays unvisited.
  for (let press = 0; press < 3; press++) steps.go(steps.around.value?.next)
  const visited = [id.value]
  for (let record = 0; record < 4; record++) {
    await arrive()
    visited.push(id.value)
  }
  expect(visited).toEqual([2, 3, 4, 4, 4])
  expect(steps.around.value).toEqual({ previous: 3, next: 5 })
})
