import { createStore, type UseStore } from 'idb-keyval'

/** What the device keeps apart from keys, for changes that take several requests in one transaction. */
export const device = createStore('keyval-store', 'keyval')

/** For what is written without a reading before: `set(name, value, atOnce)`. It gets through while the page closes. */
export const atOnce: UseStore = (mode, ask) =>
  device(mode, (store) => {
    const answer = ask(store)
    store.transaction.commit()
    return answer
  })
