/** Creating and editing a product of the catalogue. */

import { haveArrived } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { afterwards, together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { moveByHand } from '@/books/stock/adjustments'
import { postMoves } from '@/books/stock/postMoves'
import { refreshRecipeCosts } from '@/books/stock/recipeCosts'
import { priceSnapshot } from '@/core/activity/snapshots'
import type { Product } from '@/core/catalogue/product'
import { buildProduct, type ProductInput, productLimitProblem } from '@/core/catalogue/productInput'
import { recipeProblem } from '@/core/catalogue/recipeCost'
import type { Category } from '@/core/expenses/category'
import { anchorOf } from '@/core/projects/site/siteIssueLines'
import { cleanName, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { unchangedFields } from '@/core/records/unchanged'
import { movesOfProduct } from '@/core/stock/stockMove'
import type { CostAnchor } from '@/core/stock/valuation'
import { normalizeArabic } from '@/core/values/arabicText'
import { isoDay, isoTime } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { productNow } from '@/store/views/kept/products'
import { batchMerge, batchPut, batchPutKeeping } from '@/store/writes/batch'
import { addToStock } from '@/store/writes/fieldValues'
import { requireUid } from '@/store/writes/paths'

export type PlannedProduct = { readonly id: RecordId; readonly write: (writes: WriteBatch) => void }

type SavingOptions = {
  /** Puts it into the category of this name, which is made where there is none. */
  readonly categoryName?: string
}

/** `stockNote` says why the stock of a stored product changed. */
export function saveProduct(
  input: ProductInput,
  stockNote?: string,
  { categoryName = '' }: SavingOptions = {},
): Promise<RecordId> {
  return inTurn(async () => {
    const category = categoryNamed(cleanName(categoryName))
    const { id, write } = await plannedProduct(
      category ? { ...input, categoryId: category.id } : input,
      stockNote,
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
export async function plannedProduct(input: ProductInput, note?: string): Promise<PlannedProduct> {
  requireUid()
  refuseIf(productLimitProblem(input))
  const id = input.id || newId()
  const stored = storedRow('catalog', id)
  const { catalog } = getData()
  const built = buildProduct(input, { id, stored, catalog, now: isoTime() })
  if (built.recipe) refuseIf(recipeProblem(id, built.recipe, catalog))
  const product = withoutAbsent({ ...built, costAnchor: anchorAfter(stored, built) })
  if (!stored) return { id, write: (writes) => batchPut(writes, 'catalog', product) }

  const stockNow = productNow(id)?.stock ?? stored.stock
  const step = roundQty((input.stock ?? stockNow) - stockNow)
  const date = isoDay()
  if (step !== 0 && product.trackStock) await assertPeriodOpen(date)
  return {
    id,
    write(writes) {
      const edited = { ...built, costAnchor: product.costAnchor }
      batchPutKeeping(writes, 'catalog', edited, ['stock', ...unchangedFields(stored, edited)])
      if (step !== 0 && product.trackStock) {
        // The same save may have changed the cost, and the store shows the old one until it is done.
        const { costPrice: unitCost } = product
        const { imported } = input
        const move = moveByHand({
          productId: id,
          qty: step,
          date,
          reason: 'adjust',
          note,
          unitCost,
          imported,
        })
        postMoves(writes, { written: [move] })
      } else if (step !== 0) batchMerge(writes, 'catalog', id, { stock: addToStock(step) })
      passCostOn(writes, stored, product)
      afterwards(writes, () => auditPrices(stored, product))
    },
  }
}

/**
 * Where the product's stock and cost begin, before its first move. The cost follows what is typed until a move
 * carries one.
 */
function anchorAfter(stored: Product | undefined, product: Product): CostAnchor | undefined {
  const { costPrice: cost } = product
  if (!product.trackStock) return stored?.costAnchor
  if (!stored) return { qty: product.stock, cost }
  // While it was not tracked, its stock changed without moves: tracking begins anew at what there is.
  const known = stored.trackStock ? stored : { ...stored, costAnchor: undefined }
  if (!haveArrived('stockMoves')) return known.costAnchor
  const moves = movesOfProduct(product.id, getData().stockMoves)
  const anchor = anchorOf(known, moves)
  return moves.some(({ unitCost, qty }) => unitCost !== undefined && qty > 0) ? anchor : { ...anchor, cost }
}

type Costing = Pick<Product, 'costPrice' | 'trackStock' | 'recipe'>

/** Of all products in one batch, so that the recipes of a long import are looked through once for each. */
const recosted = new WeakMap<WriteBatch, Map<RecordId, Costing>>()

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
  const others = recosted.get(writes)
  const changes = others ?? new Map<RecordId, Costing>()
  changes.set(id, { costPrice, trackStock, recipe })
  if (others) return
  recosted.set(writes, changes)
  afterwards(writes, () => refreshRecipeCosts(changes))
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
