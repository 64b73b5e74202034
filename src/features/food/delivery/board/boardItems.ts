/** What the delivery board lists, and in which order. A search lists the orders that it finds, wherever they are. */
import type { DriverHolding } from '@/core/food/handover'
import type { CounterOrder } from '@/core/food/order'
import { searchKey } from '@/core/values/arabicText'
import { type IsoDay, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { phoneKey } from '@/core/values/phoneKey'
import { digitsOnly, toLatinDigits } from '@/core/values/typedNumbers'
import type { DeliveryRow } from '@/store/views/food'

/**
 * `kind` tells the shapes apart. An 'order' and an 'ended' item both carry the full row and differ
 * only in how they are to be drawn; `folds` marks the heading that hides its items.
 */
export type BoardItem =
  | { readonly kind: 'heading'; readonly title: string; readonly count: number; readonly folds?: true }
  | { readonly kind: 'driver'; readonly holding: DriverHolding; readonly isFirst: boolean }
  | ({ readonly kind: 'order' | 'ended' } & DeliveryRow)

export type BoardParts = {
  /** Still in the house. */
  readonly waiting: readonly BoardItem[]
  /**
   * One item for each driver, under a heading that counts orders.
   */
  readonly carried: readonly BoardItem[]
  /**
   * Only what ended on the given day. While folded it holds the heading alone.
   */
  readonly ended: readonly BoardItem[]
}

/**
 * Headings are keyed by their title, so two headings in one list must not share a title.
 */
export function keyOfItem(item: BoardItem): string {
  if (item.kind === 'heading') return item.title
  return item.kind === 'driver' ? item.holding.driverId : item.order.id
}

export function boardParts(
  rows: readonly DeliveryRow[],
  holdings: readonly DriverHolding[],
  today: IsoDay,
  showsEnded: boolean,
): BoardParts {
  // Keeps the order of the incoming rows, so waiting orders stay in the sequence in which they
  // were given.
  const inState = (state: DeliveryRow['state']) =>
    rows.filter((row) => row.state === state).map((row): BoardItem => ({ kind: 'order', ...row }))
  // `filter` has already made a new array, so reversing in place leaves the caller's rows alone.
  const ended = rows
    .filter((row) => endedOn(row, today))
    .reverse()
    .map((row): BoardItem => ({ kind: 'ended', ...row }))
  const drivers = holdings.map(
    (holding, place) => ({ kind: 'driver', holding, isFirst: place === 0 }) as const,
  )
  // The heading counts orders: two drivers with 2 and 3 orders give 5, where the number of items
  // would give 2.
  const heldCount = sumOf(holdings, ({ orders }) => orders.length)
  return {
    waiting: [...section('جاهز للخروج', inState('ready')), ...section('قيد التحضير', inState('kitchen'))],
    carried: section('مع السائقين', drivers, heldCount),
    ended: section('انتهت اليوم', ended).flatMap((item) => {
      // The heading stays and keeps its full count when its items are hidden, so a folded section
      // still says how many there are.
      if (item.kind === 'heading') return { ...item, folds: true }
      return showsEnded ? item : []
    }),
  }
}

/**
 * An empty section yields no heading either. `count` defaults to the number of items and is passed
 * only where the two differ.
 */
function section(title: string, items: readonly BoardItem[], count = items.length): BoardItem[] {
  return items.length > 0 ? [{ kind: 'heading', title, count }, ...items] : []
}

/**
 * A paid order is dated by its bills, a cancelled one by closedAt; any other state has not ended.
 * A cancelled order without closedAt is left out.
 */
function endedOn({ order, state }: DeliveryRow, day: IsoDay): boolean {
  if (state === 'paid') return billedOn(order, day)
  return state === 'cancelled' && order.closedAt !== undefined && isoDay(Date.parse(order.closedAt)) === day
}

/**
 * One bill on that day is enough, so an order with bills on two days counts for both. Without
 * bills the answer is false.
 */
export function billedOn({ bills = {} }: Pick<CounterOrder, 'bills'>, day: IsoDay): boolean {
  return Object.values(bills).some(({ at }) => isoDay(Date.parse(at)) === day)
}

/** By number, with or without the letter of a cashier's series; by customer, address or driver; by phone however it is written. The newest first. */
export function foundOrders(rows: readonly DeliveryRow[], query: string): BoardItem[] {
  const text = searchKey(query)
  // The number must match as a whole: "12" finds "ب12" through its digits, but "1" does not.
  const [number, phone] = [toLatinDigits(query.trim()), phoneKey(query)]
  return rows
    .filter(({ order }) => {
      const { customerName, address, landmark, driverName } = order
      return (
        [order.number, digitsOnly(order.number)].includes(number) ||
        [customerName, address, landmark, driverName].some(
          (part) => part && searchKey(part).includes(text),
        ) ||
        (phone.length >= SHORTEST_PHONE && phoneKey(order.phone).includes(phone))
      )
    })
    .reverse()
    .map((row) => ({ kind: row.state === 'paid' || row.state === 'cancelled' ? 'ended' : 'order', ...row }))
}

/** Fewer digits are the number of an order. */
const SHORTEST_PHONE = 4
