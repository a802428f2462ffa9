import { promisifyRequest, type UseStore } from 'idb-keyval'

/*
 * WebKit freezes a page that the member leaves, to show it again on the way back. A transaction that waits for the page's
 * code then stays open, and all later ones wait behind it, also those of the next page.
 */

/** Transactions that would stay open. */
const running = new Set<IDBTransaction>()
/** While the page is left: resolves when it is shown again. */
let shown: Promise<unknown> | undefined

addEventListener('pagehide', () => {
  shown = new Promise(resolve => addEventListener('pageshow', resolve, { once: true }))
  for (const transaction of running) {
    try {
      transaction.abort()
      running.delete(transaction)
    }
    catch {
      // It is being committed, which needs no more code.
    }
  }
})

/** Changes a store without reading it. The browser completes that by itself, even if the page is left right afterwards. */
export function writeOnly(use: UseStore, change: (store: IDBObjectStore) => void): Promise<void> {
  return use('readwrite', (store) => {
    change(store)
    const done = promisifyRequest(store.transaction)
    store.transaction.commit()
    return done
  })
}

/** For transactions that read: they are aborted when the page is left, and run again if it is shown again. */
export function interruptible(use: UseStore): UseStore {
  return async function run(mode, callback) {
    await shown
    let transaction: IDBTransaction | undefined
    try {
      return await use(mode, (store) => {
        ({ transaction } = store)
        running.add(transaction)
        transaction.addEventListener('complete', () => running.delete(store.transaction))
        return callback(store)
      })
    }
    catch (error) {
      if (!transaction || running.delete(transaction))
        throw error
      return run(mode, callback)
    }
  }
}
