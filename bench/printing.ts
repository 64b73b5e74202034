/** How long paper lets its user wait in Chromium: from the tap until the browser is asked to print. */
import { chromium, type Page } from '@playwright/test'

import { aCustomer, anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { findChromium } from '../e2e/support/chromium'
import { bundle, openScriptTab } from '../e2e/support/databasePage'
import { seed } from '../e2e/support/seed'
import { type Finding, median } from './measure'
import { inBuiltApp } from './support/builtApp'

/**
 * Taps the print button of an invoice and of a statement in the built app, and times each tap
 * until `print` is called on the frame. `WATCH` puts its own function in place of that `print`, so
 * no dialog opens and the next tap can follow. The first tap on a page is kept apart from the
 * later ones. A file of 100 invoices is timed separately, in a browser with nothing but the
 * bundled script.
 */
const TAPS = 7
const SALES = 1_000

/**
 * Shared by the printed invoice and the file of many, so both deal with the same 20 lines, in
 * quantities from 1 to 20.
 */
const LINES = Array.from({ length: 20 }, (_, at) =>
  anInvoiceLine({ name: `صنف رقم ${at + 1}`, qty: at + 1, unitPrice: 12_500 }),
)

/**
 * Defined by `WATCH`. It remembers one waiting tap at a time, so a second call must not start
 * before the first has ended.
 */
declare function timeOfPrint(): Promise<number>
/**
 * Exists only in the tab that `manyInvoices` opens, whose script puts it on `globalThis`.
 */
declare function timeOfFile(items: typeof LINES, count: number): Promise<number>

/** The dialog itself can't be seen. No script of ours runs in the frame that is printed, so it is watched from here. */
const WATCH = `
  let tellPrinted
  document.addEventListener('load', ({ target }) => {
    if (target instanceof HTMLIFrameElement) target.contentWindow.print = () => tellPrinted?.()
  }, true)
  globalThis.timeOfPrint = async () => {
    const buttons = [...document.querySelectorAll('[role=button][aria-label="طباعة"]')]
    const start = performance.now()
    const printed = new Promise((resolve) => { tellPrinted = resolve })
    buttons.find((button) => button.checkVisibility()).click()
    await printed
    return performance.now() - start
  }`

/** One customer, with as many payments as sales. */
function longAccount() {
  const today = isoDay()
  // Sale 0 has all 20 lines, because it is the invoice that gets printed; the others have two. The
  // minus binds before `%`, so sale 701 gives -1 and is dated yesterday. With one payment for each
  // sale, the 1,000 sales make the 2,000 lines of the statement.
  const sales = Array.from({ length: SALES }, (_, at) =>
    anInvoice({
      id: `sale-${at}`,
      number: String(at + 1),
      customerId: 'khaled',
      date: addDays(today, -at % 700),
      items: at === 0 ? LINES : LINES.slice(0, 2),
    }),
  )
  return {
    customers: [aCustomer({ id: 'khaled', name: 'خالد' })],
    invoices: sales,
    payments: sales.map(({ id, date }) =>
      aPayment({ id: `payment-${id}`, invoiceId: id, amount: 1_000, date }),
    ),
  }
}

async function tapsAt(page: Page, address: string): Promise<{ firstMs: number; usualMs: number }> {
  await page.goto(address)
  await page.getByRole('button', { name: 'طباعة', exact: true }).waitFor()
  const times: number[] = []
  // `<=` makes eight taps: the first, which is reported alone, and seven for the median.
  while (times.length <= TAPS) {
    times.push(await page.evaluate(() => timeOfPrint()))
    // Until the tile can be tapped again.
    await page.waitForTimeout(300)
  }
  const [firstMs = 0, ...others] = times
  return { firstMs, usualMs: median(others) }
}

async function manyInvoices(): Promise<number> {
  const script = `import { timeOfFile } from './bench/support/manyInvoices'; Object.assign(globalThis, { timeOfFile })`
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    // `NODE_ENV` is set for the bundle so that libraries which look at it leave out their
    // development checks, as they would in a finished app.
    const page = await openScriptTab(await browser.newContext(), bundle(script, { NODE_ENV: 'production' }))
    return await page.evaluate((items) => timeOfFile(items, 100), LINES)
  } finally {
    await browser.close()
  }
}

export default async function benchmark(): Promise<Finding[]> {
  const [invoice, statement] = await inBuiltApp(async (page) => {
    await seed(page, longAccount())
    await page.addInitScript(WATCH)
    // One after the other in the same page, the invoice first: its first tap is the one reported
    // as the first since the app was opened.
    return [await tapsAt(page, '/invoice/sale-0'), await tapsAt(page, '/statement/khaled')]
  })
  // The file of many is made while this list is built, after the taps are over, so the two don't
  // compete for the processor.
  return [
    { what: 'print an invoice of 20 lines', value: invoice?.usualMs ?? Number.NaN, unit: 'ms', atMost: 300 },
    { what: 'the first one since the app was opened', value: invoice?.firstMs ?? Number.NaN, unit: 'ms' },
    {
      what: 'print a statement of 2,000 lines',
      value: statement?.usualMs ?? Number.NaN,
      unit: 'ms',
      atMost: 2_000,
    },
    { what: '100 invoices of 20 lines in one file', value: await manyInvoices(), unit: 'ms', atMost: 10_000 },
  ]
}
