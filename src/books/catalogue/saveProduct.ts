/** Creating and editing a product of the catalogue. */

import { haveArrived, refuseUntilArrived } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { afterwards, together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { revalue } from '@/books/frame/worthOfGoods'
import { momentNow, moveByHand } from '@/books/stock/adjustments'
import { openingHolding } from '@/books/stock/batches'
import { costWithout, enterFirstGoods, revaluation, worthOf } from '@/books/stock/firstGoods'
import { firstCostPutRight, isFirstCostWrong, putFirstCostRight } from '@/books/stock/mistypedFirstCost'
import { costTypedWith, putRaiseRight, raiseSaidWrong, raiseToPutRight } from '@/books/stock/mistypedRaise'
import { postMoves } from '@/books/stock/postMoves'
import { refreshRecipeCosts } from '@/books/stock/recipeCosts'
import { dayFirstNamed, firstGoodsOf } from '@/core/accounting/firstGoods'
import { firstCostInDoubt, hasOtherCosts } from '@/core/accounting/mistypedCost'
import { lastTyped } from '@/core/accounting/mistypedQuantity'
import { priceSnapshot } from '@/core/activity/snapshots'
import { ownRecounted, recountedIn, unitsInOne } from '@/core/catalogue/anotherUnit'
import type { Product } from '@/core/catalogue/product'
import { buildProduct, type ProductInput, productLimitProblem } from '@/core/catalogue/productInput'
import { recipeProblem } from '@/core/catalogue/recipeCost'
import type { Category } from '@/core/expenses/category'
import { anchorOf } from '@/core/projects/site/siteIssueLines'
import { NO_ROWS, perRecord } from '@/core/records/lists'
import { cleanName, newId, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { unchangedFields } from '@/core/records/unchanged'
import { batchesByProduct, openingAnew, type StockBatch } from '@/core/stock/batches'
import { movesOfProduct } from '@/core/stock/stockMove'
import { type CostAnchor, setsCost } from '@/core/stock/valuation'
import { hasModule } from '@/core/trade/modules'
import { normalizeArabic } from '@/core/values/arabicText'
import { isoDay, isoTime } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { type Quantity, roundQty, sameUnit } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { productNow } from '@/store/views/kept/products'
import { batchMerge, batchPut, batchPutKeeping } from '@/store/writes/batch'
import { addToStock } from '@/store/writes/fieldValues'
import { requireUid } from '@/store/writes/paths'

const STILL_LOADING = 'لم تكتمل قراءة الأسعار والفواتير الدورية بعد. غيّر الوحدة بعد لحظة.'

export type PlannedProduct = { readonly id: RecordId; readonly write: (writes: WriteBatch) => void }

type SavingOptions = {
  /** Puts it into the category of this name, which is made where there is none. */
  readonly categoryName?: string
  /** The expense or the bill with which goods were bought that are more now. */
  readonly boughtBy?: RecordId
  /** Goods that are fewer now were never there: the quantity typed last was wrong. */
  readonly isMistyped?: boolean
  /** The cost with which the product began, or with which it became more, was wrong, and so is that of its sales since. */
  readonly isCostMistyped?: boolean
}

type PlanOptions = SavingOptions & {
  /** No other product changes with this one. */
  readonly isAlone?: boolean
}

/** `stockNote` says why the stock of a stored product changed. */
export function saveProduct(
  input: ProductInput,
  stockNote?: string,
  { categoryName = '', ...goods }: SavingOptions = {},
): Promise<RecordId> {
  return inTurn(async () => {
    // A price below 0 may be a discount that is sold like goods. An import tells of both before it begins.
    refuseIf((input.costPrice ?? 0) < 0 ? 'سعر التكلفة لا يكون بالسالب.' : null)
    const category = categoryNamed(cleanName(categoryName))
    const { id, write } = await plannedProduct(
      category ? { ...input, categoryId: category.id } : input,
      stockNote,
      { ...goods, isAlone: true },
    )
    await together((writes) => {
      write(writes)
      if (category && !storedRow('categories', category.id)) batchPut(writes, 'categories', category)
    })
    return id
  })
}

/** The one that the business has, however its name was typed, or a new one. */
function categoryNamed(name: string): Category | undefined {
  if (!name) return undefined
  const key = normalizeArabic(name)
  const found = getData().categories?.find(
    (each) => each.kind === 'product' && normalizeArabic(each.name) === key,
  )
  return found ?? { id: newId(), name, kind: 'product' }
}

/** For an operation that has more to write. The stock of a stored product changes by a move, like all stock. */
export async function plannedProduct(
  typed: ProductInput,
  note?: string,
  { boughtBy, isMistyped: isToldSo, ...costing }: PlanOptions = {},
): Promise<PlannedProduct> {
  requireUid()
  refuseIf(productLimitProblem(typed))
  const id = typed.id || newId()
  const stored = storedRow('catalog', id)
  const slip = isToldSo && stored ? slipIn(typed, stored) : undefined
  const input = slip ? { ...typed, costPrice: typed.costPrice ?? slip.costPrice } : typed
  const { catalog } = getData()
  const typedProduct = buildProduct(input, { id, stored, catalog, now: isoTime() })
  const isSaidWrong = stored && costing.isCostMistyped && isOfSameGoods(stored, typedProduct, input.stock)
  const asked = isSaidWrong ? raiseSaidWrong(id) : undefined
  const begunAnew = isSaidWrong && !asked ? begunAtCost(stored, typedProduct) : undefined
  const putRight = stored && begunAnew && firstCostPutRight(stored, begunAnew, costing)
  const built = { ...typedProduct, costPrice: putRight?.costPrice ?? typedProduct.costPrice }
  if (built.recipe) refuseIf(recipeProblem(id, built.recipe, catalog))
  const product = withoutAbsent({
    ...built,
    costAnchor: putRight ? begunAnew?.costAnchor : anchorAfter(stored, built, typed.stock),
  })
  const date = isoDay()
  if (!stored) {
    if (worthOf(product) !== 0) await assertPeriodOpen(date)
    const dated = datedShelf(input, product, product.stock, NO_ROWS)
    return {
      id,
      write(writes) {
        batchPut(writes, 'catalog', product)
        if (dated) batchPut(writes, 'batches', dated)
        enterFirstGoods(writes, product, input.imported)
      },
    }
  }

  const stockNow = stockNowOf(stored)
  const step = roundQty((input.stock ?? stockNow) - stockNow)
  if (step !== 0 && product.trackStock) await assertPeriodOpen(slip?.date ?? date)
  const stock = roundQty(stockNow + step)
  const isSameShelf = haveArrived('stockMoves') && countsAnew(stored, product, stockNow, step)
  const times = isSameShelf ? unitsInOne({ ...stored, stock: stockNow }, { ...product, stock }) : 1
  // Nearly as many as before are the same under another word.
  const isInOtherUnit = Math.abs(times - 1) > ROUNDED_OFF
  if (isInOtherUnit) refuseUntilArrived(['modifierGroups', 'priceLists', 'recurring'], STILL_LOADING)
  // Only a cost tells a count from another unit. Goods without one rather keep their expiry days.
  const isRecounted = isSameShelf || stored.costPrice === 0
  const batches = batchesIn(product, stored, isRecounted ? stock / stockNow : 1)
  const dated = datedShelf(input, product, stock, batches)
  // The goods with which the books began keep their worth.
  const costAnchor = isSameShelf ? anchorOf(stored, getData().stockMoves) : product.costAnchor
  // The average changes by itself once first goods have left it that were never there.
  const hasTypedCost =
    putRight !== undefined ||
    (built.costPrice !== stored.costPrice && !(slip?.isFirst && typed.costPrice === undefined))
  const isRevalued = hasTypedCost && stored.trackStock && product.trackStock && !isSameShelf
  // A mistyped quantity is put right before the cost is. Otherwise all that is there now has the new one, and so have first
  // goods whose cost was mistyped with them.
  const isPutRightFirst = slip ? !slip.isFirst || typed.costPrice === undefined : boughtBy !== undefined
  const isMistyped = step < 0 && isPutRightFirst
  const followed =
    putRight ??
    (isRevalued ? firstCostPutRight(stored, product, { ...costing, isCostMistyped: false }) : undefined)
  const move = moveByHand({
    productId: id,
    qty: step,
    date: slip?.date ?? date,
    reason: 'adjust',
    note,
    // The same save may have changed the cost, and the store shows the old one until it is done.
    unitCost: (isMistyped ? stored : product).costPrice,
    imported: input.imported,
    boughtBy,
  })
  // Of merged products, nobody can tell which papers speak of which unit.
  const recount = isInOtherUnit &&
    !stored.mergedIds && { recount: { ...momentNow(getData().stockMoves), units: times } }
  const alongside = isMistyped ? [move] : NO_ROWS
  // Typed with more goods, or while there are none, a cost is that of others.
  const isOfShelf =
    isRevalued && !followed && stockNow > 0 && step <= 0 && sameUnit(stored.unit, product.unit)
  const raise =
    (isRevalued && asked) ||
    (isOfShelf ? raiseToPutRight(id, product.costPrice, alongside, costing.isAlone) : undefined)
  const left = isMistyped ? stock : stockNow
  const revalued =
    isRevalued && !raise && haveArrived('stockMoves') && revaluation(stored, product, left, followed?.worth)
  if (raise || (revalued && (stockNow !== 0 || followed?.worth))) await assertPeriodOpen(date)
  return {
    id,
    write(writes) {
      const edited = {
        ...built,
        ...(isInOtherUnit && ownRecounted(built, stored, times)),
        costAnchor,
      }
      batchPutKeeping(writes, 'catalog', edited, ['stock', ...unchangedFields(stored, edited)])
      for (const batch of dated ? [dated] : batches) {
        if (batch !== storedRow('batches', batch.id)) batchPut(writes, 'batches', batch)
      }
      if (isInOtherUnit) recountElsewhere(writes, id, times)
      const costed = raise ? { ...move, unitCost: product.costPrice } : move
      if (step !== 0 && product.trackStock) {
        // Another unit brings nothing and takes nothing away, so the average follows alone.
        postMoves(writes, {
          written: [isSameShelf ? { ...move, unitCost: 0, countedAnew: true, ...recount } : costed],
          isMistyped: slip?.isFirst,
        })
      } else if (step !== 0) batchMerge(writes, 'catalog', id, { stock: addToStock(step) })
      if (followed) putFirstCostRight(writes, followed)
      if (raise) putRaiseRight(writes, stored, raise, product.costPrice, isMistyped ? [costed] : NO_ROWS)
      if (revalued) {
        const createdAt = isMistyped ? isoTime(Date.now() + 1) : undefined
        const isOfMore = step > 0 && revalued.typedCost !== undefined
        if (isOfMore) batchPut(writes, 'stockMoves', costTypedWith(move, product, revalued))
        else revalue(writes, product, withoutAbsent({ ...revalued, createdAt }))
      }
      passCostOn(writes, stored, product)
      afterwards(writes, () => auditPrices(stored, product))
    },
  }
}

const stockNowOf = ({ id, stock }: Product): Quantity => productNow(id)?.stock ?? stock

/** The mistyped quantity that this save puts right, and what the product costs without it. */
function slipIn({ stock }: ProductInput, product: Product) {
  const { settings, ...books } = getData()
  const stockNow = stockNowOf(product)
  const mistyped = roundQty(stockNow - (stock ?? stockNow))
  const slip = haveArrived('stockMoves') && lastTyped(product, books, isoDay(), settings ?? {})
  if (!slip || slip.boughtBy || mistyped <= 0 || mistyped > slip.qty) return undefined
  return { ...slip, costPrice: costWithout(slip, product, mistyped, stockNow - mistyped) }
}

/**
 * The goods on the shelf as a batch, where this save tells their expiry day or their quantity and nothing was bought
 * yet. Warnings and sales go by batches, and the first that is bought would put its own day in the place of the
 * product's.
 */
function datedShelf(
  input: ProductInput,
  product: Product,
  stock: Quantity,
  [known, ...others]: readonly StockBatch[],
): StockBatch | undefined {
  const { settings, batches } = getData()
  const { id: productId, expiresAt, costPrice } = product
  const isTold = input.expiresAt !== undefined || input.stock !== undefined
  const isDated = isTold && expiresAt && product.trackStock && !product.serialized && stock > 0
  if (!isDated || !settings || !hasModule(settings, 'batches')) return undefined
  if (!batches) return undefined
  if (known) {
    const isTheShelf = others.length === 0 && !known.purchaseId
    const isRedated = isTheShelf && input.expiresAt !== undefined
    return isRedated ? { ...known, expiresAt, opening: openingHolding(stock, known.id) } : undefined
  }
  // Whoever sees no costs typed none: the batch is then worth what the product will be said to cost.
  const unitCost = costPrice || undefined
  const now = { receivedOn: isoDay(), createdAt: isoTime() }
  return withoutAbsent({ id: newId(), productId, expiresAt, opening: stock, unitCost, ...now })
}

/**
 * The product's batches. Where the same goods are counted in another unit from now on, each holds its share of them:
 * of 30 boxes that become 90 strips, a batch of 10 boxes is 30 strips.
 */
function batchesIn({ id, unit }: Product, before: Product, times: number): readonly StockBatch[] {
  const own = batchesByProduct(getData().batches).get(id) ?? NO_ROWS
  const isRecounted = unit && before.unit && !sameUnit(unit, before.unit) && times > 0 && times < Infinity
  if (!isRecounted || times === 1) return own
  return own.map((batch) => ({
    ...batch,
    opening: openingAnew(batch, getData().stockMoves, times),
    ...(batch.unitCost && { unitCost: batch.unitCost / times }),
  }))
}

/**
 * Where the product's stock and cost begin, before its first move. The cost follows what is typed until a move
 * carries one.
 */
function anchorAfter(
  stored: Product | undefined,
  product: Product,
  typedStock?: Quantity,
): CostAnchor | undefined {
  const { costPrice: cost } = product
  if (!product.trackStock) return stored?.costAnchor
  // One that another phone has deleted meanwhile is made anew under its id, and has its moves already.
  if (!stored) return anchorOf(product, getData().stockMoves)
  // While it was not tracked, its stock changed without moves: tracking begins anew at what there is. Its first goods
  // have cost what they did, or the average would take in the purchases since then twice.
  const { costAnchor, costPrice: costNow } = stored
  const anew = { ...stored, costAnchor: undefined, costPrice: costAnchor?.cost ?? costNow }
  const known = stored.trackStock ? stored : anew
  if (!haveArrived('stockMoves')) return known.costAnchor
  const moves = movesOfProduct(product.id, getData().stockMoves)
  const anchor = anchorOf(known, moves)
  // Nor does it follow for goods of several products, which may be parted again.
  const isShared = stored.mergedIds !== undefined && anchor.cost > 0
  // Typed with more goods on another day, it is the cost of these.
  const first = firstGoodsOf(known, getData().stockMoves)
  const isOfOthers =
    first.qty > 0 &&
    first.cost > 0 &&
    stored.trackStock &&
    (typedStock ?? 0) > stockNowOf(stored) &&
    dayFirstNamed(stored, getData().stockMoves) < isoDay()
  const hasOthers = isFirstCostWrong(stored) ? hasOtherCosts(moves) : moves.some(setsCost)
  return isShared || isOfOthers || hasOthers ? anchor : { ...anchor, cost }
}

/** Beside another quantity or unit, a cost is that of other goods, or of a part of them. */
function isOfSameGoods(stored: Product, typed: Product, stock?: Quantity): boolean {
  const stockNow = stockNowOf(stored)
  return roundQty((stock ?? stockNow) - stockNow) === 0 && sameUnit(stored.unit, typed.unit)
}

/** Whoever puts the first cost right has typed that. What was bought since has a part in the average. */
function begunAtCost(stored: Product, typed: Product): Product | undefined {
  const { stockMoves } = getData()
  // Another phone may have typed a cost since he was asked, or closed the books.
  if (!typed.trackStock || firstCostInDoubt(stored, stockMoves, isoDay()) === undefined) return undefined
  return { ...typed, costAnchor: { ...anchorOf(stored, stockMoves), cost: typed.costPrice } }
}

/** How far the worth of a shelf may be off where the cost of a smaller unit is typed without its last digits. */
const ROUNDED_OFF = 0.01

/**
 * Whether the same goods are only counted in another unit: 30 boxes at 12 are 90 strips at 4. Taken for 60 strips that
 * were found, they would be a profit.
 */
function countsAnew(before: Product, after: Product, stockNow: Quantity, step: Quantity): boolean {
  if (!before.trackStock || sameUnit(before.unit, after.unit)) return false
  const [was, is] = [stockNow * before.costPrice, (stockNow + step) * after.costPrice]
  return was > 0 && Math.abs(is - was) <= was * ROUNDED_OFF
}

/** As one batch leaves them: two ingredients of a dish may come in other units with one import. */
const namingIn = perRecord((_writes: WriteBatch) => {
  const { catalog, modifierGroups, priceLists, recurring } = getData()
  return { catalog, modifierGroups, priceLists, recurring }
})

function recountElsewhere(writes: WriteBatch, productId: RecordId, times: number): void {
  const books = namingIn(writes)
  for (const { coll, id, fields } of recountedIn(books, productId, times)) {
    batchMerge(writes, coll, id, fields)
    const rows: readonly StoredRecord[] = books[coll] ?? NO_ROWS
    Object.assign(books, { [coll]: rows.map((row) => (row.id === id ? { ...row, ...fields } : row)) })
  }
}

type Costing = Pick<Product, 'costPrice' | 'trackStock' | 'recipe'>

/** Of all products in one batch, so that the recipes of a long import are looked through once for each. */
const recostedIn = perRecord((_writes: WriteBatch) => new Map<RecordId, Costing>())

function passCostOn(
  writes: WriteBatch,
  before: Product,
  { id, costPrice, trackStock, recipe }: Product,
): void {
  const isSame =
    costPrice === before.costPrice &&
    trackStock === before.trackStock &&
    JSON.stringify(recipe) === JSON.stringify(before.recipe)
  if (isSame) return
  const changes = recostedIn(writes)
  if (changes.size === 0) afterwards(writes, () => refreshRecipeCosts(changes))
  changes.set(id, { costPrice, trackStock, recipe })
}

function auditPrices(before: Product, after: Product): void {
  if (before.salePrice === after.salePrice && before.costPrice === after.costPrice) return
  recordAudit({
    action: 'price',
    coll: 'catalog',
    docId: before.id,
    label: `صنف ${before.name}`,
    before: priceSnapshot(before),
    after: priceSnapshot(after),
  })
}
