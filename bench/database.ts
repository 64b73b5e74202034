/** The built-in database in memory, with its log and its access rules, against Firebase's client in memory. */
import { firestore } from '@/platform/database/firestore'
import type { Database, Query } from '@/platform/database/types'
import { accessRules } from '@/platform/local/access/rules'
import { DatabaseClient } from '@/platform/local/database/client/client'
import { operations } from '@/platform/local/database/client/operations'
import type { LogHome } from '@/platform/local/database/log/logHome'
import { memoryHome } from '@/platform/local/database/log/memoryHome'
import { DocumentServer } from '@/platform/local/database/server'
import { closeRealClient, openOfflineRealClient } from '@/platform/local/testing/realClient'
import { type Finding, median, timeOf } from './measure'
import {
  expectCount,
  firstResult,
  INVOICES,
  type Invoices,
  invoiceId,
  type Operations,
  someInvoices,
  startImport,
} from './support/databaseWork'

const COUNT = 10_000
/** The first two or three warm up the code, on both sides. */
const ROUNDS = 11

/**
 * What the two databases do differently. Everything else goes through `body`, so both run the same
 * steps.
 */
type Contender = {
  readonly body: Operations
  readonly open: () => Promise<Database>
  /** Ends when the import is as safe as this database can make it without a server. */
  readonly write: (db: Database, invoices: Invoices) => Promise<unknown>
  readonly close?: (db: Database) => Promise<void>
}

/**
 * The documents live in `home`, not in the client: opening the same home again is a new start on
 * the same data. The caller is always signed in as `shop`, so `subscribe` has nothing to report
 * and returns an empty unsubscribe.
 */
function openOurs(home: LogHome): Database {
  const callers = { current: () => ({ uid: 'shop' }), subscribe: () => () => {} }
  return new DatabaseClient(new DocumentServer(home), { rules: accessRules, callers })
}

const OURS: Contender = {
  body: operations,
  // A new home each time, so every round begins with an empty database.
  open: async () => openOurs(memoryHome()),
  write: (db, invoices) => Promise.all(startImport(operations, db, invoices)),
}

const THEIRS: Contender = {
  body: firestore,
  open: openOfflineRealClient,
  // The promises of the writes are left alone: Firebase settles them when a server confirms, and
  // offline none does. The listeners hear of the writes without one, so that is where the time
  // ends.
  write(db, invoices) {
    startImport(firestore, db, invoices)
    return firestore.waitForListeners(db)
  },
  close: closeRealClient,
}

/**
 * `target` says how many times faster than Firebase the step must be.
 */
type Step = {
  readonly what: string
  readonly target: number
  /** How many documents the work must give. */
  readonly count: number
  readonly work: (body: Operations, db: Database) => Promise<number>
}

/**
 * Calls `sharedData` for every document, so that reaching the contents is part of the time, and
 * gives their number for the check.
 */
const readShared = async (body: Operations, query: Query) =>
  (await body.getDocs(query)).docs.map((doc) => body.sharedData(doc)).length

/**
 * The order is part of the measurement: all steps of a round run on one database, so the first
 * read also pays for the sorting and the later ones find it done.
 */
const READS: readonly Step[] = [
  {
    what: 'read all (the first read sorts them)',
    target: 50,
    count: COUNT,
    work: (body, db) => readShared(body, body.collection(db, INVOICES)),
  },
  {
    what: 'read all, each copied',
    target: 15,
    count: COUNT,
    work: async (body, db) =>
      (await body.getDocs(body.collection(db, INVOICES))).docs.map((doc) => doc.data()).length,
  },
  {
    what: "query one customer's",
    target: 50,
    count: COUNT / 50,
    // The count of 200 holds only while `someInvoices` spreads the documents evenly over 50
    // customers.
    work: (body, db) =>
      readShared(
        body,
        body.query(body.collection(db, INVOICES), body.where('customerId', '==', 'customer-7')),
      ),
  },
  {
    what: 'query the newest 500',
    target: 50,
    count: 500,
    work: (body, db) =>
      readShared(
        body,
        body.query(body.collection(db, INVOICES), body.orderBy('date', 'desc'), body.limit(500)),
      ),
  },
  { what: 'first result of a listener', target: 100, count: COUNT, work: firstResult },
]

/** The median time of writing and then of each read, every round on a new database. */
async function timesOf({ body, open, write, close }: Contender): Promise<number[]> {
  const invoices = someInvoices(COUNT)
  const rounds: number[][] = []
  for (let round = 0; round < ROUNDS; round++) {
    const db = await open()
    // Each step is timed once per database, since a repeated import or first read would no longer
    // be the same work. The repetition comes from the outer loop.
    const times = [await timeOf(() => write(db, invoices), { rounds: 1 })]
    for (const { work, count } of READS) {
      // The check keeps a read that finds too little from passing as a fast one.
      times.push(await timeOf(async () => expectCount(await work(body, db), count), { rounds: 1 }))
    }
    rounds.push(times)
    await close?.(db)
  }
  // Turns the rounds into one median per step: place 0 is the write, and places 1 to 5 are the
  // `READS` in their order.
  return Array.from({ length: READS.length + 1 }, (_, step) =>
    median(rounds.map((times) => times[step] ?? 0)),
  )
}

/** The time from a write to its listener: the first write after a start, and those that follow. */
async function oneChangeAmong(count: number): Promise<{ first: number; later: number }> {
  // Outlives the databases opened on it, so each `start` finds the documents that the next line
  // writes.
  const home = memoryHome()
  await OURS.write(openOurs(home), someInvoices(count))
  let heard = 0
  let round = 0

  // Opens the database with a listener on all invoices, and returns once no write is pending. From
  // then on `heard` holds the number of documents in the latest snapshot's changes.
  async function start(): Promise<Database> {
    const db = openOurs(home)
    operations.onSnapshot(operations.collection(db, INVOICES), (snapshot) => {
      heard = snapshot.docChanges().map(({ doc }) => operations.sharedData(doc)).length
    })
    await operations.waitForPendingWrites(db)
    return db
  }

  // Ends when the listener has been told, not when the write is stored. `heard` is cleared first,
  // so the check fails if no snapshot comes, or if one brings more than the changed document.
  async function change(db: Database): Promise<void> {
    heard = 0
    // Steps of 97 pick a different document each time: 0, 97, 194. `total` is read after
    // `round++`, so the first change writes 1.
    void operations.updateDoc(operations.doc(db, INVOICES, invoiceId(round++ * 97)), { total: round })
    await operations.waitForListeners(db)
    expectCount(heard, 1)
  }

  const db = await start()
  const later = await timeOf(() => change(db), {
    rounds: 101,
    // Lets the storing of the previous change finish first, so that it does not weigh on the next
    // one.
    prepare: () => operations.waitForPendingWrites(db),
  })
  // Here each round gets a newly opened database from `start` and makes a single change on it.
  return { later, first: await timeOf(change, { rounds: ROUNDS, prepare: start }) }
}

/**
 * The measurements wait for one another, so they do not compete for the processor.
 */
export default async function benchmark(): Promise<Finding[]> {
  const ours = await timesOf(OURS)
  const oneChange = await oneChangeAmong(100_000)
  const theirs = await timesOf(THEIRS)
  // Putting the write before `READS` gives the same places as in `timesOf`, so each step meets its
  // own times on both sides.
  return [
    ...[{ what: 'write', target: 20 }, ...READS].map(({ what, target }, step) => ({
      what: `database, 10,000 documents: ${what}`,
      oursMs: ours[step] ?? Number.NaN,
      against: 'Firebase in memory',
      theirsMs: theirs[step] ?? Number.NaN,
      target: { atLeastTimesFaster: target },
    })),
    {
      what: 'database, 100,000 documents: one change reaches a listener',
      value: oneChange.later,
      unit: 'ms',
      atMost: 1,
    },
    { what: 'the same for the first change after a start', value: oneChange.first, unit: 'ms', atMost: 1 },
  ]
}
