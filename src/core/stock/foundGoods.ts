/**
 * Goods that were on the shelf when somebody counted it or typed what was there, though nobody had typed their bill yet. Once
 * that is in the books, the shelf stays as it was found.
 */
import type { Product } from '@/core/catalogue/product'
import type { Purchase, PurchaseItem } from '@/core/purchases/purchase'
import type { Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type IsoDay, type IsoTime, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { anchorOf } from './costAnchor'
import { arrivedBy, type CountMove, correctedIn, countThatFound, shelfOf } from './lateMoves'
import { unitSinceOf } from './recounts'
import { isLookAtShelf, movesOfProduct, type StockMove, writtenAt } from './stockMove'

type Bill = Pick<Purchase, 'id' | 'date' | 'createdAt'>

type BilledGoods = { readonly product: Product; readonly qty: Quantity; readonly foundAt?: IsoTime }

type Look = {
  /** How many more there were than the books had, or how many had come with their product. */
  readonly qty: Quantity
  readonly date: IsoDay
  readonly at: IsoTime
  /** These came with their product. */
  readonly isFirst: boolean
}

export type FoundGoods = Omit<Look, 'isFirst'> & {
  /** They make up for most of what the bill brings: a few may have been lost or sold by then. */
  readonly isLikely: boolean
  /** The shelf was merged since, or is counted in another unit: what was said of these goods stays. */
  readonly isForGood?: true
}

/** A quantity that was typed, and no count: a move of its own tells how many of these goods a bill has brought. */
type Typed = Look & { readonly id: RecordId }

const settlingId = ({ id }: Pick<Typed, 'id'>) => `${id}-found`

function typedQuantities(product: Product, moves: readonly StockMove[]): readonly Typed[] {
  const { id, createdAt, mergedIds } = product
  const { qty } = anchorOf(product, moves)
  const began = { id, qty, date: isoDay(Date.parse(createdAt ?? '')), at: createdAt ?? '', isFirst: true }
  const typed = moves.filter(
    (move) =>
      isLookAtShelf(move) && move.reason === 'adjust' && move.qty > 0 && !move.boughtBy && !move.mergeId,
  )
  return [
    ...(createdAt && qty > 0 && !mergedIds ? [began] : []),
    ...typed.map((move) => ({
      id: move.id,
      qty: move.qty,
      date: move.date,
      at: writtenAt(move),
      isFirst: move.broughtIn !== undefined,
    })),
  ]
}

/**
 * When the goods of a bill may have been found before it was typed, unless `foundAt` tells it. A surplus asks for a bill sooner than
 * what came with its product. Devices are known by their numbers.
 */
export function foundBefore(
  { id, date, createdAt }: Bill,
  { product, qty: billed, foundAt }: BilledGoods,
  moves: Rows<StockMove>,
): FoundGoods | undefined {
  if (!product.trackStock || product.serialized) return undefined
  const own = movesOfProduct(product.id, moves)
  const unitSince = unitSinceOf(product.id, moves) ?? ''
  const known = own.find((move) => move.purchaseId === id && move.foundAt && move.foundAt === foundAt)
  const count = known && countThatFound(known, own)
  if (count && (count.shelfCount.at < unitSince || count.shelfCount.shelf !== shelfOf(product))) {
    const { date, shelfCount } = count
    return { qty: billed, date, at: shelfCount.at, isLikely: true, isForGood: true }
  }
  const others = own.some(({ purchaseId }) => purchaseId === id)
    ? own.filter(({ purchaseId }) => purchaseId !== id)
    : own
  const counts = correctedIn(others).filter(({ count }) => count.shelfCount.shelf === shelfOf(product))
  const typed = typedQuantities(product, own).flatMap((found) => {
    const settling = counts.find(({ count }) => count.id.startsWith(settlingId(found)))
    // Beside what a product began with, a bill of the same day mostly brings more.
    const isSince = found.isFirst ? found.date > date : found.date >= date
    return isSince ? { ...found, qty: roundQty(found.qty + (settling?.qty ?? 0)) } : []
  })
  const counted = counts.flatMap(({ count, qty }) =>
    count.date >= date ? { qty, date: count.date, at: count.shelfCount.at, isFirst: false } : [],
  )
  const looks = [...counted, ...typed].filter(({ at }) => at >= unitSince && (!createdAt || at < createdAt))
  const likely = looks
    .filter(({ qty }) => qty > 0)
    .sort((a, b) => Number(a.isFirst) - Number(b.isFirst) || b.qty - a.qty)
  const isMost = ({ qty }: Look) => 2 * qty >= billed
  const found = looks.find(({ at }) => at === foundAt) ?? likely.find(isMost) ?? likely[0]
  // On the day of the count itself, they may as well have come after it.
  return found && { ...found, isLikely: isMost(found) && found.date > date }
}

/** The count that is missing where a quantity was typed: it moves nothing by itself. */
export function settlingCount(
  product: Product,
  move: StockMove,
  moves: Rows<StockMove>,
): CountMove | undefined {
  const own = movesOfProduct(product.id, moves)
  const { foundAt } = move
  if (!foundAt || countThatFound(move, own)) return undefined
  const place = Date.parse(foundAt)
  const found = typedQuantities(product, own).find(({ at }) => at === foundAt)
  if (!found) return undefined
  const { date, isFirst } = found
  const shelf = shelfOf(product)
  // It follows the counts from before, and corrects nothing of them.
  const earlier = correctedIn(own).filter(
    ({ count: { shelfCount } }) => shelfCount.shelf === shelf && shelfCount.place < place,
  )
  const due = sumOf(earlier, ({ qty }) => qty)
  return withoutAbsent({
    id: settlingId(found),
    productId: product.id,
    qty: 0,
    date,
    createdAt: foundAt,
    reason: 'count',
    ofFirst: isFirst || undefined,
    shelfCount: { ...arrivedBy(foundAt, moves), shelf, place, due, found: 0 },
  })
}

/** The count that has found them, and will make up for them, is of the unit from then. */
export function foundInOldUnitProblem(items: readonly PurchaseItem[], moves: Rows<StockMove>): string | null {
  const retyped = items.find(({ productId = '', foundAt, addedAt = '' }) => {
    const unitSince = unitSinceOf(productId, moves)
    return foundAt && unitSince && foundAt < unitSince && addedAt >= unitSince
  })
  return retyped
    ? `تغيّرت وحدة «${retyped.name}» بعد هذه الفاتورة. اكتب كميته وسعره فيها بالوحدة القديمة كما كانا.`
    : null
}
