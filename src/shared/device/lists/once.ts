/** Loads something the first time it is asked for; after a failure the next call tries again. */
export function once<T>(load: () => T | Promise<T>): () => Promise<T> {
  let loading: Promise<T> | undefined
  return () => {
    loading ??= (async () => load())().catch((failure) => {
      loading = undefined
      throw failure
    })
    return loading
  }
}
