/**
 * Batches: goods of one product that came together and expire together.
 * What a batch still holds is never stored. Sales draw on the batch that expires first (FEFO).
 */

import { type Product, roundStock } from '@/core/catalogue/product'
import { cleanCutText } from '@/core/records/cutText'
import { byId, groupedBy, type Rows, summedBy } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { exactQty, type Quantity, roundQty } from '@/core/values/units'
import { batchesAlong } from './batchesAlong'
import type { StockMove } from './stockMove'
import { STOCK_TOLERANCE } from './valuation'

/** It has a code, an expiry day or both. */
export type StockBatch = StoredRecord & {
  readonly productId: RecordId
  /** With which product its goods came, where that was merged into this one. */
  readonly mergedFrom?: RecordId
  readonly code?: string
  /** The last day on which the goods may be sold. */
  readonly expiresAt?: IsoDay
  readonly receivedOn: IsoDay
  /** What a batch entered by hand began with. That of a purchase is filled by the purchase's move. */
  readonly opening?: number
  /** What it was said to hold, the first included, where somebody has told that again. */
  readonly told?: readonly { readonly at: IsoTime; readonly qty: Quantity }[]
  readonly purchaseId?: RecordId
  readonly unitCost?: MoneyAmount
  readonly note?: string
}

/** The part of one invoice line that came from one batch, or went back to it. */
export type BatchTake = { readonly batchId: RecordId; readonly qty: number }

/** `rest` is the quantity that no batch accounts for. */
export type Allocation = { readonly takes: readonly BatchTake[]; readonly rest: number }

export type LiveBatch = { readonly batch: StockBatch; readonly left: number }

/** The quantity left, by batch id. */
export type BatchesLeft = ReadonlyMap<RecordId, number>

export type BatchMove = Pick<StockMove, 'batchId' | 'qty'>

type Shelf = Pick<Product, 'id' | 'trackStock' | 'stock'>

export function cleanBatchCode(code: string | null | undefined): string | undefined {
  return cleanCutText(code, 40)
}

/** The earliest expiry first and batches without one last; then the oldest first. */
export function fefoOrder(a: StockBatch, b: StockBatch): number {
  return (
    Number(!a.expiresAt) - Number(!b.expiresAt) ||
    compareText(a.expiresAt, b.expiresAt) ||
    compareText(a.receivedOn, b.receivedOn) ||
    compareText(a.createdAt, b.createdAt) ||
    compareText(a.id, b.id)
  )
}

/** The batches of each product that has any, in FEFO order. */
export const batchesByProduct = groupedBy(({ productId }: StockBatch) => productId, fefoOrder)

/** What has come into each batch, less what has left it. */
export const movedByBatch = summedBy(
  ({ batchId }: BatchMove) => batchId,
  ({ qty }) => qty,
)

/** Where a batch begins whose goods are so many times as many from now on. Its moves stay as they are. */
export function openingAnew(
  { id, opening = 0 }: StockBatch,
  moves: Rows<BatchMove>,
  times: number,
): Quantity {
  return roundStock(opening * times + (movedByBatch(moves).get(id) ?? 0) * (times - 1))
}

/** What every batch still holds. */
export function batchLeft(
  batches: Rows<StockBatch>,
  moves: Rows<StockMove>,
  catalog: Rows<Shelf>,
): BatchesLeft {
  const products = byId(catalog)
  const left = new Map<RecordId, number>()
  for (const [productId, own] of batchesByProduct(batches)) {
    for (const held of holdingsOf(products.get(productId), own, moves)) left.set(held.batch.id, held.left)
  }
  return left
}

type BatchBooks = {
  readonly catalog?: Rows<Shelf>
  readonly batches?: Rows<StockBatch>
  readonly stockMoves?: Rows<StockMove>
}

/** The batches that hold stock, and how much. */
export function heldBatches({ batches, stockMoves, catalog }: BatchBooks): LiveBatch[] {
  const lefts = batchLeft(batches, stockMoves, catalog)
  return (batches ?? []).flatMap((batch) => {
    const left = lefts.get(batch.id)
    return left ? { batch, left } : []
  })
}

/** What each of one product's batches, given in FEFO order, still holds; the empty ones included. */
export function holdingsOf(
  product: Shelf | undefined,
  batches: readonly StockBatch[],
  moves: Rows<StockMove>,
): LiveBatch[] {
  const moved = movedByBatch(moves)
  const byMoves = batches.map((batch) => ({
    batch,
    left: roundStock((batch.opening ?? 0) + (moved.get(batch.id) ?? 0)),
  }))
  const lefts = product?.trackStock ? batchesAlong(product, byMoves, moves) : undefined
  return byMoves.map(({ batch, left }) => ({
    batch,
    left: lefts ? (lefts.get(batch.id) ?? 0) : Math.max(0, left),
  }))
}

/** The goods that were on the shelf when somebody told their expiry day, where nothing came after them. */
export function soleShelf([first, ...others]: readonly StockBatch[]): StockBatch | undefined {
  return others.length === 0 && !first?.purchaseId ? first : undefined
}

/** The product's batches that hold stock, in FEFO order. */
export function liveBatches(productId: RecordId, batches: Rows<StockBatch>, left: BatchesLeft): LiveBatch[] {
  return (batchesByProduct(batches).get(productId) ?? [])
    .map((batch) => ({ batch, left: left.get(batch.id) ?? 0 }))
    .filter((live) => live.left > 0)
}

/** The part of a product's stock that none of its batches accounts for. Cans of several cartons leave no more than was rounded. */
export function looseQty(
  { stock }: Pick<Product, 'stock'>,
  batches: readonly Pick<LiveBatch, 'left'>[],
): number {
  const loose = roundStock(Math.max(0, stock) - sumOf(batches, ({ left }) => left))
  return loose > STOCK_TOLERANCE * (batches.length + 1) ? loose : 0
}

/** A batch is still good on its expiry day. Without a day to judge by, none has expired. */
export function isExpired({ expiresAt }: Pick<StockBatch, 'expiresAt'>, today?: IsoDay): boolean {
  return !!today && !!expiresAt && expiresAt < today
}

export function fefoPick(live: readonly LiveBatch[], today?: IsoDay): LiveBatch | null {
  return live.find(({ batch }) => !isExpired(batch, today)) ?? null
}

/** Draws a line from the batches: first as `preferred` says, expired or not, then from the good ones in order. */
export function allocate(
  qty: number,
  live: readonly LiveBatch[],
  preferred: readonly BatchTake[] = [],
  today?: IsoDay,
): Allocation {
  const held = new Map(live.map(({ batch, left }) => [batch.id, left]))
  const good = live.filter(({ batch }) => !isExpired(batch, today))
  const wishes = [...preferred, ...good.map(({ batch, left }) => ({ batchId: batch.id, qty: left }))]

  const taken = new Map<RecordId, number>()
  let need = exactQty(qty)
  for (const { batchId, qty: wished } of wishes) {
    const takenBefore = taken.get(batchId) ?? 0
    const take = exactQty(Math.min((held.get(batchId) ?? 0) - takenBefore, wished, need))
    if (take <= 0) continue
    taken.set(batchId, exactQty(takenBefore + take))
    need = exactQty(need - take)
  }
  return { takes: Array.from(taken, ([batchId, take]) => ({ batchId, qty: take })), rest: Math.max(0, need) }
}

/** The parts that came from a batch. */
export function takesIn(parts: readonly BatchMove[]): BatchTake[] {
  return parts.flatMap(({ batchId, qty }) => (batchId ? { batchId, qty } : []))
}

/** One part for each batch, and one for what no batch covers. */
export function partsOf(qty: number, parts: readonly BatchMove[]): BatchMove[] {
  const dated = takesIn(parts)
  const rest = exactQty(qty - sumOf(dated, (take) => take.qty))
  return roundQty(rest) > 0 ? [...dated, { qty: rest }] : dated
}

/**
 * How goods leave the shelf. As much as is still needed of what the same document took `before` stays as it was: what no batch
 * covered then came from none that there is now.
 */
export function takenFromBatches(
  qty: number,
  live: readonly LiveBatch[],
  day: IsoDay,
  before?: Rows<BatchMove>,
): BatchMove[] {
  const stays = returnTakes(before, qty).takes
  const dated = takesIn(stays)
  const undated = sumOf(stays, (part) => part.qty) - sumOf(dated, (part) => part.qty)
  return partsOf(qty, allocate(qty - undated, live, dated, day).takes)
}

/** Gives returned goods back to the batches that their sale drew on, in the order it drew. */
export function returnTakes<Take extends BatchMove>(
  sold: Rows<Take>,
  qty: number,
): { readonly takes: readonly Take[]; readonly rest: number } {
  const takes: Take[] = []
  let need = exactQty(qty)
  for (const drawn of sold ?? []) {
    const back = exactQty(Math.min(drawn.qty, need))
    if (back <= 0) continue
    takes.push({ ...drawn, qty: back })
    need = exactQty(need - back)
  }
  return { takes, rest: Math.max(0, need) }
}
