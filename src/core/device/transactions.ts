/**
 * Ends the page's database transactions when it is left. Browsers may keep a page to show it again, and one that is
 * frozen with a transaction open holds up everything that the next page wants to write. That goes for one that is told to
 * commit only now, too: so what must get through commits `atOnce`, and nothing is left of the others.
 */
export function endTransactionsWithPage(): void {
  const open = new Set<IDBTransaction>()
  let isLeft = false
  const end = (transaction: IDBTransaction) => {
    try {
      transaction.abort()
    } catch {
      // It has ended by itself, or will.
    }
  }
  addEventListener('pagehide', () => {
    isLeft = true
    open.forEach(end)
  })
  addEventListener('pageshow', () => (isLeft = false))

  const begin = IDBDatabase.prototype.transaction
  IDBDatabase.prototype.transaction = function (stores, mode, options) {
    if (isLeft && mode !== 'readwrite') throw new DOMException('The page was left.', 'AbortError')
    const transaction = begin.call(this, stores, mode, options)
    open.add(transaction)
    for (const event of ['complete', 'abort'])
      transaction.addEventListener(event, () => open.delete(transaction))
    // By then its only requests have been made, and those that are to get through are on their way.
    if (isLeft) queueMicrotask(() => end(transaction))
    return transaction
  }
}
