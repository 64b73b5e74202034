/**
 * A contractor's 300 projects with 200,000 days of labour and 50,000 other costs: how soon their list and the page of
 * one are drawn in Chromium, and what one more day costs their figures.
 */
import type { Page } from '@playwright/test'

import type { Books } from '@/core/books'
import { anExpense } from '@/core/money/testing/fixtures'
import { aLabourDay, aProject } from '@/core/projects/testing/fixtures'
import { mendSorted } from '@/core/records/sorted'
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { compareText } from '@/core/values/arabicText'
import { addDays, isoDay } from '@/core/values/days'
import { getData, publishRows } from '@/store/state/snapshot'
import { useLabourOn, useLabourWeek, useOwedWages } from '@/store/views/labour'
import { useProjectFigures, useProjectsFigures } from '@/store/views/projects'
import { bundle } from '../e2e/support/databasePage'
import { seed } from '../e2e/support/seed'
import { type Finding, median, timeOf } from './measure'
import { inBuiltApp } from './support/builtApp'
import type { Sight, Stopwatch } from './support/stopwatch'
import { openBooks } from './support/viewWork'

/**
 * Measures one set of books in two ways. First the built app is seeded with them and tapped from
 * the home to the list and on to one project. Then the same books are opened in this process and
 * the views' figures are read directly, with no page drawn. Those readings come in two sorts:
 * after the books are opened anew, and after a single day of labour is published into a store that
 * is already open. The direct readings wait until the app's part is over, so neither slows the
 * other.
 */
declare const stopwatch: Stopwatch

const PROJECTS = 300
const LABOUR_DAYS = 200_000
const COSTS = 50_000
const INVOICES = 6_000
const WORKERS = 400

const AT_ONCE_MS = 100
/** One screen frame. */
const FRAME_MS = 16
/**
 * Only the first tap after a load counts as first, so a start yields one time for the list and one
 * for the page. Three starts give each a median.
 */
const STARTS = 3
const REST_MS = 3_000

/**
 * Fixed once for the whole run, so the seeded days, the published ones and the readings agree even
 * if midnight passes meanwhile.
 */
const today = isoDay()
/**
 * Wraps round, so whatever the index, the project exists: 307 gives `project-7`.
 */
const projectId = (index: number) => `project-${index % PROJECTS}`

/**
 * Sorted by the comparison that `markNextDay` hands to `mendSorted`, so a new day goes into a list
 * that is already in that order.
 */
const listOf = <Row extends { readonly id: string }>(length: number, make: (index: number) => Row) =>
  Array.from({ length }, (_, index) => make(index)).sort((a, b) => compareText(a.id, b.id))

/** A week of a worker is paid with one expense. */
function largeContractor(): Books {
  return {
    projects: listOf(PROJECTS, (index) =>
      aProject({ id: projectId(index), name: `مشروع رقم ${index}`, contractValue: 900_000_000 }),
    ),
    labourDays: listOf(LABOUR_DAYS, (index) => {
      // Each run of 400 rows is one day of all the workers, 500 days in all. Row 5,003 is worker
      // 203, twelve days ago.
      const day = Math.floor(index / WORKERS)
      const worker = index % WORKERS
      // The last seven days are still unpaid. Before them, the seven days of a worker's week share
      // one expense: worker 203 on day 12 is in week 1 and gets 203 + 400 = `expense-603`. The
      // highest number reached is 28,799, below `COSTS`, so no two weeks share an expense. Since
      // 603 % 400 is 203 again, expense and day belong to the same project.
      const expenseId = day < 7 ? undefined : `expense-${(worker + WORKERS * Math.floor(day / 7)) % COSTS}`
      return aLabourDay({
        projectId: projectId(worker),
        workerId: `worker-${worker}`,
        date: addDays(today, -day),
        expenseId,
      })
    }),
    expenses: listOf(COSTS, (index) =>
      anExpense({
        id: `expense-${index}`,
        projectId: projectId(index % WORKERS),
        date: addDays(today, -index % 700),
      }),
    ),
    invoices: listOf(INVOICES, (index) =>
      anInvoice({ id: `invoice-${index}`, number: String(index), projectId: projectId(index) }),
    ),
    payments: listOf(INVOICES, (index) =>
      aPayment({ id: `payment-${index}`, invoiceId: `invoice-${index}` }),
    ),
  }
}

/**
 * Never set back, so each published day has a worker of its own, across all the measurements.
 */
let marked = 0

/** Taken in as the store does it. */
function markNextDay(): void {
  marked += 1
  const day = aLabourDay({ projectId: projectId(marked), workerId: `new-${marked}`, date: today })
  // The same changes go to `mendSorted` and to `publishRows`, and must be exactly what separates
  // the new list from the old one.
  const changes = { gone: [], come: [day] }
  const days = mendSorted(getData().labourDays ?? [], changes, (a, b) => compareText(a.id, b.id))
  publishRows('labourDays', days, changes)
}

async function figures(books: Books): Promise<Finding[]> {
  // The place in the sorted list, which need not be `project-7`.
  const readProject = () => useProjectFigures.read(getData().projects?.[7])
  const readAll = () => useProjectsFigures.read()
  const readLabour = () => [
    useLabourOn.read(today),
    useLabourWeek.read(projectId(7), today),
    useOwedWages.read(projectId(7), addDays(today, -7)),
  ]
  // The books are opened anew before each round, off the clock, so that no round profits from
  // figures worked out in the one before.
  const atStart = (read: () => unknown) => timeOf(read, { rounds: 3, prepare: () => openBooks(books) })
  // Works on the store that the last `atStart` left open, and each round adds a day to it. The
  // days go to the projects in turn, so in 31 rounds a given project gets one at most; the median
  // for one project is therefore mostly about days that belong to others.
  const afterDay = (read: () => unknown) => timeOf(read, { rounds: 31, prepare: markNextDay })
  const ms = { unit: 'ms' }
  // The order counts, because the entries are worked out from top to bottom: each reading after
  // one more day needs a store opened by an entry above it.
  return [
    { ...ms, what: 'figures of one project, first after a start', value: await atStart(readProject) },
    { ...ms, what: 'figures of all, first after a start', value: await atStart(readAll) },
    { ...ms, what: 'figures of all, after one more day', value: await afterDay(readAll), atMost: FRAME_MS },
    { ...ms, what: 'of one, after one more day', value: await afterDay(readProject), atMost: FRAME_MS },
    { ...ms, what: 'the page of day labour, first after a start', value: await atStart(readLabour) },
    { ...ms, what: 'of day labour, after one more', value: await afterDay(readLabour), atMost: FRAME_MS },
  ]
}

const TILE: Sight = { css: '[role=button]', text: 'المشاريع' }
const CARD: Sight = { css: '[role=button]', text: 'من العقد' }
const LIST: readonly Sight[] = [
  { css: '[role=heading]', text: 'المشاريع' },
  { ...CARD, count: 2 },
]
/** What fills the window: the panels below it follow in the next frame. */
const FILE: readonly Sight[] = [
  { css: '[role=button]', text: 'فاتورة للمشروع' },
  { css: '[dir]', text: 'باقي للفوترة' },
]

async function taps(page: Page): Promise<Finding[]> {
  const times: { readonly list: number; readonly file: number }[] = []
  for (let start = 0; start < STARTS; start++) {
    await page.goto('/home')
    await page.evaluate((tile) => stopwatch.whenPainted([tile]), TILE)
    // Without this wait, a tap could also be charged for fetching the screen it opens.
    await page.evaluate(() => stopwatch.whenScreensFetched())
    const tap = async (target: Sight, sights: readonly Sight[]) => {
      const time = await page.evaluate(([target, sights]) => stopwatch.timeOfTap(target, sights), [
        target,
        sights,
      ] as const)
      // Lets what follows the first paint finish, so that it doesn't run into the next tap or the
      // next start.
      await page.waitForTimeout(REST_MS)
      return time
    }
    // The list must be tapped first: the card for the second tap is on the page that the first one
    // opens.
    times.push({ list: await tap(TILE, LIST), file: await tap(CARD, FILE) })
  }
  const lists = median(times.map(({ list }) => list))
  const files = median(times.map(({ file }) => file))
  return [
    { what: 'projects, 300: the list, first after a start', value: lists, unit: 'ms' },
    {
      what: 'projects: the page of one, first after a start',
      value: files,
      unit: 'ms',
      atMost: AT_ONCE_MS,
    },
  ]
}

export default async function benchmark(): Promise<Finding[]> {
  const books = largeContractor()
  const drawn = await inBuiltApp(async (page) => {
    // The settings are for the app alone; `figures` gets the books without them.
    await seed(page, { ...books, settings: { businessType: 'contracting' } })
    await page.addInitScript(bundle(`import './bench/support/stopwatch'`))
    return taps(page)
  })
  return [...drawn, ...(await figures(books))]
}
