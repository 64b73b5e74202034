/** Runs in a process of its own: opens a business of many records, changes it, and times what the user waits for. */
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { COLLECTIONS } from '@/core/books'
import { newId } from '@/core/records/record'
import { anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import { getDb, waitForListeners } from '@/platform/database/database'
import { accessRules } from '@/platform/local/access/rules'
import { keepSession } from '@/platform/local/accounts/session'
import { openFreshDatabase } from '@/platform/local/database/builtInDatabase'
import { deviceServer, privilegedDb } from '@/platform/local/database/deviceServer'
import { memoryHome } from '@/platform/local/database/log/memoryHome'
import { getFirebaseAuth } from '@/platform/signIn/auth'
import { keepIndexesReady } from '@/shell/runners/openingIndexes'
import { writeFlagKey } from '@/store/base/deviceKeys'
import { followUser } from '@/store/session/followUser'
import { migratedKey } from '@/store/session/migration'
import { whenData } from '@/store/state/snapshot'
import { useDayFigures, useOwedByCustomers, useWeekSales } from '@/store/views/home'
import { useInvoices } from '@/store/views/invoices'
import { useCheques } from '@/store/views/lists'
import { useNumberClashes } from '@/store/views/numberClashes'
import { useDebtors } from '@/store/views/parties'
import { useDueExpenses } from '@/store/views/schedules'
import { useTrialBalance } from '@/store/views/statements'
import { useOnTheWay } from '@/store/views/takings'
import { median } from '../measure'
import { bigBook } from './bigBook'

/** All in milliseconds. */
export type ChangeTimes = Readonly<Record<'firstSale' | 'laterSale' | 'homeAndList' | 'trialBalance', number>>

/**
 * The one value is token, uid and path segment alike, so the records written below belong to the
 * user who is then signed in.
 */
const OWNER = 'owner'
const ROUNDS = 15
const PER_BATCH = 1_000

/** What the home of a shop and the list of its documents show. */
const HOME_AND_LIST = [
  useDayFigures,
  useWeekSales,
  useOwedByCustomers,
  useDebtors,
  useOnTheWay,
  useCheques,
  useDueExpenses,
  useNumberClashes,
]

function readHomeAndList() {
  for (const view of HOME_AND_LIST) view.read()
  useInvoices.read(5)
  useInvoices.read(400)
}

/**
 * Works with two databases over one home. The first is opened without rules and filled in bulk,
 * the second starts from what the first has stored, and that is the one all later timings run on.
 */
async function openBusiness(records: number): Promise<void> {
  const home = memoryHome()
  openFreshDatabase({ home })
  const docs = Object.entries(bigBook(records, isoDay())).flatMap(([name, rows]) =>
    rows.map((record) => [`users/${OWNER}/${name}/${record.id}`, record] as const),
  )
  // The wait at the end of this function asks for settings too, so the books need this document
  // besides their records.
  docs.push([
    `users/${OWNER}/meta/settings`,
    { key: 'app', businessType: 'retail', nextNumber: 1_000_000 } as never,
  ])
  // One transaction takes at most PER_BATCH documents: 2,501 of them go in as 1,000, 1,000 and
  // 501.
  for (let start = 0; start < docs.length; start += PER_BATCH) {
    await privilegedDb.transact((documents) => {
      for (const [path, record] of docs.slice(start, start + PER_BATCH)) documents.set(path, record)
    })
  }

  keepSession({ token: OWNER, uid: OWNER, authTime: Date.now(), claims: {} })
  writeFlagKey(migratedKey(OWNER))
  // It has to be the same `home`, or the second database would open without the records just
  // written.
  openFreshDatabase({ home, rules: accessRules })
  await followUser(getFirebaseAuth().currentUser)
  // An empty collection counts as arrived, since an empty array is truthy; only one that is still
  // absent holds this up.
  await whenData((books) => Boolean(books.settings) && COLLECTIONS.every((name) => books[name]), 60_000)
}

/**
 * Awaiting the outcome lets it time plain functions and promises alike. If the work fails, the
 * error passes through and no time is given.
 */
async function timeOf(work: () => unknown): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

/**
 * The lines name product-0, product-7, product-14, product-21 and product-28. The promise is
 * returned, so that `timeOf` counts until the save has resolved.
 */
function sell() {
  const items = Array.from({ length: 5 }, (_, at) => anInvoiceLine({ productId: `product-${at * 7}` }))
  return saveInvoice(anInvoiceInput({ customerId: 'customer-7', date: isoDay(), items }))
}

/**
 * Shared by both series of `afterEachSale` and never reset: a repeated id would overwrite an
 * earlier sale instead of adding one.
 */
let arrivals = 0

/** A sale of another phone, half paid by card. Gives the moment at which it reached this one. */
async function receiveSale(): Promise<number> {
  // The digit in front is taken before the count goes up: the first id is 0-1, the eleventh a-11,
  // the seventeenth 0-17. Sorted by id, new sales therefore fall between earlier ones rather than
  // all at the end.
  const id = `${(arrivals % 16).toString(16)}-${++arrivals}`
  const stamp = { id, date: isoDay(), createdAt: isoTime() }
  let reached = 0
  // A later call overwrites an earlier one, so what counts is the last call before `stop`.
  const stop = deviceServer().observe(() => {
    reached = performance.now()
  })
  await privilegedDb.transact((documents) => {
    const payment = aPayment({ ...stamp, invoiceId: id, method: 'card', amount: 5_000 })
    documents.set(
      `users/${OWNER}/invoices/${id}`,
      anInvoice({ ...stamp, number: id, customerId: 'customer-8' }),
    )
    documents.set(`users/${OWNER}/payments/${id}`, payment)
  })
  stop()
  // The moment is already noted, so this wait is part of the time that `afterEachSale` works out.
  // Without it, the views could be read before the listeners have the sale.
  await waitForListeners(getDb())
  return reached
}

/**
 * The call ahead of the rounds is not timed. It brings the views up to date, so that each round
 * pays for one arriving sale and not for a first reading.
 */
async function afterEachSale(work: () => unknown): Promise<number> {
  work()
  const times: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    const reached = await receiveSale()
    work()
    times.push(performance.now() - reached)
  }
  return median(times)
}

async function measure(records: number): Promise<ChangeTimes> {
  await openBusiness(records)
  // As the app does once its home is drawn.
  keepIndexesReady()
  // The user reads his home before he sells. Node's source of random ids takes longer to load than a sale.
  readHomeAndList()
  newId()
  await new Promise((resolve) => setTimeout(resolve, 2_000))
  // Only one sale can be the first, so this is a single time, while later sales give a median. The
  // steps below run in the order written, each on books that the earlier ones have made larger.
  const firstSale = await timeOf(sell)
  const sales: number[] = []
  for (let round = 0; round < ROUNDS; round++) sales.push(await timeOf(sell))
  return {
    firstSale,
    laterSale: median(sales),
    homeAndList: await afterEachSale(readHomeAndList),
    trialBalance: await afterEachSale(() => useTrialBalance.read()),
  }
}

// The argument is the number of records. The process exits only in the callback of `send`, since
// leaving sooner could lose the message.
void measure(Number(process.argv[2])).then((times) => process.send?.(times, () => process.exit()))
