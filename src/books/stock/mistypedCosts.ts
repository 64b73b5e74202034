/**
 * What a corrected bill or cost leaves for later: a return may come back from the trash with the old cost, and whoever deletes a
 * bill may type it anew.
 */
import { knowsDocuments } from '@/books/frame/arrival'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { costIdOf } from '@/core/accounting/mistypedCost'
import type { Books } from '@/core/books'
import type { CostCorrection, MistypedCost, Purchase } from '@/core/purchases/purchase'
import { groupedBy, NO_ROWS, perList } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import type { TrailEntry } from '@/core/records/trail'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { returnsOfSale } from '@/core/sales/returns'
import type { StockMove } from '@/core/stock/stockMove'
import { DAY_MS, isoTime } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { getData, storedRow } from '@/store/state/snapshot'
import { isOwnDocument } from './acrossPhones'
import type { Correction } from './correctedCosts'
import { documentOf } from './deletedGoods'

/** No phone is without a line for longer. */
export const AWAITED_FOR_MS = 60 * DAY_MS

/** A purchase has room for no more. */
const MOST_MISTYPED = 500

/**
 * A cost that is right at any time is no mistake: a sale may have taken it then. One that the purchase knows as mistyped stays so where
 * it had become right before, as once goods were sent back: sales from before then have it wrongly still.
 */
export function mistypedCostsAfter(
  stored: Purchase | undefined,
  corrections: readonly Correction[],
): Purchase['mistypedCosts'] {
  const correctedAt = isoTime()
  const found = corrections.flatMap(({ productId, had, right }) =>
    Array.from(had, (cost) => ({ productId, cost, correctedAt })).filter(({ cost }) => !right.has(cost)),
  )
  const isRightNow = ({ productId, cost }: MistypedCost) =>
    corrections.some((each) => each.productId === productId && each.right.has(cost) && !each.had.has(cost))
  const mistyped = [...awaitedOf(stored).filter((known) => !isRightNow(known)), ...found]
  return mistyped.length > 0 ? mistyped.slice(-MOST_MISTYPED) : undefined
}

/** The same for a cost that was typed by hand with these goods. It comes first, and then what had followed from it. */
export function mistypedCostsWith(
  { id, productId, unitCost: cost = 0 }: StockMove,
  corrections: readonly Correction[],
  known: readonly MistypedCost[] = storedRow('stockMoves', costIdOf(id))?.mistypedCosts ?? NO_ROWS,
): readonly MistypedCost[] {
  const typed = { productId, cost, correctedAt: isoTime() }
  return [...known, typed, ...(mistypedCostsAfter(undefined, corrections) ?? NO_ROWS)]
}

/** An empty shelf had taken the cost of the bill outright. */
const withOwnCosts =
  ({ items }: Purchase) =>
  (correction: Correction): Correction => {
    const own = items.filter(({ productId }) => productId === correction.productId)
    return { ...correction, had: new Set([...correction.had, ...own.map((item) => item.landedUnitCost)]) }
  }

/** What a deletion leaves for later, as no purchase is there to keep it. */
export function leftByDeletion(
  purchase: Purchase,
  corrections: readonly Correction[],
): CostCorrection | undefined {
  const mistypedCosts = mistypedCostsAfter(purchase, corrections.map(withOwnCosts(purchase)))
  const { date, createdAt } = purchase
  return mistypedCosts && withoutAbsent({ date, createdAt, mistypedCosts })
}

function awaitedOf(correction: CostCorrection | undefined): readonly MistypedCost[] {
  const oldest = isoTime(now() - AWAITED_FOR_MS)
  return (correction?.mistypedCosts ?? NO_ROWS).filter(({ correctedAt }) => correctedAt > oldest)
}

const correctedPurchases = perList((purchases: readonly Purchase[]) =>
  purchases.filter(({ soldCosts, mistypedCosts }) => soldCosts ?? mistypedCosts),
)

const correctedByDeletion = perList((trail: readonly TrailEntry[]) => {
  const oldest = isoTime(now() - AWAITED_FOR_MS)
  return trail.flatMap(({ at, correction }) => (correction && at > oldest ? correction : []))
})

/** Costs that were typed by hand and put right, and goods that had none until their first bill. */
const correctedByMoves = groupedBy(({ mistypedCosts }: StockMove) => mistypedCosts && true)

type CorrectedBooks = Pick<Books, 'purchases' | 'trail' | 'stockMoves'>

/** What sales have yet to learn of their goods, or may have. */
export function costCorrections({ purchases, trail, stockMoves }: CorrectedBooks): CostCorrection[] {
  return [
    ...correctedPurchases(purchases),
    ...correctedByDeletion(trail),
    ...(correctedByMoves(stockMoves).get(true) ?? NO_ROWS),
  ]
}

/** The mistyped costs with which a sale may still come in. */
export function mistypedCostsIn(books: CorrectedBooks): MistypedCost[] {
  return costCorrections(books).flatMap(({ mistypedCosts }) => mistypedCosts ?? NO_ROWS)
}

/**
 * Without a line, another phone may have changed its own sales and returns. They wait for one, with all that returns tie to them, and so
 * does a sale that still names a merged product.
 */
export function mayFollowNow({ invoiceId }: Pick<StockMove, 'invoiceId'>): boolean {
  if (!invoiceId || knowsDocuments()) return true
  const tied = new Set([invoiceId])
  for (const id of tied) {
    const document = storedRow('invoices', id)
    if (!isOwnDocument(id) || documentOf(id) !== document) return false
    for (const { sourceId } of document?.items ?? NO_ROWS) if (sourceId) tied.add(sourceId)
    for (const back of returnsOfSale(getData().invoices, id)) tied.add(back.id)
  }
  return true
}

/** What came back follows its sale. */
export function mayFollowLate({ type, date }: InvoiceRecord): boolean {
  return type === 'sale' && !isInClosedPeriod(date)
}
