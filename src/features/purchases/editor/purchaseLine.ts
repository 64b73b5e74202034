/**
 * A line of the purchase editor, and its way from and to a stored line. The editor holds what the user sees: texts,
 * counted in packs where he bought packs. A stored line holds numbers, in base units.
 */
import type { Books } from '@/core/books'
import { type PackSize, packOfLine, qtyOfPacks } from '@/core/catalogue/packs'
import { priceInPack } from '@/core/catalogue/pieceOrPack'
import { awaitsFirstBill, type Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { isMadeToOrder } from '@/core/catalogue/recipes'
import type { Purchase, PurchaseItem } from '@/core/purchases/purchase'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { mergedInto } from '@/core/stock/merge/mergedInto'
import { isAsSaved } from '@/core/stock/unsavedLines'
import type { IsoDay, IsoTime } from '@/core/values/days'
import { type MoneyAmount, parseUnitCost, unitCostText } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { isFilled, type SerialEntry } from '@/features/stock/serials/serialEntries'

export type PurchaseFormLine = {
  readonly key: string
  readonly name: string
  /** Absent for goods outside the catalogue. */
  readonly productId?: RecordId
  readonly qty: string
  /** In the bill's currency, of one unit or of one pack. */
  readonly cost: string
  /** The cost as the catalogue filled it in. One that differs was typed. */
  readonly auto?: string
  /** The cost to the last fraction, where a change of the unit has rounded its text. */
  readonly exactCost?: MoneyAmount
  readonly pack?: PackSize
  /** Since when the product's unit was counted as it was chosen: '' from the first day. */
  readonly unitSince?: IsoTime
  readonly batchCode?: string
  readonly expiresAt?: IsoDay
  /** Absent until he says it: what an earlier bill has said of these goods then holds. */
  readonly neverExpires?: boolean
  /** Nobody is to count them, though this is the first bill that brings them. */
  readonly uncounted?: boolean
  /** Whether somebody had counted these goods before their bill was typed. Absent until he says it. */
  readonly isFound?: boolean
  /** How often the save has waited for him to say it. */
  readonly waits?: number
  /** When that was, once the bill is saved. */
  readonly foundAt?: IsoTime
  readonly serials?: readonly SerialEntry[]
  /** More numbers were typed than pieces, so that these make the quantity. */
  readonly isByNumbers?: boolean
  /** Typed goods that become a product when the bill is saved. */
  readonly toCatalogue?: boolean
  /** At which that product will be sold, in the home currency. */
  readonly salePrice?: string
  /** The stored line that it was opened from. */
  readonly saved?: PurchaseItem
}

export function blankLine(): PurchaseFormLine {
  return { key: newId(), name: '', qty: '1', cost: '' }
}

/** One that was merged into another meanwhile is that other. */
export function productOn({ productId = '' }: PurchaseFormLine, catalog: Rows<Product>): Product | undefined {
  const products = byId(catalog)
  return products.get(productId) ?? products.get(mergedInto(catalog).get(productId) ?? '')
}

/**
 * Whether its product was deleted after it was chosen: the goods would be written off as soon as they came in. Those that a
 * stored bill has brought are followed on.
 */
export function isOfDeleted(line: PurchaseFormLine, catalog: Rows<Product>): boolean {
  const { productId, saved } = line
  return Boolean(catalog && productId && productId !== saved?.productId && !productOn(line, catalog))
}

/** Goods that were only typed on a sale or listed until now. Their first bill begins to count them, unless he says no. */
export function isFirstBilled(
  line: PurchaseFormLine,
  { catalog, purchases }: Pick<Books, 'catalog' | 'purchases'>,
): boolean {
  const product = line.saved ? undefined : productOn(line, catalog)
  return product !== undefined && awaitsFirstBill(product, purchases)
}

/** Each sale takes its ingredients instead of these. */
export function isOfMadeToOrder(line: PurchaseFormLine, catalog: Rows<Product>): boolean {
  const product = line.saved ? undefined : productOn(line, catalog)
  return product !== undefined && isMadeToOrder(product)
}

/** Whether the goods of a line keep for good, as he says there, or has said last on an earlier bill. */
export function keepsForGood(
  { productId = '', neverExpires }: PurchaseFormLine,
  purchases: Rows<Purchase>,
): boolean {
  if (neverExpires !== undefined) return neverExpires
  for (const { items } of documentsOfProduct(productId, purchases)) {
    const said = items.find((item) => item.productId === productId && (item.expiresAt || item.neverExpires))
    if (said) return !said.expiresAt
  }
  return false
}

export function formLineOf(saved: PurchaseItem, decimals: number): Omit<PurchaseFormLine, 'key'> {
  const { productId, name, qty, unitCost, packQty, batchCode, expiresAt, neverExpires } = saved
  const pack = packOfLine(saved)
  return withoutAbsent({
    productId,
    name,
    qty: String(roundQty(pack && packQty ? packQty : qty)),
    cost: unitCostText(unitCost * (pack?.per ?? 1), decimals),
    pack,
    batchCode,
    expiresAt,
    neverExpires,
    saved,
  })
}

/** How many units it brings, and what one of them costs. A cost per pack is divided and not rounded. */
export function boughtOn(
  line: PurchaseFormLine,
  decimals: number,
): { readonly qty: Quantity; readonly unitCost: MoneyAmount } {
  const per = line.pack?.per ?? 1
  const opened = line.saved && formLineOf(line.saved, decimals)
  // The texts are rounded: read back, untouched figures would drift.
  const exact =
    opened?.pack?.unit === line.pack?.unit && opened?.pack?.per === line.pack?.per ? opened : undefined
  return {
    qty: line.saved && exact?.qty === line.qty ? line.saved.qty : qtyOfPacks(parseQty(line.qty), { per }),
    unitCost:
      line.saved && exact?.cost === line.cost
        ? line.saved.unitCost
        : parseUnitCost(line.cost, decimals, line.exactCost) / per,
  }
}

/** The line as it is stored; its landed cost is known only with all the others. */
export function itemOf(line: PurchaseFormLine, decimals: number): Omit<PurchaseItem, 'landedUnitCost'> {
  const { productId, name, pack, batchCode, expiresAt, neverExpires, foundAt, saved } = line
  const typed = (line.serials ?? NO_ROWS).filter(isFilled).map(({ key }) => key)
  const unitIds = [...(saved?.unitIds ?? NO_ROWS), ...typed]
  return withoutAbsent({
    productId,
    name: name.trim(),
    ...boughtOn(line, decimals),
    packUnit: pack?.unit,
    packQty: pack && parseQty(line.qty),
    batchCode: batchCode?.trim() || undefined,
    expiresAt,
    neverExpires: (neverExpires && !expiresAt) || undefined,
    batchId: saved?.batchId,
    unitIds: unitIds.length > 0 ? unitIds : undefined,
    mergedFrom: saved?.mergedFrom,
    foundAt,
    // A new line tells since when its unit is counted. The books put the time of the save in its place.
    addedAt: isAsSaved(line) ? saved?.addedAt : line.unitSince,
  })
}

/**
 * The same goods counted in another unit, and what was typed for one of the old is turned into one of the new. `knownCost` is what
 * one of the new has cost until now, or else sells for, in the bill's currency: it tells whether that is what he has typed. It tells
 * more of a price that `isDear`: nothing is bought for more than it sells for, so it was that of a pack.
 */
export function boughtIn(
  line: PurchaseFormLine,
  chosen: PackSize | undefined,
  decimals: number,
  knownCost?: MoneyAmount,
  isDear = false,
): PurchaseFormLine {
  const pack = chosen && { unit: chosen.unit, per: chosen.per }
  const isAuto = line.auto === line.cost
  // The same pack in its right size: as many were bought, each for what was paid for it.
  if (pack && pack.unit === line.pack?.unit && !isAuto) return { ...line, pack }

  const cost = parseUnitCost(line.cost, decimals, line.exactCost)
  // What an earlier change of the unit has made is the cost of the old one for certain.
  const known = cost === line.exactCost ? undefined : knownCost
  const turned = priceInPack(cost, line.pack, pack, known, Boolean(line.saved) && !isDear)
  // What was filled in may have lost its last digits.
  const exactCost = isAuto && knownCost ? knownCost : turned
  if (exactCost === cost) return { ...line, pack }
  const text = unitCostText(exactCost, decimals)
  return { ...line, pack, exactCost, cost: text, auto: isAuto ? text : line.auto }
}
