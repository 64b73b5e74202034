/** The browser's side of `databaseInBrowser.ts`. It works on whichever database its build chose. */
import * as database from '@/platform/database/database'
import { keepSession } from '@/platform/local/accounts/session'
import { expectCount, firstResult, someInvoices, startImport } from './databaseWork'

const isFirebase = Boolean(process.env.EXPO_PUBLIC_FIREBASE_API_KEY)

if (!isFirebase) keepSession({ token: 'token', uid: 'shop', authTime: 0, claims: {} })

function open() {
  const db = database.getDb()
  if (isFirebase) void database.disableNetwork(db)
  return db
}

/** The browser goes on starting itself and the tab for a while, which would weigh on the shorter time only. */
const browserAtRest = () => new Promise((resolve) => setTimeout(resolve, 1000))

const timings = {
  /** Until the device's storage holds all of it. Firebase's client tells its listeners only then. */
  async import(count: number): Promise<number> {
    const db = open()
    await database.waitForListeners(db)
    const invoices = someInvoices(count)
    await browserAtRest()
    const start = performance.now()
    const answers = startImport(database, db, invoices)
    await (isFirebase ? database.waitForListeners(db) : Promise.all(answers))
    return performance.now() - start
  },

  async reopen(count: number): Promise<number> {
    await browserAtRest()
    const start = performance.now()
    expectCount(await firstResult(database, open()), count)
    return performance.now() - start
  },
}

export type Timings = typeof timings

Object.assign(globalThis, { timings })
