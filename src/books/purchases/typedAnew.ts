/** Whoever has chosen a wrong supplier may delete his bill and begin anew. It is then as if he had edited it. */
import { withProductsNow } from '@/books/stock/mergedGoods'
import type { Shift } from '@/core/money/shift'
import { paymentsLater, sumPaid } from '@/core/purchases/paidLater'
import type { PaidLater, Purchase, PurchaseItem } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { trailByCollection } from '@/core/records/trail'
import { countedShelves } from '@/core/stock/lateMoves'
import { unitsTrulyOn } from '@/core/stock/recounts'
import { typedCosts, writtenAt } from '@/core/stock/stockMove'
import { compareText } from '@/core/values/arabicText'
import { addDays, DAY_MS, type IsoTime, isoDay, isoTime } from '@/core/values/days'
import { isSameUnitCost, type MoneyAmount } from '@/core/values/money'
import { exactQty } from '@/core/values/units'
import { now } from '@/platform/device/clock'
import { getData } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { requireUid } from '@/store/writes/paths'

type Typed = Pick<Purchase, 'date' | 'items' | 'method' | 'supplierId' | 'paid' | 'extrasTotal'>

type Replaced = Pick<Purchase, 'id' | 'createdAt'> & {
  /** What counts as paid already, where the drawer has been opened or counted since. */
  readonly paidBefore?: Pick<Purchase, 'paid' | 'extrasTotal'> & Partial<Purchase>
}

/** The deleted bill in whose place this one is typed, and when it was deleted. */
export function billBefore(bill: Typed): { readonly at: IsoTime; readonly deleted: Purchase } | undefined {
  const { trail, purchases = NO_ROWS } = getData()
  const anHourAgo = isoTime(now() - DAY_MS / 24)
  const all = trailByCollection(trail).get('purchases') ?? NO_ROWS
  const deletions = all
    .filter(
      ({ at, purchase }) => purchase?.date === bill.date || (at > anHourAgo && isOfLate(purchase, bill)),
    )
    .sort((a, b) => compareText(b.at, a.at))
  const found = deletions.flatMap(({ at, purchase: deleted }) => {
    // One that is back, or was typed anew before, has its place again.
    const isThere = purchases.some(
      ({ createdAt, inPlaceOf }) => createdAt === deleted?.createdAt || inPlaceOf === deleted?.id,
    )
    // Where the one typed anew was deleted too, what went back and was paid since is of that.
    const isReplaced = all.some(
      ({ at: later, purchase }) => later > at && purchase?.inPlaceOf === deleted?.id,
    )
    if (!deleted || isThere || isReplaced) return NO_ROWS
    return { at, deleted, alike: likeness(withProductsNow(deleted), bill, purchases) }
  })
  const [likeliest] = found.sort((a, b) => b.alike - a.alike)
  return likeliest && likeliest.alike >= LIKE_ENOUGH ? likeliest : undefined
}

/**
 * The same, with when that was written, unless the new one can't stand there: then what was sold between them goes at its cost, as if
 * the old one had been edited.
 */
export function billTypedAnew(bill: Typed): Replaced | undefined {
  const before = billBefore(bill)
  if (!before) return undefined
  const { id, createdAt } = before.deleted
  const paid = paidBefore(before.deleted, before.at, bill, getData().shifts ?? NO_ROWS)
  return canStandAt(createdAt, bill)
    ? { id, createdAt, paidBefore: paid }
    : { id, paidBefore: paid && mayTellPaid(paid, bill) ? asPaidThen(paid) : paid }
}

/** The form proposes today, also to whoever puts right a bill of yesterday, or of before a day off. */
const isOfLate = ({ date }: Pick<Purchase, 'date'> = { date: '' }, bill: Typed): boolean =>
  bill.date === isoDay() && date < bill.date && date >= addDays(bill.date, -2)

/** Of supplier, quantity and price one may have been wrong. */
const LIKE_ENOUGH = 2

/** How many of these agree, of the goods that are most alike. Those of another day may be the next delivery, and all have to. */
function likeness(deleted: Purchase, bill: Typed, purchases: readonly Purchase[]): number {
  const goods = goodsOf(deleted)
  const isSameDay = deleted.date === bill.date
  // It had been typed twice, or the right one before it was deleted. What is bought now are other goods.
  const stillStands = purchases.some((other) => {
    if (other.date < deleted.date || other.date > bill.date) return false
    const lines = goodsOf(other)
    const hasThem = (each: PurchaseItem) =>
      lines.some((line) => isSameGoods(line, each) && (line.qty === each.qty || !isSameDay))
    return goods.every(hasThem)
  })
  if (stillStands) return 0
  const ofSupplier = Number(deleted.supplierId === bill.supplierId)
  const ofGoods = goods.map((each) => {
    const found = bill.items.filter((line) => isSameGoods(line, each))
    const alike = found.map(
      ({ qty, unitCost }) => Number(qty === each.qty) + Number(isSameUnitCost(unitCost, each.unitCost)),
    )
    return alike.length > 0 ? ofSupplier + Math.max(...alike) : 0
  })
  return isSameDay ? Math.max(0, ...ofGoods) : Math.min(...ofGoods)
}

/** Those that are no product have only their name. */
const isSameGoods = (one: PurchaseItem, other: PurchaseItem): boolean =>
  one.productId === other.productId && (Boolean(one.productId) || one.name === other.name)

/** A cost that was typed meanwhile would stand above the new bill. Nor had a shelf heard of it that was looked at since. */
function canStandAt(place: IsoTime = '', { items }: Typed): boolean {
  const { stockMoves } = getData()
  return items.every(({ productId = '', foundAt }) => {
    const typed = typedCosts(stockMoves).get(productId) ?? NO_ROWS
    const counts = countedShelves(stockMoves).get(productId) ?? NO_ROWS
    const looks = foundAt ? [foundAt, ...counts.map(writtenAt)] : NO_ROWS
    return [...typed.map(writtenAt), ...looks].every((at) => at <= place)
  })
}

/** The access rules let a cashier add one payment to those that a bill had. */
const mayTellPaid = (before: NonNullable<Replaced['paidBefore']>, { paid, extrasTotal }: Typed): boolean =>
  getCapabilities().adjustAccounts || (paid <= before.paid && extrasTotal <= before.extrasTotal)

/** The new one is of now, but its first money had left the drawer with the old one. */
function asPaidThen(bill: NonNullable<Replaced['paidBefore']>): Replaced['paidBefore'] {
  const { paid, extrasTotal, createdAt: at = '', createdBy = '', drawerOf: by = createdBy } = bill
  const { goods, extras } = paymentsLater(bill)
  const withFirst = (all: MoneyAmount, later: readonly PaidLater[]) => {
    const amount = all - sumPaid(later)
    return amount > 0 ? [{ at, by, amount }, ...later] : later
  }
  return { ...bill, paidLater: withFirst(paid, goods), extrasLater: withFirst(extrasTotal, extras) }
}

/** In the unit of today, and as many as its packs truly held. */
const goodsOf = (bill: Purchase) =>
  bill.items.map((item) => {
    const units = unitsTrulyOn(bill, item, getData().stockMoves)
    return { ...item, qty: exactQty(item.qty * units), unitCost: item.unitCost / units }
  })

/**
 * A drawer that was counted before the deletion keeps the cash that it had paid. Any other is counted without it, so nothing counts as
 * paid then, and the new bill is paid now. Where a colleague types it anew who may name the drawer, the cash stays with that: he has
 * paid nothing. Whoever had named an open one himself is asked again, and may say now that it was his own.
 */
function paidBefore(
  deleted: Purchase,
  deletedAt: IsoTime,
  bill: Typed,
  shifts: readonly Shift[],
): Replaced['paidBefore'] {
  const { createdAt = '', createdBy, drawerOf = createdBy } = deleted
  const since = shifts.filter(({ openedAt, closedAt = openedAt }) => closedAt >= createdAt)
  const isCash = [deleted, bill].every(({ method = 'cash' }) => method === 'cash')
  const isCounted = since.some(
    ({ openedBy, closedAt }) => openedBy === drawerOf && closedAt && closedAt <= deletedAt,
  )
  const isOpen = shifts.some(
    ({ openedBy, openedAt, closedAt }) => openedBy === drawerOf && openedAt <= createdAt && !closedAt,
  )
  const isOfColleague = drawerOf !== requireUid() && getCapabilities().adjustAccounts
  const stays = isCounted || (isOpen && createdBy !== requireUid())
  if (isCash && isOfColleague && stays) return { ...deleted, drawerOf }
  if (since.length === 0) return undefined
  return isCash && isCounted ? { ...deleted, drawerOf: undefined } : { paid: 0, extrasTotal: 0 }
}
