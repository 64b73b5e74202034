/** A product of the catalogue: what is sold, bought, or used to make something that is. */

import { cleanCutText } from '@/core/records/cutText'
import { type ById, byId, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import type { Replaced } from '@/core/records/replaced'
import type { CostAnchor } from '@/core/stock/valuation'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundTo } from '@/core/values/numbers'
import type { PackCode, ProductPack } from './packs'
import { documentsOfProduct, type NamingProducts } from './productDocuments'
import type { Recipe } from './recipes'

/** Prices, costs and quantities are those of one base unit. */
export type Product = StoredRecord & {
  readonly name: string
  /** Other names that a search finds it by. */
  readonly altNames?: readonly string[]
  /** The generic name of a medicine. */
  readonly scientificName?: string
  readonly barcode?: string
  /** The business's own item code. */
  readonly code?: string
  readonly categoryId?: RecordId
  readonly imageId?: string
  /** The usual supplier. */
  readonly supplierId?: RecordId
  readonly note?: string

  /** The moving average when stock is tracked, else the cost of its recipe, else that of its newest bill, or as typed since. */
  readonly costPrice: MoneyAmount
  /** The one that was typed last, where a bill has told another since, and until when it held. */
  readonly costTyped?: { readonly costPrice: MoneyAmount; readonly at: IsoTime }
  /** Someone said so: where it has no cost, that is not a cost which nobody knows. */
  readonly costsNothing?: boolean
  readonly salePrice: MoneyAmount
  readonly wholesalePrice?: MoneyAmount
  /** The name and the prices that an import has changed. */
  readonly replaced?: Replaced['replaced']

  /** The base unit's name; a piece when absent. */
  readonly unit?: string
  /** Since when its goods are counted in it, where they were counted in another before. */
  readonly unitSince?: IsoTime
  readonly packs?: readonly ProductPack[]
  readonly recipe?: Recipe

  readonly trackStock: boolean
  /** It was made to order until a production run put some on a shelf. */
  readonly trackedByRun?: boolean
  /** Changed by increments alone, so that two phones add up. It may fall below zero. */
  readonly stock: number
  readonly lowStockAt?: number
  readonly costAnchor?: CostAnchor
  /** Where its first cost has yet to reach what was made of it: the production runs, each with what one cost there until then. */
  readonly runsAwaitingCost?: Readonly<Record<RecordId, MoneyAmount>>
  /** The earliest expiry among its batches that hold stock; typed by hand when it has no batches. */
  readonly expiresAt?: IsoDay

  /** Every piece carries a serial number. */
  readonly serialized?: boolean
  readonly warrantyMonths?: number

  /** The products that were merged into this one, and those merged into them before. */
  readonly mergedIds?: readonly RecordId[]
  /** Their names and barcodes. Those that stand among its other names mean it as its own name does. */
  readonly mergedNames?: readonly string[]
  /** Those of its other names that are barcodes of a pack, and not of one of its unit. */
  readonly packCodes?: readonly PackCode[]

  /** How often it was sold; the most sold come first in a search. */
  readonly usageCount: number
  /** Its last sale, or its creation before the first. */
  readonly lastUsedAt: IsoTime
}

export const NO_SUCH_PRODUCT = 'هذا الصنف غير موجود في الأصناف.'

/** Stands for the name of one that is gone. */
export const DELETED_PRODUCT = 'صنف محذوف'

export type StockLevel = Pick<Product, 'trackStock' | 'stock' | 'lowStockAt'>

/** The products as the store lists them, or by id where a write has laid its own changes over them. */
export type Catalogue = Rows<Product> | ById<Product>

export function productsById(catalog: Catalogue): ById<Product> {
  return catalog && 'get' in catalog ? catalog : byId(catalog)
}

/** Nobody counts its goods, and their newest bill tells what they cost. */
export const isUncounted = ({ trackStock, recipe, serialized }: Product): boolean =>
  !trackStock && !recipe && !serialized

/**
 * Nobody has counted it yet, or knows what it costs, as when it was only typed on a sale. Its first bill tells both. What came with
 * a price list may have a cost, and waits until one of the `purchases` names it: whoever has not counted it then won't now.
 */
export function awaitsFirstBill(product: Product, purchases: Rows<NamingProducts>): boolean {
  const { id, costPrice, imported, costAnchor } = product
  if (!isUncounted(product)) return false
  const isOnlyListed = imported !== undefined && !costAnchor
  return costPrice === 0 || (isOnlyListed && documentsOfProduct(id, purchases).length === 0)
}

/** It is time to order more; without a level of its own, once there is none. */
export function isLow({ trackStock, stock, lowStockAt = 0 }: StockLevel): boolean {
  return trackStock && roundStock(stock) <= roundStock(lowStockAt)
}

/** Stock is shown to the thousandth, which is coarser than the quantity of a line. A sum's speck must not turn a tie. */
export function roundStock(qty: number): number {
  return roundTo(roundTo(qty, 6), 3)
}

export const MAX_ALT_NAMES = 8

/**
 * Goods that were merged into it may have had longer ones, and codes beside them. Those of `whole` stay as they are, so that a list or
 * a scan still finds them.
 */
export function cleanAltNames(
  names: Rows<string | null | undefined>,
  whole: Product['altNames'] = NO_ROWS,
): string[] | undefined {
  const isWhole = (name: string | null | undefined) => whole.some((each) => each === name)
  const distinct = new Set(names?.flatMap((name) => cleanCutText(name, isWhole(name) ? Infinity : 60) ?? []))
  const kept = [...distinct].filter((name, at) => at < MAX_ALT_NAMES || isWhole(name))
  return kept.length > 0 ? kept : undefined
}

export function cleanScientificName(name: string | null | undefined): string | undefined {
  return cleanCutText(name?.replace(/\s+/g, ' '), 120)?.trim()
}
