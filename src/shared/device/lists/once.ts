import { PATIENCE } from '@/core/patience'

/**
 * Runs work once for all who ask meanwhile. Whoever asks after nothing has come in for longer than anybody should be held
 * up starts it anew; `onMove` tells of what comes in.
 */
export function shared<T>(work: (onMove: () => void) => Promise<T>): () => Promise<T> {
  let running: Promise<T> | undefined
  let moved = 0
  return () => {
    if (running && Date.now() - moved < PATIENCE) return running
    const onMove = () => void (moved = Date.now())
    onMove()
    const mine = work(onMove).finally(() => {
      if (running === mine) running = undefined
    })
    return (running = mine)
  }
}

/** Loads something the first time it is asked for; after a failure the next call tries again. */
export function once<T>(load: () => T | Promise<T>): () => Promise<T> {
  let loaded: { value: T } | undefined
  const bring = shared(async () => (loaded = { value: await load() }).value)
  return async () => (loaded ? loaded.value : bring())
}
