/** The log in the browser's IndexedDB, shared by all tabs. Headings lie apart from the lines, which take long to read. */
import type { Heading, LogHome, NewRecord, Tabs } from './logHome'

/** Raised when the log gets another form. The upgrade must then carry the books over: nobody else may have them. */
const VERSION = 3

/** Before it, no version was released, and what a trial left on a device is dropped. */
const FIRST_RELEASED = 3
const HEADINGS = 'headings'
const LINES = 'lines'
const DAMAGED = 'damaged'

/** In characters. The page stands still while the browser copies them, longest for the large records of a tidying. */
const MOST_AT_ONCE = 1_000_000
const MOST_TIDIED_AT_ONCE = 250_000

type Lines = readonly string[]

export function indexedDbHome(name: string): LogHome {
  // It is the first reader who hears of a failure.
  let connection = connect(name)
  connection.catch(() => {})

  async function begin(mode: IDBTransactionMode): Promise<IDBTransaction> {
    const stores = [HEADINGS, LINES, DAMAGED]
    try {
      return (await connection).transaction(stores, mode, { durability: 'strict' })
    } catch {
      // Browsers close the connections of a page that has been in the background for long.
      connection = connect(name)
      return (await connection).transaction(stores, mode, { durability: 'strict' })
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

  async function writeInSteps(records: readonly NewRecord[]): Promise<void> {
    const mostAtOnce = records[0]?.isTidied ? MOST_TIDIED_AT_ONCE : MOST_AT_ONCE
    const waiting = new Map<number, Lines>()
    let characters = 0
    for (const { position, makeLines } of records) {
      const lines = await makeLines()
      waiting.set(position, lines)
      for (const line of lines) characters += line.length
      const isLast = position === records.at(-1)?.position
      if (characters < mostAtOnce && !isLast) continue

      // Lines without a heading are not part of the log, so all of them count from the same moment on.
      await write((transaction) => {
        for (const [key, value] of waiting) transaction.objectStore(LINES).put(value, key)
        if (isLast) switchOver(records, transaction)
      })
      waiting.clear()
      characters = 0
    }
  }

  const dropLinesFrom = (position: number) =>
    write((transaction) => void transaction.objectStore(LINES).delete(IDBKeyRange.lowerBound(position)))

  /** Without those that the browser itself gives up. Any other failure may pass, and must not look like a loss. */
  async function readLines(keys: number | IDBKeyRange): Promise<Lines[]> {
    const lines = (await begin('readonly')).objectStore(LINES)
    try {
      return await resultOf(lines.getAll(keys))
    } catch (error) {
      if ((error as DOMException).name === 'NotReadableError') return []
      throw error
    }
  }

  return {
    async headingsAfter(position) {
      const headings = (await begin('readonly')).objectStore(HEADINGS)
      return resultOf<Heading[]>(headings.getAll(IDBKeyRange.lowerBound(position, true)))
    },

    async read(positions) {
      const [first = 0, last = first] = [positions[0], positions.at(-1)]
      const areNeighbours = last - first === positions.length - 1
      const found = areNeighbours ? await readLines(IDBKeyRange.bound(first, last)) : []
      if (found.length === positions.length) return found
      // One that is lost takes all along that are asked for with it.
      return Promise.all(positions.map(async (position) => (await readLines(position))[0]))
    },

    async write(records) {
      const [first] = records
      try {
        await writeInSteps(records)
      } catch (error) {
        // On a full device, lines that count for nothing would take the room of the next sale.
        if (first) await dropLinesFrom(first.position).catch(() => {})
        throw error
      }
    },

    async mend(records, damaged) {
      await write((transaction) => {
        for (const { lines, ...heading } of records) {
          transaction.objectStore(LINES).put(lines, heading.position)
          transaction.objectStore(HEADINGS).put(heading, heading.position)
        }
        transaction.objectStore(DAMAGED).add(damaged)
      })
    },

    dropDamaged: () => write((transaction) => void transaction.objectStore(DAMAGED).clear()),

    tabs: tabsSharing(name),
  }
}

async function connect(name: string): Promise<IDBDatabase> {
  const request = indexedDB.open(name, VERSION)
  request.onupgradeneeded = ({ oldVersion }) => {
    const { result } = request
    if (oldVersion >= FIRST_RELEASED) return
    for (const earlier of Array.from(result.objectStoreNames)) result.deleteObjectStore(earlier)
    for (const store of [HEADINGS, LINES]) result.createObjectStore(store)
    result.createObjectStore(DAMAGED, { autoIncrement: true })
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

function switchOver(records: readonly NewRecord[], transaction: IDBTransaction): void {
  const [first] = records
  const last = records.at(-1)
  if (first?.isTidied && last) {
    const tidied = IDBKeyRange.bound(first.previous, first.position, true, true)
    for (const store of [HEADINGS, LINES]) transaction.objectStore(store).delete(tidied)
    // Of a tidying that was cut short with its tab.
    transaction.objectStore(LINES).delete(IDBKeyRange.lowerBound(last.position, true))
  }
  for (const { makeLines: _, ...heading } of records)
    transaction.objectStore(HEADINGS).add(heading, heading.position)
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
    exclusively: (work) => keepingPageOpen(() => navigator.locks.request(name, work)),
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
