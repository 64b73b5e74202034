/** Eight weeks of the demo distributor's sales: each shop buys on its day of the week, and pays in its own time. */
import type { RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { d, rng } from '@/features/demo/toolbox/amounts'
import type { DayFrom } from '@/features/demo/toolbox/dayFrom'
import { ACCOUNTS, at, OFFICE } from '@/features/demo/toolbox/stamps'
import { REP } from './trade'
import type { GoodsLine, WholesaleBook } from './wholesaleBook'

type Buyer = {
  readonly customerId: RecordId
  /** His day, counted back from today. */
  readonly day: number
  readonly hour: number
  readonly usual: readonly GoodsLine[]
  /** After so many days; absent when he pays at once. */
  readonly paysAfter?: number
  readonly method?: 'cash' | 'bank'
  /** He comes to the warehouse himself. */
  readonly isAtCounter?: boolean
}

/**
 * One visit of a buyer: his day has become an offset from today, and his usual goods the
 * quantities drawn for that visit.
 */
export type PlannedSale = Omit<Buyer, 'day' | 'usual'> & {
  readonly offset: number
  readonly lines: readonly GoodsLine[]
}

export const WEEKS = 8

// biome-ignore format: one buyer to a line
const BUYERS: readonly Buyer[] = [
  { customerId: 'c-huda', day: 0, hour: 7, paysAfter: 21, usual: [['p-paste', 10], ['p-oil', 8], ['p-tuna', 3], ['p-milk', 2], ['p-pasta', 8]] },
  { customerId: 'c-baraka', day: 0, hour: 8, usual: [['p-juice', 3], ['p-pasta', 4], ['p-water', 15]] },
  { customerId: 'c-siddiq', day: -1, hour: 10, paysAfter: 42, usual: [['p-paste', 3], ['p-milk', 1], ['p-water', 10]] },
  { customerId: 'c-zawia', day: -1, hour: 11, usual: [['p-juice', 3], ['p-water', 12]] },
  { customerId: 'c-nakheel', day: -2, hour: 9, paysAfter: 14, method: 'bank', usual: [['p-paste', 18], ['p-oil', 12], ['p-tuna', 6], ['p-milk', 4], ['p-sugar', 3]] },
  { customerId: 'c-baraka', day: -2, hour: 15, isAtCounter: true, usual: [['p-oil', 1], ['p-sugar', 1]] },
  { customerId: 'c-andalus', day: -3, hour: 10, paysAfter: 28, method: 'bank', usual: [['p-paste', 8], ['p-tuna', 3], ['p-juice', 8], ['p-pasta', 10]] },
  { customerId: 'c-rahma', day: -4, hour: 9, paysAfter: 28, usual: [['p-paste', 3], ['p-juice', 4], ['p-water', 12]] },
  { customerId: 'c-fajr', day: -5, hour: 8, paysAfter: 21, usual: [['p-sugar', 6], ['p-milk', 1], ['p-oil', 2]] },
  { customerId: 'c-zawia', day: -6, hour: 16, isAtCounter: true, usual: [['p-milk', 1], ['p-paste', 1]] },
]

/** Oldest first. */
export function plannedSales(): PlannedSale[] {
  const draw = rng(81)
  // Weeks run from -7 to 0, so offsets reach from -55 (-7 × 7 - 6) to 0. All lines share one
  // generator, so adding or moving a buyer or a line shifts the draws of those after it. With a
  // draw of 0.25, 10 packs become 10 × 0.9 = 9.
  return Array.from({ length: WEEKS }, (_, place) => place + 1 - WEEKS)
    .flatMap((week) =>
      BUYERS.map(({ day, usual, ...buyer }) => ({
        ...buyer,
        offset: week * 7 + day,
        lines: usual.map(
          ([id, packs]): GoodsLine => [id, Math.max(1, Math.round(packs * (0.8 + draw() * 0.4)))],
        ),
      })),
    )
    .sort((a, b) => a.offset - b.offset || a.hour - b.hour)
}

type Step = { readonly offset: number; readonly hour: number; readonly run: () => void }

/** Writes all that has happened by now, in the order of time. Gives the next free number. */
export function playPlan(book: WholesaleBook, plan: readonly PlannedSale[], day: DayFrom): number {
  let number = 1
  const sales = plan.flatMap((sale, place): Step[] => {
    const { offset, hour, customerId, lines, paysAfter, method = 'cash', isAtCounter } = sale
    // The id comes from the place in the sorted plan, whether or not the sale has happened yet;
    // latestOf rebuilds it in the same way.
    const id = `i-${place + 1}`
    const by = isAtCounter ? OFFICE : REP
    const cash = paysAfter === undefined
    // The number is taken when the step runs, not when it is built. Sales that are still to come
    // therefore use none up, and the numbers follow the order of time.
    const sell = () =>
      book.sale({ id, number: number++, date: day(offset), customerId, lines, hour, cash, by })
    const sold = { offset, hour, run: sell }
    if (cash) return [sold]
    // The delays in BUYERS are whole weeks, so a debt is paid on the weekday of the buyer's own
    // visit. The sale of c-siddiq at -43 is paid at -1; his newer ones fall after today and stay
    // open.
    const paidOn = offset + paysAfter
    // Cash collected here goes through the rep's hands and so into his evening handover; bank
    // payments are stamped by the accounts.
    const collector = method === 'cash' ? REP : ACCOUNTS
    return [
      sold,
      {
        offset: paidOn,
        hour: 12,
        run: () => book.collect(id, day(paidOn), method, collector, undefined, 12),
      },
    ]
  })
  const now = isoTime()
  // Both kinds of step draw on the one counter, so they must be merged and sorted before any runs.
  // The sort is stable: at the same day and hour, steps of the plan come before the others.
  const steps = [...sales, ...otherSteps(book, plan, day, () => number++)]
    .filter(({ offset, hour }) => at(day(offset), hour) <= now)
    .sort((a, b) => a.offset - b.offset || a.hour - b.hour)
  for (const { run } of steps) run()
  return number
}

/** Orders for the days to come, a carton that came back, and a part of an old debt. */
function otherSteps(
  book: WholesaleBook,
  plan: readonly PlannedSale[],
  day: DayFrom,
  nextNumber: () => number,
): Step[] {
  const order = (
    id: RecordId,
    offset: number,
    hour: number,
    customerId: RecordId,
    lines: readonly GoodsLine[],
  ) => {
    const run = () => {
      book.sale({
        id,
        number: nextNumber(),
        date: day(offset),
        customerId,
        lines,
        hour,
        order: true,
        by: REP,
      })
    }
    return { offset, hour, run }
  }
  // Finds the newest sale only because the plan is sorted oldest first. It looks at the plan, not
  // at what was written, so it suits customers whose last visit is surely past: c-andalus at -3
  // and c-siddiq at -1. A customer without a sale would give i-0.
  const latestOf = (customerId: RecordId) =>
    `i-${plan.findLastIndex((sale) => sale.customerId === customerId) + 1}`
  const takeBack = () => {
    // The return takes its number from the same sequence as the sales and orders.
    const returned = { id: 'r-1', number: nextNumber(), date: day(-1), by: REP }
    book.takeBack(returned, latestOf('c-andalus'), 1, 'كرتونة مفتوحة')
  }
  return [
    order('so-1', -3, 11, 'c-fajr', [['p-sugar', 10]]),
    order('so-2', -2, 10, 'c-huda', [
      ['p-tuna', 4],
      ['p-juice', 6],
    ]),
    order('so-3', -1, 12, 'c-siddiq', [
      ['p-pasta', 5],
      ['p-juice', 2],
    ]),
    { offset: -1, hour: 13, run: takeBack },
    {
      offset: -1,
      hour: 14,
      // The amount is given here, while the collections in playPlan leave it undefined. It goes
      // against yesterday's sale of 10 o'clock, which has been written by 14.
      run: () => book.collect(latestOf('c-siddiq'), day(-1), 'cash', REP, d(100), 14),
    },
  ]
}
