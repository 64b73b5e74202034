/** The real screens on big books, in Chromium: how soon a tap and a change are drawn, and how many rows are mounted. */
import type { Page } from '@playwright/test'

import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import { signUpAndSetUp } from '../e2e/support/app'
import { bundle } from '../e2e/support/databasePage'
import { seed } from '../e2e/support/seed'
import { type Finding, median } from './measure'
import { bigBook } from './support/bigBook'
import { onNewDevice, withBuild } from './support/builtApp'
import type { Sight, Stopwatch } from './support/stopwatch'

declare const stopwatch: Stopwatch
/** Left in its page by `seed`. */
declare function seedBooks(books: string): Promise<void>

const AT_ONCE_MS = 100
const STARTS = 5
const CHANGES = 11
/** For the motion and the effects of one step to end before the next is timed. */
const REST_MS = 400

const heading = (text: string): Sight => ({ css: '[role=heading]', text })
const tab = (text: string): Sight => ({ css: '[role=tab]', text })
const pressable = (text: string): Sight => ({ css: '[role=button]', text })
/**
 * Matches the beginning of the label, so a caller can leave out a part that varies, such as the
 * amount after `إجمالي المستند`. The text goes into a quoted CSS string as it is, so it must not
 * hold a double quote.
 */
const labelled = (start: string, count = 1): Sight => ({ css: `[aria-label^="${start}"]`, count })

const INVOICE_ROW: Sight = { css: '[role=button][aria-label*=" رقم "]' }
const DOCUMENT_ROW = pressable('#')

/** A page counts as drawn when its figures are there, and a list when its rows fill the window. */
const PAGES = {
  home: [pressable('كل الحركات'), { ...INVOICE_ROW, count: 5 }],
  invoices: [pressable('المستندات'), { ...INVOICE_ROW, count: 5 }],
  documents: [heading('المستندات'), { ...DOCUMENT_ROW, count: 8 }],
  invoice: [labelled('رجوع'), { css: '[dir]', text: 'الإجمالي' }],
  account: [heading('حسابي'), pressable('تسجيل الخروج')],
  editor: [labelled('إجمالي المستند')],
  customers: [heading('الزبائن'), { ...pressable('د.ل'), count: 5 }],
} satisfies Record<string, Sight[]>

/**
 * Ties `WALK` to `PAGES`: a step to a page without sights does not compile.
 */
type PageName = keyof typeof PAGES

const BACK = labelled('رجوع')

/** From the home and back to it. */
const WALK: readonly { to: PageName; tap: Sight }[] = [
  { to: 'invoices', tap: tab('الحركات') },
  { to: 'invoice', tap: INVOICE_ROW },
  { to: 'invoices', tap: BACK },
  { to: 'documents', tap: pressable('المستندات') },
  { to: 'invoices', tap: BACK },
  { to: 'account', tap: tab('حسابي') },
  { to: 'home', tap: tab('الرئيسية') },
  { to: 'editor', tap: pressable('فاتورة') },
  { to: 'home', tap: BACK },
  { to: 'customers', tap: pressable('لك عند') },
  { to: 'home', tap: tab('الرئيسية') },
]

/**
 * Resolves with a moment, not a duration: `changes` subtracts a start from it that is counted from
 * the epoch.
 */
const whenPainted = (page: Page, sights: readonly Sight[]) =>
  page.evaluate((wanted) => stopwatch.whenPainted(wanted), sights)

/** Starts the app anew, and lets it fetch its other screens. */
async function open(page: Page, name: 'home' | 'invoices' | 'documents'): Promise<void> {
  await page.goto(`/${name}`)
  await whenPainted(page, PAGES[name])
  // A screen still being fetched would otherwise add its loading time to the first tap that needs
  // it.
  await page.evaluate(() => stopwatch.whenScreensFetched())
}

/**
 * Gives each book a device of its own, so that no measurement finds the records of another.
 */
function onBook<Result>(build: string, books: object, work: (page: Page) => Promise<Result>) {
  return onNewDevice(build, async (page) => {
    await signUpAndSetUp(page)
    await seed(page, books)
    // An init script runs from the next navigation on. The page that is open now has no
    // `stopwatch`, so the work has to begin with `open`.
    await page.addInitScript(bundle(`import './bench/support/stopwatch'`))
    return work(page)
  })
}

/**
 * Gives one time for each step of `WALK`, in the same order; `taps` finds them again by that
 * position. It must begin on the home, and it ends there, so that it can be walked again without a
 * reload.
 */
async function timesOfWalk(page: Page): Promise<number[]> {
  const times: number[] = []
  for (const { to, tap } of WALK) {
    const step = { tap, sights: PAGES[to] }
    // The function runs in the browser and sees nothing of this scope, so the step is handed over
    // as an argument.
    times.push(await page.evaluate(({ tap, sights }) => stopwatch.timeOfTap(tap, sights), step))
    await page.waitForTimeout(REST_MS)
  }
  return times
}

async function taps(page: Page): Promise<Finding[]> {
  const first: number[][] = []
  const again: number[][] = []
  // Each start gives two walks in one page load: the first meets screens that have not been shown
  // since the start, the second meets them again.
  for (let start = 0; start < STARTS; start++) {
    await open(page, 'home')
    first.push(await timesOfWalk(page))
    again.push(await timesOfWalk(page))
  }
  // Turns the walks into findings by step, two for each of the 11 steps. A step is named after the
  // one before it: step 1 reads `invoices → invoice`, and step 0, which has none before it, begins
  // at `home`.
  return WALK.flatMap(({ to }, step) =>
    Object.entries({ 'first after a start': first, again }).map(([when, walks]) => ({
      what: `app, 10,000 records: ${WALK[step - 1]?.to ?? 'home'} → ${to}, ${when}`,
      value: median(walks.map((times) => times[step] ?? Number.NaN)),
      unit: 'ms',
      atMost: AT_ONCE_MS,
    })),
  )
}

/**
 * Counts the rows that are in the page once each list is painted, whether or not they are within
 * the window.
 */
async function mountedRows(page: Page) {
  await open(page, 'invoices')
  const invoices = await page.evaluate((row) => stopwatch.count(row), INVOICE_ROW)
  await open(page, 'documents')
  return { invoices, documents: await page.evaluate((row) => stopwatch.count(row), DOCUMENT_ROW) }
}

/** Another tab changes today's sale. The time includes storing the change and telling the app's tab of it. */
async function changes(page: Page): Promise<Finding[]> {
  // A page of the same context shares the storage of the app's tab, which is how a sale written
  // here can reach it. Seeding no books serves to put `seedBooks` there before the rounds call it.
  const writer = await page.context().newPage()
  await seed(writer, {})
  // The new tab would otherwise stay in front, and a browser may hold back the drawing of a tab
  // behind it.
  await page.bringToFront()

  const findings: Finding[] = []
  for (const name of ['home', 'invoices'] as const) {
    await open(page, name)
    const times: number[] = []
    for (let round = 1; round <= CHANGES; round++) {
      // Differs for each page and round, so a row left by an earlier round cannot pass for the new
      // one. The id stays `changing`, so the rounds do not pile up sales.
      const customerName = `زبون التعديل ${name} ${round}`
      const items = [anInvoiceLine({ unitPrice: round * 1_000 })]
      const sale = anInvoice({
        id: 'changing',
        number: 'today',
        date: isoDay(),
        createdAt: isoTime(),
        customerName,
        items,
      })
      // Not awaited yet: the watch has to be set before the change is written, and the write below
      // would never begin if this line waited for it. The comma after the name ends the round's
      // number, so that round 1 does not match 10 or 11 as well.
      const painted = whenPainted(page, [labelled(`${customerName}،`)])
      const start = await writer.evaluate(
        async (books) => {
          // `performance.now()` counts from the load of its own tab. With `timeOrigin` added, the
          // moments of both tabs lie on one scale and can be subtracted. It is read before the
          // write, so the storing is part of the time.
          const began = performance.timeOrigin + performance.now()
          await seedBooks(books)
          return began
        },
        JSON.stringify({ invoices: [sale] }),
      )
      times.push((await painted) - start)
      await page.waitForTimeout(REST_MS)
    }
    const what = `app, 100,000 records: one changed record, drawn on ${name}`
    findings.push({ what, value: median(times), unit: 'ms', atMost: AT_ONCE_MS })
  }
  return findings
}

export default function benchmark(): Promise<Finding[]> {
  return withBuild(async (build) => {
    const tapped = await onBook(build, bigBook(10_000), taps)

    const huge = bigBook(100_000)
    // The newest of the same documents, so that both lists begin with rows of the same heights.
    const newest = huge.invoices?.toSorted((a, b) => b.date.localeCompare(a.date)).slice(0, 100)
    // These counts become the limits for the huge book: a list of 100,000 records may mount no
    // more rows than one of 100.
    const few = await onBook(build, { invoices: newest }, mountedRows)
    // The rows are counted first, because `changes` adds a sale of its own to the book.
    const { many, changed } = await onBook(build, huge, async (page) => ({
      many: await mountedRows(page),
      changed: await changes(page),
    }))

    const mounted = (['invoices', 'documents'] as const).flatMap((name) => [
      { what: `app, 100 records: mounted by ${name}`, value: few[name], unit: 'rows' },
      {
        what: `app, 100,000 records: mounted by ${name}`,
        value: many[name],
        unit: 'rows',
        atMost: few[name],
      },
    ])
    return [...tapped, ...mounted, ...changed]
  })
}
