/** What one sale costs the open screen in a book of 100,000 records, and the share of each view in it. */
import { chromium } from '@playwright/test'
import { summariseDebtors } from '@/core/parties/debtors'
import { newestFirst } from '@/core/records/record'
import { deriveAll } from '@/core/sales/paymentState'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { useDocumentRows } from '@/store/views/documents'
import { useInvoiceSearch, useInvoices } from '@/store/views/invoices'
import { keptActivity } from '@/store/views/kept/activity'
import { useUnbackedChanges } from '@/store/views/lists'
import { useCustomerLedger, useDebtors, useSupplierBalances } from '@/store/views/parties'
import { useIncomeStatement, useJournal, useTrialBalance } from '@/store/views/statements'
import { useCostCoverage } from '@/store/views/takings'
import { findChromium } from '../e2e/support/chromium'
import { bundle, openScriptTab } from '../e2e/support/databasePage'
import { type Benchmark, type Finding, timeOf } from './measure'
import { bigBook } from './support/bigBook'
import type { PageTimes } from './support/viewsPage'
import { type Ask, HOME, MONTH, nextSale, openBooks, type Screen } from './support/viewWork'

/**
 * Sizes both books, the one opened in this process and the one that measurePage is asked for in
 * Chromium.
 */
const RECORDS = 100_000

/**
 * Each entry is a function, so that nothing is read until afterASale calls it. The activity feed
 * takes its data from getData() and makes no use of ask.
 */
const OTHER_SCREENS: Screen = {
  "a customer's account": (ask) => ask(useCustomerLedger, 'customer-7'),
  "the suppliers' balances": (ask) => ask(useSupplierBalances),
  'a search that finds nothing': (ask) => ask(useInvoiceSearch, 'لا شيء'),
  'all numbered documents': (ask) => ask(useDocumentRows, true),
  'changes since the backup': (ask) => ask(useUnbackedChanges),
  'the cost coverage of all time': (ask) => ask(useCostCoverage),
  'the journal': (ask) => ask(useJournal),
  'the trial balance, with its journal': (ask) => ask(useTrialBalance),
  'the activity feed': () => keptActivity(getData()),
  'the income statement, with its journal': (ask) => ask(useIncomeStatement, ...MONTH),
}

/**
 * Reads a view directly with its arguments, so the screens can be timed in this process without
 * painting anything.
 */
const byReading: Ask = (view, ...args) => view.read(...args)

/** Each view pays alone for whatever it shares with others, so together they take less than their sum. */
function afterASale(work: (ask: Ask) => unknown): Promise<number> {
  // An untimed first run, so that whatever the views build on their first reading is not counted
  // as the cost of a sale.
  work(byReading)
  // The sale is published in prepare, apart from the work, so the work finds books that have
  // changed since it last ran.
  return timeOf(() => work(byReading), { rounds: 15, prepare: () => nextSale().publish() })
}

async function timesOf(screen: Screen): Promise<[name: string, ms: number][]> {
  const times: [string, number][] = []
  // One after another, since views timed at the same moment would slow each other and publish
  // sales into each other's rounds.
  for (const [name, work] of Object.entries(screen)) times.push([name, await afterASale(work)])
  return times
}

/**
 * The yardstick for the kept views: it derives every invoice again and keeps nothing between
 * calls. getData() is called inside, so each run sees the latest sale. The debtors are summed
 * before the sort, which reorders the derived array in place, and the list is then cut to 200
 * rows.
 */
function listAndDebtorsFromNothing() {
  const { invoices, payments, entries } = getData()
  const all = deriveAll(invoices, payments)
  return [summariseDebtors(all, entries), all.sort(newestFirst).slice(0, 200)]
}

async function inChromium(): Promise<Finding[]> {
  // The script puts measurePage on globalThis because a bundled import is not visible to the
  // expression evaluated below. NODE_ENV is set so that libraries which look at it leave out their
  // development checks.
  const script = bundle(
    "import { measurePage } from './bench/support/viewsPage'; globalThis.measurePage = measurePage",
    { NODE_ENV: 'production' },
  )
  const browser = await chromium.launch({ executablePath: findChromium() })
  // The browser is closed even when the measuring throws, and the error still reaches the caller.
  try {
    const page = await openScriptTab(await browser.newContext(), script)
    const { firstMs, changeMs, slowestMs } = await page.evaluate<PageTimes>(`measurePage(${RECORDS})`)
    return [
      { what: 'Chromium: a sale painted on the home and the list', value: changeMs, unit: 'ms', atMost: 100 },
      { what: 'Chromium: the slowest of those sales', value: slowestMs, unit: 'ms' },
      { what: 'Chromium: both painted for the first time', value: firstMs, unit: 'ms' },
    ]
  } finally {
    await browser.close()
  }
}

const benchmark: Benchmark = async () => {
  // Chromium has been closed by the time the books are opened here, so it takes no processor time
  // from the timings below.
  const inBrowser = await inChromium()
  openBooks(bigBook(RECORDS))
  const home = await timesOf(HOME)
  // The whole that the percentages are taken of. If two views took 30 and 10 ms, they would be
  // shown as 75% and 25%. It is a sum of views timed alone, not the time of the home as a whole.
  const homeMs = sumOf(home, ([, ms]) => ms)

  return [
    ...inBrowser,
    {
      what: 'the invoices list and the debtors after a sale',
      oursMs: await afterASale((ask) => [ask(useInvoices), ask(useDebtors)]),
      against: 'deriving and sorting every invoice',
      theirsMs: await afterASale(listAndDebtorsFromNothing),
      target: { atLeastTimesFaster: 5 },
    },
    ...home.map(([name, value]) => ({
      what: `home, ${Math.round((100 * value) / homeMs)}%: ${name}`,
      value,
      unit: 'ms',
    })),
    ...(await timesOf(OTHER_SCREENS)).map(([name, value]) => ({
      what: `elsewhere: ${name}`,
      value,
      unit: 'ms',
    })),
  ]
}

export default benchmark
