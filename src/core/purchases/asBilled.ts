import type { Books } from '@/core/books'
import { type ProductPack, packCountedBefore, packOfLine, packOnPaper } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { NO_ROWS } from '@/core/records/lists'
import { oldestFirst, type RecordId } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { restsBeyond, unitsTrulyOn } from '@/core/stock/recounts'
import { isOfMerge, isToldCost, movesOfProduct, typedCosts } from '@/core/stock/stockMove'
import { averageCost } from '@/core/stock/valuation'
import { type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { isFarMore, sumOf } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import { linesOn } from './billedGoods'
import type { Purchase } from './purchase'

/**
 * The product at what this supplier has billed for one last, or else anybody: its cost has a share of the carriage. One that was
 * typed since stands.
 */
export function asBilled(
  product: Product,
  supplierId: RecordId | undefined,
  { purchases, stockMoves }: Pick<Books, 'purchases' | 'stockMoves'>,
): Product {
  const { id } = product
  const bills = documentsOfProduct(id, purchases)
  const lines = bills.flatMap((bill) => linesOn(bill, id, stockMoves)).filter(({ unitCost }) => unitCost > 0)
  const [last] = lines
  const typed = typedCosts(stockMoves)
    .get(id)
    ?.filter((move) => !isToldCost(move) && !isOfMerge(move))
  if (!last || typed?.some((move) => oldestFirst(last.bill, move) < 0)) return product
  const his = lines.find(({ bill }) => supplierId && bill.supplierId === supplierId)
  return { ...product, costPrice: (his ?? last).unitCost }
}

export type BilledCost = { readonly bill: Purchase; readonly costPrice: MoneyAmount }

/** What one of a product has cost on its newest bill, with its share of the carriage. One that brought them for free tells nothing. */
export function newestCost(
  productId: RecordId,
  { purchases, stockMoves }: Pick<Books, 'purchases' | 'stockMoves'>,
): BilledCost | undefined {
  for (const bill of documentsOfProduct(productId, purchases)) {
    const items = bill.items.filter((item) => item.productId === productId)
    const qty = sumOf(items, (item) => item.qty * unitsTrulyOn(bill, item, stockMoves))
    const worth = sumOf(items, (item) => item.qty * item.landedUnitCost)
    if (worth > 0) return { bill, costPrice: roundUnitCost(worth / qty, qty) }
  }
  return undefined
}

/** Packs hold a fifth more than their unit at least: a carton of tiles has 1.2 metres. */
const SMALLEST_PACK = 1.2

/**
 * The bill that may have called sacks kilos, where more are found than had come: it has the dearest of these goods, and brought but a
 * small part of that, or each for more than it sells for. Where others may have been there before it, only their price tells.
 */
export function billInDoubt(
  { id: productId, salePrice }: Pick<Product, 'id' | 'salePrice'>,
  found: Quantity,
  { purchases, stockMoves }: Pick<Books, 'purchases' | 'stockMoves'>,
  mayBeOlder = false,
): Purchase | undefined {
  const lines = documentsOfProduct(productId, purchases).flatMap((bill) =>
    linesOn(bill, productId, stockMoves),
  )
  const [dearest] = lines.sort((a, b) => b.unitCost - a.unitCost)
  if (!dearest) return undefined
  const isDear = salePrice > 0 && dearest.unitCost > salePrice && found >= dearest.qty * (SMALLEST_PACK - 1)
  return isDear || (!mayBeOlder && isFarMore(found, dearest.qty)) ? dearest.bill : undefined
}

/**
 * The pack in which this supplier has billed the product last, or else anybody. None for single units, and where the product has
 * no such pack any more.
 */
export function packBilled(
  product: Product,
  supplierId: RecordId | undefined,
  { purchases, stockMoves }: Pick<Books, 'purchases' | 'stockMoves'>,
): ProductPack | undefined {
  const { id, packs } = product
  const bills = documentsOfProduct(id, purchases)
  // What came for free may have come in any unit.
  const lineOn = ({ items }: Purchase) => items.find((item) => item.productId === id && item.unitCost > 0)
  const his = supplierId ? bills.find((bill) => bill.supplierId === supplierId && lineOn(bill)) : undefined
  const bill = his ?? bills.find(lineOn)
  const line = bill && lineOn(bill)
  if (!line) return undefined
  const units = unitsTrulyOn(bill, line, stockMoves)
  const pack = packOfLine(line)
  return pack ? packOnPaper(packs, { ...pack, per: pack.per * units }) : packCountedBefore(product, units)
}

/** The product at what one costs but for a bill that is being changed: that may be what was mistyped. */
export function asWithout(
  { id }: Pick<Purchase, 'id'>,
  product: Product,
  { stockMoves }: Pick<Books, 'stockMoves'>,
): Product {
  const own = movesOfProduct(product.id, stockMoves)
  const removed = own.filter(({ purchaseId }) => purchaseId === id)
  // What the shelf gained by its cartons once cans were counted goes with them.
  const rests = restsBeyond({ removed, written: NO_ROWS }, stockMoves)
  const gone = new Set([...removed, ...rests.removed])
  const others = [...own.filter((move) => !gone.has(move)), ...rests.written]
  return { ...product, costPrice: averageCost(anchorOf(product, stockMoves), others).cost }
}
