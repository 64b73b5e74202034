/**
 * The indexed database in which early versions kept the books on the device. It is only ever read and
 * deleted. Those versions ran in the browser, so a phone's engine, which has no such store, finds none.
 */

/** The rows of each table that the database has, by the table's name. */
export type LegacyTables = ReadonlyMap<string, readonly unknown[]>

export type LegacySabrelDB = {
  /** Nothing when the device holds no such database. Asking does not create one. */
  readTables(): Promise<LegacyTables | undefined>
  delete(): Promise<void>
}

const NAME = 'sabrel'

export const legacyDb: LegacySabrelDB = {
  async readTables() {
    const database = await openExisting()
    if (!database) return undefined
    try {
      const tables = Array.from(database.objectStoreNames, async (table) => {
        const rows = await resultOf(database.transaction(table).objectStore(table).getAll())
        return [table, rows] as const
      })
      return new Map(await Promise.all(tables))
    } finally {
      database.close()
    }
  },

  delete() {
    return new Promise((resolve, reject) => {
      const request = indexedDB.deleteDatabase(NAME)
      request.onsuccess = () => resolve()
      // Another tab has it open. The browser deletes it when that closes, and nobody need wait for it.
      request.onblocked = () => resolve()
      request.onerror = () => reject(request.error)
    })
  },
}

async function openExisting(): Promise<IDBDatabase | undefined> {
  if (typeof indexedDB === 'undefined') return undefined
  let isMissing = false
  const request = indexedDB.open(NAME)
  // Opened without a version, only a database that is not there needs an upgrade.
  request.onupgradeneeded = () => {
    isMissing = true
    request.transaction?.abort()
  }
  try {
    return await resultOf(request)
  } catch (error) {
    if (isMissing) return undefined
    throw error
  }
}

function resultOf<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}
