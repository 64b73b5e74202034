/** What has expired or soon will, what it is worth, and the expiry day that a product shows as its own. */

import type { Product } from '@/core/catalogue/product'
import { byId, NO_ROWS, type Rows, recordsWith } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { daysBetween, type IsoDay } from '@/core/values/days'
import { type MoneyAmount, roundShare } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import {
  type BatchesLeft,
  batchesByProduct,
  fefoOrder,
  heldBatches,
  type LiveBatch,
  liveBatches,
  type StockBatch,
} from './batches'
import type { StockMove } from './stockMove'

export const DEFAULT_EXPIRY_WARN_DAYS = 30

/** The lengths of the warning window that are offered, in days. */
export const EXPIRY_WINDOWS = [15, 30, 60, 90] as const

export type ExpiringBatch = LiveBatch & {
  readonly product: Product
  /** 0 on the expiry day, negative after it. */
  readonly daysLeft: number
  /** What the books lose if it is written off: at what its product costs now, whatever the batch had cost. */
  readonly value: MoneyAmount
}

/** The counts are of products, not of batches. */
export type ExpiryTotals = {
  readonly expired: number
  readonly expiredValue: MoneyAmount
  readonly soon: number
  readonly soonValue: MoneyAmount
}

export type ExpiryState = { readonly tone: 'debt' | 'warn'; readonly daysLeft: number }

/** A day that is undefined asks for the product's field to be removed. */
export type ExpiryPatch = { readonly productId: RecordId; readonly expiresAt: IsoDay | undefined }

export function earliestExpiry(live: readonly LiveBatch[]): IsoDay | null {
  const days = live.flatMap(({ batch, left }) => (left > 0 && batch.expiresAt) || [])
  return days.sort(compareText)[0] ?? null
}

/**
 * What brings these products' own expiry days in step with their batches. One without batches keeps its own. Of goods that nobody
 * counts any longer, no batch can be written off, and none gives them a day.
 */
export function expiryPatches(
  productIds: Iterable<RecordId>,
  catalog: Rows<Product>,
  batches: Rows<StockBatch>,
  left: BatchesLeft,
): ExpiryPatch[] {
  return recordsWith([...productIds], catalog).flatMap((product) => {
    if (!batchesByProduct(batches).has(product.id)) return []
    const live = product.trackStock ? liveBatches(product.id, batches, left) : NO_ROWS
    const expiresAt = earliestExpiry(live) ?? undefined
    return expiresAt === product.expiresAt ? [] : { productId: product.id, expiresAt }
  })
}

/** The days left until an expiry that is past or near enough to warn of; else null. */
function daysLeftToWarn(expiresAt: IsoDay | undefined, today: IsoDay, warnDays: number) {
  if (!expiresAt) return null
  const daysLeft = daysBetween(today, expiresAt)
  return daysLeft <= warnDays ? daysLeft : null
}

/** Soonest first. An expired batch stays listed for as long as it holds stock. */
export function expiringBatches(
  catalog: Rows<Product>,
  batches: Rows<StockBatch>,
  moves: Rows<StockMove>,
  today: IsoDay,
  warnDays = DEFAULT_EXPIRY_WARN_DAYS,
): ExpiringBatch[] {
  return expiringAmong(heldBatches({ catalog, batches, stockMoves: moves }), catalog, today, warnDays)
}

/** The same from the batches that hold stock. */
export function expiringAmong(
  held: readonly LiveBatch[],
  catalog: Rows<Product>,
  today: IsoDay,
  warnDays = DEFAULT_EXPIRY_WARN_DAYS,
): ExpiringBatch[] {
  const products = byId(catalog)
  const rows = held.flatMap(({ batch, left }) => {
    const product = products.get(batch.productId)
    const daysLeft = daysLeftToWarn(batch.expiresAt, today, warnDays)
    if (!product?.trackStock || daysLeft === null) return []
    // Rounded as the goods that leave, where a tie goes the other way.
    const value = Math.abs(roundShare(-left * product.costPrice, 3))
    return { batch, product, left, daysLeft, value }
  })
  return rows.sort((a, b) => fefoOrder(a.batch, b.batch))
}

export function expirySummary(rows: readonly ExpiringBatch[]): ExpiryTotals {
  const expired = rows.filter((row) => row.daysLeft < 0)
  const soon = rows.filter((row) => row.daysLeft >= 0)
  return {
    expired: countProducts(expired),
    expiredValue: sumOf(expired, (row) => row.value),
    soon: countProducts(soon),
    soonValue: sumOf(soon, (row) => row.value),
  }
}

function countProducts(rows: readonly ExpiringBatch[]): number {
  return new Set(rows.map((row) => row.batch.productId)).size
}

/** By the products' own expiry days, soonest first. */
export function expiringProducts(
  catalog: Rows<Product>,
  today: IsoDay,
  warnDays = DEFAULT_EXPIRY_WARN_DAYS,
): { product: Product; daysLeft: number }[] {
  const rows = (catalog ?? []).flatMap((product) => {
    const daysLeft = daysLeftToWarn(product.expiresAt, today, warnDays)
    return daysLeft === null ? [] : { product, daysLeft }
  })
  return rows.sort((a, b) => a.daysLeft - b.daysLeft)
}

export function expiryState(
  product: Pick<Product, 'expiresAt'>,
  today: IsoDay,
  warnDays = DEFAULT_EXPIRY_WARN_DAYS,
): ExpiryState | null {
  const daysLeft = daysLeftToWarn(product.expiresAt, today, warnDays)
  return daysLeft === null ? null : { tone: daysLeft < 0 ? 'debt' : 'warn', daysLeft }
}
