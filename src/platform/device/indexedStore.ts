/** One store of the browser's IndexedDB. What was asked for is on the disk when the answer comes. */
export type IndexedStore = <Result>(
  mode: IDBTransactionMode,
  ask: (store: IDBObjectStore) => IDBRequest<Result>,
) => Promise<Result>

/** `store` is the only one in its database. */
export function indexedStore(database: string, store: string): IndexedStore {
  let connection: Promise<IDBDatabase> | undefined

  return async (mode, ask) => {
    const begin = async () => {
      connection ??= connect(database, store)
      return (await connection).transaction(store, mode, { durability: 'strict' })
    }
    const transaction = await begin().catch(() => {
      // Browsers close the connections of a page that has been in the background for long.
      connection = undefined
      return begin()
    })
    const request = ask(transaction.objectStore(store))
    return new Promise((resolve, reject) => {
      transaction.oncomplete = () => resolve(request.result)
      transaction.onabort = () => reject(transaction.error)
    })
  }
}

function connect(database: string, store: string): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(database, 1)
    request.onupgradeneeded = () => request.result.createObjectStore(store)
    request.onerror = () => reject(request.error)
    request.onsuccess = () => {
      // A tab with newer code would wait for this one for ever.
      request.result.onversionchange = () => request.result.close()
      resolve(request.result)
    }
  })
}
