/** What the phone's reminders cost while a shop sells: a second after each sale, thirty days are worked out anew. */
import { buildReminders, scheduleReminders } from '@/core/messaging/reminders/buildReminders'
import { deriveAll } from '@/core/sales/paymentState'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { addDays, isoDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { getData, publishData } from '@/store/state/snapshot'
import { useDebtors } from '@/store/views/parties'
import { REMINDER_STEPS, useReminderBooks } from '@/store/views/reminders'
import { type Benchmark, median, timeOf } from './measure'
import { bigBook } from './support/bigBook'
import { nextSale, openBooks } from './support/viewWork'

/**
 * Opens a large book in the store, then times the steps that work out reminders, one after
 * another, through the views that read that store. The longest step is taken once after opening
 * and then after each of thirty sales. Last, all steps together are set against a plain rebuild
 * from the store's invoices and payments.
 */
const RECORDS = 100_000

/** A phone is several times slower than this machine, and has 16 ms for a frame. */
const SHARE_OF_A_FRAME_MS = 4

function plan() {
  const books = useReminderBooks.read()
  return books && scheduleReminders(books.inputs, books.settings)
}

/** Each is a task of its own. */
const TASKS = [...REMINDER_STEPS, plan]

/**
 * Takes the maximum and not the sum, since a frame can be held up only by one task at a time:
 * steps of 2, 5 and 1 ms count as 5.
 */
function longestTask(): number {
  const times = TASKS.map((task) => {
    const start = performance.now()
    task()
    return performance.now() - start
  })
  return Math.max(...times)
}

/**
 * The bound is inclusive, so this derives all rows 31 times: for today and for each of the thirty
 * days after it.
 */
function dayByDayFromEveryInvoice() {
  const { invoices, payments, catalog } = getData()
  for (let ahead = 0; ahead <= 30; ahead++) {
    const today = addDays(isoDay(), ahead)
    const rows = deriveAll(invoices, payments, today)
    buildReminders({ rows, products: catalog }, DEFAULT_SETTINGS, { today, days: 0 })
  }
}

const benchmark: Benchmark = async () => {
  const books = bigBook(RECORDS)
  // Due dates run from 30 days ago to 29 days ahead, in turn: invoice 0 gets -30, invoice 59 gets
  // 29, and invoice 60 starts again at -30.
  const invoices = books.invoices?.map((invoice, at) => ({
    ...invoice,
    dueDate: addDays(isoDay(), (at % 60) - 30),
  }))
  openBooks({ ...books, invoices })
  publishData({ isComplete: true })
  // The home has shown both by then.
  useDebtors.read()
  formatMoney(0)
  // Has to be read before the first sale, or it would no longer show the cost of a start.
  const first = longestTask()
  const sell = () => nextSale().publish()
  const longest: number[] = []
  for (let round = 0; round < 30; round++) {
    sell()
    longest.push(longestTask())
  }
  return [
    { what: 'reminders after a start: the longest task', value: first, unit: 'ms' },
    {
      what: 'reminders after a sale: the longest task',
      value: median(longest),
      unit: 'ms',
      atMost: SHARE_OF_A_FRAME_MS,
    },
    {
      what: 'reminders after a sale, as a whole',
      oursMs: await timeOf(() => TASKS.map((task) => task()), { rounds: 15, prepare: sell }),
      against: 'every invoice, day by day',
      theirsMs: await timeOf(dayByDayFromEveryInvoice, { rounds: 3 }),
      target: { atLeastTimesFaster: 20 },
    },
  ]
}

export default benchmark
