/** The browser's side of `cafeYear.ts`: it writes the books of the signed-in owner, and damages them. */
import { isoDay } from '@/core/values/days'
import { currentSession } from '@/platform/local/accounts/session'
import { deviceServer, privilegedDb } from '@/platform/local/database/deviceServer'
import type { Heading } from '@/platform/local/database/log/logHome'
import { type BatchOfRecords, cafeBatches, SALES_OF_A_YEAR } from './cafe'

/** Only the last sales are stored one by one, as the tills do it. That of years would take the benchmark an hour. */
const STORED_BY_TILLS = 500
const STORED_TOGETHER = 200

function store(batches: readonly BatchOfRecords[]): Promise<void> {
  const shop = `users/${currentSession()?.uid}`
  return privilegedDb.transact((documents) => {
    for (const batch of batches)
      for (const [name, row] of batch) documents.set(`${shop}/${name}/${row.id}`, row)
  })
}

const cafe = {
  /** Gives how many records the books then have. */
  async fill(years: number): Promise<number> {
    const sales = SALES_OF_A_YEAR * years
    let waiting: BatchOfRecords[] = []
    let count = 0
    let written = 0
    for (const batch of cafeBatches(sales, isoDay())) {
      waiting.push(batch)
      count += batch.length
      written++
      if (written < sales - STORED_BY_TILLS && waiting.length < STORED_TOGETHER) continue
      await store(waiting)
      waiting = []
    }
    await deviceServer().idle()
    return count
  },

  /** Changes one character among the archived books. */
  damage: (): Promise<void> =>
    new Promise((resolve) => {
      const opening = indexedDB.open('books-log')
      opening.onsuccess = () => {
        const transaction = opening.result.transaction(['headings', 'lines'], 'readwrite')
        const headings: IDBRequest<Heading[]> = transaction.objectStore('headings').getAll()
        headings.onsuccess = () => {
          const archived = headings.result.filter(({ collection }) => collection)
          const { position = 0 } = archived[archived.length >> 1] ?? {}
          const record: IDBRequest<string[]> = transaction.objectStore('lines').get(position)
          record.onsuccess = () => {
            const [first = '', ...others] = record.result
            transaction.objectStore('lines').put([first.replace(/.$/m, '!'), ...others], position)
          }
        }
        transaction.oncomplete = () => resolve(opening.result.close())
      }
    }),

  async count(): Promise<number> {
    await deviceServer().complete
    return deviceServer().documents.size
  },
}

export type Cafe = typeof cafe

Object.assign(globalThis, { cafe })
