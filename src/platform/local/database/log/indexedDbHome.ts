/**
 * The log in the browser's IndexedDB, shared by all tabs. Positions are keys, and none is used twice.
 * Entries that are stored together share a record, since every record costs a trip of its own to read.
 */
import { type LogHome, linesOf, type Tabs } from './logHome'

/** Raised when entries get a form that the code before would take for damage: it then cannot open the log. */
const VERSION = 2
const ENTRIES = 'entries'
const DAMAGED = 'damaged'

export function indexedDbHome(name: string): LogHome {
  // Under way while the first reader waits for the tabs' lock. It is he who hears of a failure.
  let connection = connect(name)
  connection.catch(() => {})

  async function begin(mode: IDBTransactionMode): Promise<IDBTransaction> {
    try {
      return (await connection).transaction([ENTRIES, DAMAGED], mode, { durability: 'strict' })
    } catch {
      // Browsers close the connections of a page that has been in the background for long.
      connection = connect(name)
      return (await connection).transaction([ENTRIES, DAMAGED], mode, { durability: 'strict' })
    }
  }

  /** All of `change` is stored, or none of it. */
  async function write(change: (transaction: IDBTransaction) => void): Promise<void> {
    const transaction = await begin('readwrite')
    try {
      change(transaction)
      transaction.commit()
    } catch (error) {
      transaction.abort()
      throw error
    }
    await completion(transaction)
  }

  return {
    async readAfter(position) {
      const transaction = await begin('readonly')
      const later = IDBKeyRange.lowerBound(position, true)
      const entries = transaction.objectStore(ENTRIES).getAll(later)
      const last = transaction.objectStore(ENTRIES).openKeyCursor(later, 'prev')
      await completion(transaction)
      return {
        entries: entries.result.flatMap((record) => linesOf(String(record))),
        end: Number(last.result?.key ?? position),
      }
    },

    async append(entries, end) {
      await write((transaction) => addAfter(end, entries, transaction))
      return end + 1
    },

    async rewrite(entries, end, damaged) {
      await write((transaction) => {
        if (damaged.length > 0) transaction.objectStore(DAMAGED).add(damaged)
        transaction.objectStore(ENTRIES).delete(IDBKeyRange.upperBound(end))
        addAfter(end, entries, transaction)
      })
      return end + 1
    },

    tabs: tabsSharing(name),
  }
}

function connect(name: string): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(name, VERSION)
    request.onupgradeneeded = ({ oldVersion }) => {
      if (oldVersion > 0) return
      request.result.createObjectStore(ENTRIES)
      request.result.createObjectStore(DAMAGED, { autoIncrement: true })
    }
    request.onsuccess = () => {
      // A tab with newer code would wait for this one for ever.
      request.result.onversionchange = () => request.result.close()
      resolve(request.result)
    }
    request.onerror = () => reject(request.error)
  })
}

function addAfter(end: number, entries: readonly string[], transaction: IDBTransaction): void {
  transaction.objectStore(ENTRIES).add(entries.join(''), end + 1)
}

function completion(transaction: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve()
    transaction.onabort = () => reject(transaction.error)
  })
}

function tabsSharing(name: string): Tabs {
  const channel = new BroadcastChannel(name)
  return {
    // A page served without https has no locks. Of two tabs that then write at once, one fails on its key.
    exclusively: (work) =>
      keepingPageOpen(() => (isSecureContext ? navigator.locks.request(name, work) : work())),
    announce: () => channel.postMessage(null),
    onAnnounced(listener) {
      channel.addEventListener('message', listener)
      // A tab hears nothing while the browser keeps it frozen.
      document.addEventListener('visibilitychange', listener)
    },
  }
}

/** A page that closes now would take its unstored writes along, so the browser asks first. */
async function keepingPageOpen<Result>(work: () => Promise<Result>): Promise<Result> {
  const ask = (leaving: Event) => leaving.preventDefault()
  addEventListener('beforeunload', ask)
  try {
    return await work()
  } finally {
    removeEventListener('beforeunload', ask)
  }
}
