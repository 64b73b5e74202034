/** A production run: ingredients go out of stock, and what they make comes in at their cost. */

import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { getSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { NO_SUCH_PRODUCT, type Product } from '@/core/catalogue/product'
import { recipeProblem } from '@/core/catalogue/recipeCost'
import { hasRecipe } from '@/core/catalogue/recipes'
import { cleanText, newId, type RecordId } from '@/core/records/record'
import { type ProductionRunPlan, productionPlan } from '@/core/stock/production'
import { movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { sumOf, unsignedZero } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { quantityLimitProblem } from '@/core/values/typedLimits'
import { type Quantity, roundQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { movesWhere, postCostedMoves } from './postMoves'

export type ProductionInput = {
  /** Made by the form when it opens, so that a second press makes nothing more. */
  readonly id?: RecordId
  readonly productId: RecordId
  readonly qty: Quantity
  readonly date?: IsoDay
  readonly note?: string
}

/** Gives the id that the run's moves share. A shortage does not stop it: the ingredient falls below zero. */
export function saveProduction(input: ProductionInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { id: productionId = newId() } = input
    if (movesWhere((move) => move.productionId === productionId).length > 0) return productionId
    const date = input.date || isoDay()
    await assertPeriodOpen(date)
    const { decimals } = await getSettings()
    const product = storedRow('catalog', input.productId)
    if (!product) throw new LedgerRefusal(NO_SUCH_PRODUCT)
    const { qty, unitCost, takes } = checkedPlan(product, roundQty(Number(input.qty)), decimals)

    const note = cleanText(input.note) ?? `إنتاج: ${product.name}`
    const run = { productionId, date, note, createdAt: isoTime() }
    const taken = takes
      .filter((take) => take.qty !== 0)
      .map(
        (take): StockMove => ({
          ...run,
          id: newId(),
          productId: take.productId,
          qty: -take.qty,
          reason: 'sale',
        }),
      )
    const made: StockMove = { ...run, id: newId(), productId: product.id, qty, reason: 'purchase', unitCost }

    // Moves from an earlier time of tracking stay, and must come to nothing.
    const movedBefore = roundQty(sumOf(movesOfProduct(product.id, getData().stockMoves), (move) => move.qty))
    const costAnchor = { qty: unsignedZero(-movedBefore), cost: product.costPrice }
    const start = { trackStock: true, stock: 0, costAnchor }
    const begun = product.trackStock ? undefined : { ...product, ...start }
    await together((writes) => {
      if (begun) batchMerge(writes, 'catalog', product.id, start)
      postCostedMoves(writes, { written: [...taken, made], begun })
    })
    return run.productionId
  })
}

function checkedPlan(product: Product, qty: Quantity, decimals: number): ProductionRunPlan {
  if (!hasRecipe(product)) throw new LedgerRefusal('ليس لهذا الصنف مكونات. سجّل مكوناته أولًا.')
  if (qty <= 0) throw new LedgerRefusal('الكمية يجب أن تكون أكثر من صفر.')
  refuseIf(quantityLimitProblem(qty))
  const { catalog } = getData()
  const plan = productionPlan(product, qty, catalog, decimals)
  if (plan.cycle) {
    throw new LedgerRefusal(recipeProblem(product.id, product.recipe, catalog) ?? 'المكونات تدور في حلقة.')
  }
  return plan
}

/** Gives the moves that it removed. A product that the run began to track stays tracked. */
export function deleteProduction(productionId: RecordId): Promise<StockMove[]> {
  return inTurn(async () => {
    requireUid()
    const removed = movesWhere((move) => move.productionId === productionId)
    if (removed.length === 0) return removed
    await assertPeriodOpen(...removed.map(({ date }) => date))
    refuseUntilMovesArrive()
    await together((writes) => postCostedMoves(writes, { removed }))
    return removed
  })
}
