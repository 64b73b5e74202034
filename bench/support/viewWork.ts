/** The work that the views benchmark times, in Node and in the browser alike: one change, and the screens that show it. */
import { type Books, COLLECTIONS } from '@/core/books'
import { rewritten } from '@/core/records/testing/rewritten'
import { summarise } from '@/core/reports/salesSummary'
import { dailySeries } from '@/core/reports/series'
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { addDays, isoDay, isoTime } from '@/core/values/days'
import { getData, publishRows, replaceData } from '@/store/state/snapshot'
import { useHoldIndex } from '@/store/views/holds'
import { useInvoices, useInvoicesBetween, useUnpaidInvoices, useWaitingQuotes } from '@/store/views/invoices'
import { useDebtors } from '@/store/views/parties'
import { useDueExpenses } from '@/store/views/schedules'
import { useCostScope, useOnTheWay, useToday } from '@/store/views/takings'
import type { ViewHook } from '@/store/views/view'

/** The last 30 days of the big book. */
export const MONTH = ['2024-12-01', '2024-12-30'] as const

/** Calls a view: as a hook in the browser, through `read` in Node. */
export type Ask = <Args extends unknown[], Result>(view: ViewHook<Args, Result>, ...args: Args) => Result

export type Screen = Readonly<Record<string, (ask: Ask) => unknown>>

export const HOME = {
  'the newest 200 invoices': (ask) => ask(useInvoices),
  today: (ask) => ask(useToday),
  debtors: (ask) => ask(useDebtors),
  'unpaid invoices': (ask) => ask(useUnpaidInvoices, isoDay()),
  'waiting quotes': (ask) => ask(useWaitingQuotes, isoDay()),
  'card money on the way': (ask) => ask(useOnTheWay),
  'due expenses': (ask) => ask(useDueExpenses),
  "a month's summary and chart": (ask) => {
    const rows = ask(useInvoicesBetween, ...MONTH)
    const scope = ask(useCostScope)
    return [
      summarise(rows, [], 3, ask(useHoldIndex), scope),
      dailySeries(rows, addDays(MONTH[1], -6), MONTH[1], 3, scope),
    ]
  },
} satisfies Screen

/** As after a start: nothing is remembered, not even of a single record. */
export function openBooks(books: Books): void {
  replaceData({})
  const empty = Object.fromEntries(COLLECTIONS.map((name) => [name, []]))
  replaceData({ ...empty, ...structuredClone(books), settings: DEFAULT_SETTINGS })
}

let sales = 0

/** A sale that is half paid by card, ready to be published: it moves every figure of the home. */
export function nextSale(): { readonly number: string; readonly publish: () => void } {
  const number = `new-${++sales}`
  const stamp = { id: `${sales % 4}${number}`, date: isoDay(), createdAt: isoTime(Date.now() + sales) }
  const invoice = anInvoice({ ...stamp, number })
  const payment = aPayment({ ...stamp, invoiceId: stamp.id, amount: 5_000, method: 'card' })
  const { invoices = [], payments = [] } = getData()
  const [withInvoice, withPayment] = [
    rewritten(invoices, { put: [invoice] }),
    rewritten(payments, { put: [payment] }),
  ]
  return {
    number,
    publish() {
      publishRows('invoices', withInvoice)
      publishRows('payments', withPayment)
    },
  }
}
