/** The same goods, which one save begins to count in another unit: their shelf, and whatever names a quantity of them. */
import { refuseUntilArrived } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { markingDeletions } from '@/books/frame/settings'
import { recostMade } from '@/books/stock/recipeCosts'
import {
  piecesInOne,
  type Recounted,
  type Recounting,
  recountedIn,
  unitsInOne,
} from '@/core/catalogue/anotherUnit'
import { dishesTakingParts } from '@/core/catalogue/dishesTaking'
import { baseUnitOf, cleanPacks, type PackSize, packPrice } from '@/core/catalogue/packs'
import { COST_SHARE, isOfPiece, type PricedPack } from '@/core/catalogue/pieceOrPack'
import { pricesOfEditedPacks } from '@/core/catalogue/priceLists'
import type { Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import type { ProductInput } from '@/core/catalogue/productInput'
import { byId, NO_ROWS, perRecord } from '@/core/records/lists'
import { type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { paidOn } from '@/core/sales/customerPrices'
import { isLedgerDoc } from '@/core/sales/invoice'
import { batchesByProduct, openingAnew, type StockBatch } from '@/core/stock/batches'
import { arrivedBy } from '@/core/stock/lateMoves'
import type { Recount, StockMove } from '@/core/stock/stockMove'
import { isSameUnitCost } from '@/core/values/money'
import { roundQty, sameUnit } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { serverTime } from '@/store/sync/serverClock'
import { productNow } from '@/store/views/kept/products'
import { batchMerge } from '@/store/writes/batch'

const NAMING = ['modifierGroups', 'priceLists', 'recurring', 'customers'] as const

const STILL_LOADING = 'لم تكتمل قراءة الأسعار والفواتير الدورية بعد. غيّر الوحدة بعد لحظة.'

/** How many of the typed unit one of the old was, if the figures beside it tell that the same goods are only counted in it. */
export function unitsTyped(stored: Product, { unit, ...typed }: ProductInput): number | undefined {
  if (unit === undefined || !stored.trackStock || sameUnit(stored.unit, unit)) return undefined
  const before = productNow(stored.id) ?? stored
  const { stock = before.stock, costPrice = before.costPrice } = typed
  const units = unitsInOne(before, { stock, costPrice })
  // Nearly as many are the same unit under another word, and whatever is missing has gone.
  return units === 1 ? undefined : units
}

/**
 * The pack in which the goods were counted until now, though their unit said otherwise, where the figures typed for them are those of
 * single pieces: five at 46 are 200 at 1.15. It costs what follows from these.
 */
export function packTyped(
  stored: Product,
  { unit = stored.unit, stock, costPrice, salePrice = stored.salePrice, packs = stored.packs }: ProductInput,
): PricedPack | undefined {
  if (!stored.trackStock || stock === undefined || costPrice === undefined) return undefined
  // Goods that have packs are counted by the piece, also where their unit doesn't say so.
  const [before, after] = stored.packs ? [baseUnitOf(stored), baseUnitOf({ unit })] : [stored.unit, unit]
  if (!sameUnit(before, after)) return undefined
  const units = piecesInOne({ ...(productNow(stored.id) ?? stored), packs }, { stock, costPrice })
  return pricedPackOf({ unit, salePrice, packs }, units)
}

function pricedPackOf(
  { unit, salePrice = 0, packs }: Omit<ProductInput, 'name'>,
  units: number | undefined,
): PricedPack | undefined {
  const pack = cleanPacks(packs, unit)?.find(({ per }) => per === units)
  return pack && { per: pack.per, price: packPrice({ salePrice }, pack) }
}

/**
 * What was sold of goods that turn out to be packs, though their cost had been typed for one piece: its prices tell. Nothing where it was
 * both, or none.
 */
export function soldAs(
  { id, costPrice }: Product,
  typed: ProductInput,
  { per }: PackSize,
): 'pieces' | 'packs' | undefined {
  if (!costPrice || !isSameUnitCost(typed.costPrice ?? 0, costPrice)) return undefined
  const price = pricedPackOf(typed, per)?.price || (costPrice * per) / COST_SHARE
  const sales = documentsOfProduct(id, getData().invoices).filter(isLedgerDoc)
  const lines = sales.flatMap(({ items }) => items)
  const paid = lines.filter(({ productId, unitPrice }) => productId === id && unitPrice > 0)
  const [as, another] = new Set(
    paid.map(({ unitPrice }) => (isOfPiece(unitPrice, { per, price }) ? 'pieces' : 'packs')),
  )
  return another ? undefined : as
}

export const refuseUntilNamesArrive = () => refuseUntilArrived(NAMING, STILL_LOADING)

/** Another unit brings nothing and takes nothing away, so the average follows alone. */
export function asRecount(
  move: StockMove,
  { mergedIds }: Product,
  units: number,
  old: Pick<Recount, 'was' | 'packPrice'>,
): StockMove {
  const recounted = { ...move, unitCost: 0, countedAnew: true } as const
  if (units === 1) return withoutAbsent({ ...recounted, mergedIds })
  const arrived = arrivedBy(serverTime(), getData().stockMoves)
  return { ...recounted, recount: withoutAbsent({ ...arrived, units, ...old, isNamed: true, mergedIds }) }
}

/**
 * The product's batches. Where the same goods are counted in another unit from now on, each holds its share of them:
 * of 30 boxes that become 90 strips, a batch of 10 boxes is 30 strips.
 */
export function batchesAfter(
  before: Product,
  after: Product,
  units: number | undefined,
): readonly StockBatch[] {
  const { id, unit, stock } = after
  const { batches, stockMoves } = getData()
  const own = batchesByProduct(batches).get(id) ?? NO_ROWS
  const times = stock / before.stock || units || 0
  // Where nobody says so, only a cost tells a count from another unit. Goods without one rather keep their expiry days.
  const mayBeSame = before.costPrice === 0 && unit && before.unit && !sameUnit(unit, before.unit)
  const isRecounted = units !== undefined || mayBeSame
  if (!isRecounted || times === 1 || !(times > 0 && times < Infinity)) return own
  return own.map((batch) => {
    const { told, unitCost } = batch
    return {
      ...batch,
      opening: openingAnew(batch, stockMoves, times),
      ...(told && { told: told.map(({ at, qty }) => ({ at, qty: roundQty(qty * times) })) }),
      ...(unitCost && { unitCost: unitCost / times }),
    }
  })
}

/** As one batch leaves them: two ingredients of a dish may come in other units with one import. */
const namingIn = perRecord((_writes: WriteBatch) => {
  const { catalog, modifierGroups, priceLists, recurring, customers } = getData()
  return { catalog, modifierGroups, priceLists, recurring, customers }
})

/** In the recipes, prices and recurring invoices that name the product. */
export function recountElsewhere(
  writes: WriteBatch,
  product: Product,
  units: number,
  told: Pick<Recounting, 'pricedPack' | 'wasPiece'>,
): void {
  const books = namingIn(writes)
  const { settings } = getData()
  const before = byId(books.catalog).get(product.id) ?? product
  const pricing = { ...books, settings }
  const recounted = recountedIn(books, product.id, {
    ...told,
    times: units,
    decimals: settings?.decimals,
    packsAfter: product.packs,
    paidOn: (list, pack) => paidOn(list, before, pricing, pack),
  })
  putNaming(writes, recounted)
}

/** Gives the ids of those that change. */
function putNaming(writes: WriteBatch, named: readonly Recounted[]): readonly RecordId[] {
  const books = namingIn(writes)
  return named.flatMap(({ coll, id, fields }) => {
    const rows: readonly StoredRecord[] = books[coll] ?? NO_ROWS
    const row = byId(rows).get(id)
    // A price that had been that of one piece stays, and another phone may be changing it.
    if (!row || isEqual(row, { ...row, ...fields })) return NO_ROWS
    batchMerge(writes, coll, id, fields)
    Object.assign(books, { [coll]: rows.map((each) => (each === row ? { ...row, ...fields } : each)) })
    return id
  })
}

/** What lists and dishes say of its packs, once these are edited. `packsNow` are those that were only said wrongly. */
export function putEditedPacks(
  writes: WriteBatch,
  before: Product,
  after: Product,
  packsNow?: readonly PackSize[],
): void {
  for (const { id, packPrices } of pricesOfEditedPacks(getData().priceLists, before, after, packsNow)) {
    batchMerge(writes, 'priceLists', id, markingDeletions({ packPrices }))
  }
  const dishes = putNaming(writes, dishesTakingParts(namingIn(writes), before, after))
  if (dishes.length > 0) afterwards(writes, () => recostMade(dishes))
}
