/**
 * The log in the browser's IndexedDB, shared by all tabs. Positions are keys, and none is used twice.
 * Entries that are stored together share a record, since every record costs a trip of its own to read.
 */
import { type LogHome, type LogLine, lineOf, type Tabs, textOf } from './logHome'

/** Raised when entries get a form that the code before would take for damage: it then cannot open the log. */
const VERSION = 2
const ENTRIES = 'entries'
const DAMAGED = 'damaged'

export function indexedDbHome(name: string): LogHome {
  // It is the first reader who hears of a failure.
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
      const last = transaction.objectStore(ENTRIES).openKeyCursor(later, 'prev')
      const records = await resultOf(transaction.objectStore(ENTRIES).getAll(later))
      // Requests end in the order in which they were made.
      return { entries: records.flatMap(linesIn), end: Number(last.result?.key ?? position) }
    },

    async append(entries, end) {
      await write((transaction) => addAfter(end, entries, transaction))
      return end + 1
    },

    async rewrite(entries, end, damaged) {
      await write((transaction) => {
        if (damaged.length > 0) transaction.objectStore(DAMAGED).add(damaged.map(textOf))
        transaction.objectStore(ENTRIES).delete(IDBKeyRange.upperBound(end))
        addAfter(end, entries, transaction)
      })
      return end + 1
    },

    tabs: tabsSharing(name),
  }
}

async function connect(name: string): Promise<IDBDatabase> {
  const request = indexedDB.open(name, VERSION)
  request.onupgradeneeded = ({ oldVersion }) => {
    if (oldVersion > 0) return
    request.result.createObjectStore(ENTRIES)
    request.result.createObjectStore(DAMAGED, { autoIncrement: true })
  }
  const connection = await resultOf(request)
  // A tab with newer code would wait for this one for ever.
  connection.onversionchange = () => connection.close()
  return connection
}

function resultOf<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

function addAfter(end: number, entries: readonly LogLine[], transaction: IDBTransaction): void {
  transaction.objectStore(ENTRIES).add(entries, end + 1)
}

/** In the first version a record was the text of one entry. */
function linesIn(record: unknown): LogLine[] {
  return Array.isArray(record) ? record : [lineOf(String(record))]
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
