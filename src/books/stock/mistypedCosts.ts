/**
 * What a corrected bill leaves for later: sales that were made without a line come in with the old cost after the
 * correction, and whoever deletes a bill may type it anew.
 */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import type { Books } from '@/core/books'
import { anchorOf } from '@/core/projects/site/siteIssueLines'
import type { CostCorrection, MistypedCost, Purchase, SoldCost } from '@/core/purchases/purchase'
import { NO_ROWS, perList } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { TrailEntry } from '@/core/records/trail'
import { hasTaken } from '@/core/sales/ingredientCosts'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type StockMove, typedCosts } from '@/core/stock/stockMove'
import { costsAlong, takenShort } from '@/core/stock/valuation'
import { compareText } from '@/core/values/arabicText'
import { DAY_MS, type IsoTime, isoTime } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { getData, storedRow } from '@/store/state/snapshot'
import type { Correction } from './correctedCosts'
import { followedMoves, followedProduct } from './deletedGoods'

/** No phone is without a line for longer. */
const AWAITED_FOR_MS = 60 * DAY_MS

/** A purchase has room for no more. */
const MOST_MISTYPED = 500

/** A cost that is right at any time is no mistake: a sale may have taken it then. */
export function mistypedCostsAfter(
  stored: Purchase | undefined,
  corrections: readonly Correction[],
): Purchase['mistypedCosts'] {
  const correctedAt = isoTime()
  const found = corrections.flatMap(({ productId, had }) =>
    Array.from(had, (cost) => ({ productId, cost, correctedAt })),
  )
  const rightCosts = new Map(corrections.map(({ productId, right }) => [productId, right]))
  const mistyped = [...awaitedOf(stored), ...found].filter(
    ({ productId, cost }) => !rightCosts.get(productId)?.has(cost),
  )
  return mistyped.length > 0 ? mistyped.slice(-MOST_MISTYPED) : undefined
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

/**
 * When the bill was written in whose place this one is typed: whoever has chosen a wrong supplier may delete it and begin
 * anew. What was sold between them goes at the new one's cost, as if it had been edited.
 */
export function placeOfDeleted({ date, items }: Pick<Purchase, 'date' | 'items'>): IsoTime | undefined {
  const { stockMoves, trail, purchases } = getData()
  const productIds = new Set(items.map(({ productId = '' }) => productId))
  // A cost that was typed meanwhile would stand above the new bill, too.
  const typed = typedCosts(stockMoves)
  if ([...productIds].some((productId) => typed.has(productId))) return undefined
  const yesterday = isoTime(now() - DAY_MS)
  const deleted = trail?.filter(
    ({ at, correction }) =>
      at > yesterday &&
      correction?.date === date &&
      correction.mistypedCosts?.some(({ productId }) => productIds.has(productId)),
  )
  const place = deleted?.sort((a, b) => compareText(b.at, a.at))[0]?.correction?.createdAt
  return purchases?.some(({ createdAt }) => createdAt === place) ? undefined : place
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

/** What sales have yet to learn of their goods, or may have. */
export function costCorrections({ purchases, trail }: Pick<Books, 'purchases' | 'trail'>): CostCorrection[] {
  return [...correctedPurchases(purchases), ...correctedByDeletion(trail)]
}

/** The mistyped costs with which a sale may still come in. */
export function mistypedCostsIn(books: Pick<Books, 'purchases' | 'trail'>): MistypedCost[] {
  return costCorrections(books).flatMap(({ mistypedCosts }) => mistypedCosts ?? NO_ROWS)
}

/** Their products. */
export function mistypedProducts(books: Pick<Books, 'purchases' | 'trail'>): ReadonlySet<RecordId> {
  return new Set(mistypedCostsIn(books).map(({ productId }) => productId))
}

/** What came back follows its sale. */
export function mayFollowLate({ type, date }: InvoiceRecord): boolean {
  return type === 'sale' && !isInClosedPeriod(date)
}

/** What sales have taken at mistyped costs since. */
export function lateSoldCosts({ purchases, trail }: Pick<Books, 'purchases' | 'trail'>): SoldCost[] {
  return [
    ...mistypedSales(correctedPurchases(purchases), isLate),
    // A deletion may have been made without a line, and another bill typed since in its place.
    ...mistypedSales(
      correctedByDeletion(trail),
      (move, { correctedAt }) => isLate(move) || (move.createdAt ?? '') < correctedAt,
    ),
  ]
}

/** The same of one sale, which comes back from the trash: its goods' bill may have been corrected meanwhile. */
export function costsMistypedOn(saleId: RecordId): SoldCost[] {
  return mistypedSales(correctedPurchases(getData().purchases), ({ invoiceId }) => invoiceId === saleId)
}

/** Made without a line; or of a dish, which its move names: those of a correction without a line still wait. */
const isLate = ({ offline, note }: StockMove) => Boolean(offline || note)

/** For sales since the day of the purchase that have taken a mistyped cost, as far as `mayWait` lets them follow. */
function mistypedSales(
  corrections: readonly CostCorrection[],
  mayWait: (move: StockMove, mistyped: MistypedCost) => boolean,
): SoldCost[] {
  return corrections.flatMap((correction) =>
    awaitedOf(correction).flatMap((mistyped) => {
      const { productId, cost: from } = mistyped
      const product = followedProduct(productId)
      const moves = followedMoves(productId)
      const late = moves.filter((move) => {
        const sale =
          mayWait(move, mistyped) && move.date >= correction.date
            ? storedRow('invoices', move.invoiceId ?? '')
            : undefined
        return sale?.items.some((line) => hasTaken(line, { productId, cost: from })) && mayFollowLate(sale)
      })
      if (!product || late.length === 0) return []
      const anchor = anchorOf(product, moves)
      const costs = costsAlong(anchor, moves)
      // Another purchase may have made it right since.
      if ([...costs.values()].includes(from)) return []
      // Of a deleted purchase only the correction is left, until another is typed in its place.
      const isThere = getData().purchases?.some(({ createdAt }) => createdAt === correction.createdAt)
      const short = isThere ? undefined : takenShort(anchor, moves)
      return late.flatMap(({ id, invoiceId = '' }) => {
        const to = costs.get(id) ?? 0
        return to > 0 && !short?.has(id) ? { invoiceId, productId, from, to } : []
      })
    }),
  )
}
