/** A production run: ingredients go out of stock, and what they make comes in at their cost. */

import { haveArrived } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { getSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { NO_SUCH_PRODUCT, type Product, productsById } from '@/core/catalogue/product'
import { recipeProblem } from '@/core/catalogue/recipeCost'
import { hasRecipe, isMadeToOrder } from '@/core/catalogue/recipes'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { takenFromBatches } from '@/core/stock/batches'
import { anchorOf } from '@/core/stock/costAnchor'
import { countMoment } from '@/core/stock/lateMoves'
import { type ProductionRunPlan, productionPlan, shelfUnfollowed } from '@/core/stock/production'
import { unitsNow } from '@/core/stock/recounts'
import { movesOfProduct, type SoldBefore, type StockMove, type UncountedGoods } from '@/core/stock/stockMove'
import { uncostedIn, uncostedIngredients } from '@/core/stock/uncostedRuns'
import { shelfRoom, unitStatesIn, unitsInStock } from '@/core/stock/unitStates'
import { exceeds, gainByTyping } from '@/core/stock/valuation'
import { hasModule } from '@/core/trade/modules'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf, unsignedZero } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { quantityLimitProblem } from '@/core/values/typedLimits'
import { type Quantity, roundQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'
import { serverTime } from '@/store/sync/serverClock'
import { productNow } from '@/store/views/kept/products'
import { batchMerge, batchOnlyWith, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { tellCountsOfNow } from './acrossPhones'
import { liveBatchesNow } from './batches'
import { costAt } from './costAt'
import { behindKnownCosts } from './deletedGoods'
import { costTypedWith } from './mistypedRaise'
import { movesWhere } from './postMoves'
import { postAmongOthers } from './soldCosts'
import { costShelvesByRecipe } from './typedCost'
import { billOf } from './uncountedGoods'

export type ProductionInput = {
  /** Made by the form when it opens, so that a second press makes nothing more. */
  readonly id?: RecordId
  readonly productId: RecordId
  /** All that was made, also what had been sold before. */
  readonly qty: Quantity
  readonly soldBefore?: SoldBefore
  readonly date?: IsoDay
  readonly note?: string
}

/** Gives the id that the run's moves share. A shortage does not stop it: the ingredient falls below zero. */
export function saveProduction(input: ProductionInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { id = newId() } = input
    if (movesWhere((move) => move.productionId === id).length > 0) return id
    const date = input.date || isoDay()
    await assertPeriodOpen(date)
    await putRun({ ...input, id, date })
    return id
  })
}

/** In a turn, and on an open day. `told` is all that the books had of this run while its goods were all sold before. */
export async function putRun(
  {
    id: productionId,
    date,
    soldBefore: typedBefore,
    ...input
  }: ProductionInput & Required<Pick<ProductionInput, 'id' | 'date'>>,
  told?: StockMove,
): Promise<void> {
  const { decimals } = await getSettings()
  const product = storedRow('catalog', input.productId)
  if (!product) throw new LedgerRefusal(NO_SUCH_PRODUCT)
  const note = cleanText(input.note) ?? `إنتاج: ${product.name}`
  const run = { productionId, date, note, createdAt: isoTime() }
  // A phone without a line may have gone on selling them to order.
  const isToldLate = !product.trackStock || product.trackedByRun
  const soldBefore = typedBefore ?? (isToldLate ? { qty: 0 } : undefined)
  const { mergedIds } = product
  const before = soldBefore && { soldBefore, arrivedThen: heardNow(), ...(mergedIds && { mergedIds }) }
  const rest = roundQty(Number(input.qty) - (soldBefore?.areOthers ? 0 : (soldBefore?.qty ?? 0)))
  if (soldBefore && input.qty > 0 && rest === 0) {
    // The books have all of them by their sales. Only the next run has to know that these are told.
    const all = { ...run, id: productionId, productId: product.id, ...before, evensOut: true } as const
    await together((writes) => batchPut(writes, 'stockMoves', { ...all, qty: 0, reason: 'purchase' }))
    return
  }
  const plan = productionPlanOn(date, product, rest, getData().catalog, decimals)
  refuseIf(runProblem(product, plan) ?? numberedProblem(plan))
  const { qty, unitCost, takes, missing, madeAlong } = plan

  const taken = takes.flatMap(({ productId, qty: needed }) =>
    takenFromBatches(needed, liveBatchesNow(productId), date).map(
      (part): StockMove =>
        behindKnownCosts({ ...run, ...part, id: newId(), productId, qty: -part.qty, reason: 'sale' }),
    ),
  )
  const costed = takes.flatMap(({ productId, unitCost: cost }) =>
    costByRecipe(behindKnownCosts({ ...run, id: newId(), productId, qty: 0, reason: 'sale' }), cost),
  )
  const output = { id: newId(), productId: product.id, qty, unitCost, reason: 'purchase' } as const
  const known = uncostedIngredients(getData().catalog, getData().stockMoves)
  const inside = takes.flatMap(({ productId }) => uncostedIn(productId, known))
  const uncosted = [...new Set([...missing, ...inside])]
  const uncounted = uncountedIn(product, qty)
  const made: StockMove = {
    ...run,
    ...output,
    ...(uncosted.length > 0 && { uncosted }),
    ...(uncounted.length > 0 && { uncounted }),
    ...(madeAlong && { madeAlong }),
    ...before,
    // Phones that have not heard of the first run go on costing the product by its recipe, over the average of its goods.
    ...(!product.trackStock && { updatedAt: run.createdAt }),
  }

  // Moves from an earlier time of tracking stay, and must come to what is left of it.
  const movedBefore = sumOf(movesOfProduct(product.id, getData().stockMoves), (move) => move.qty)
  const units = unitsNow({ productId: product.id }, getData().stockMoves)
  // Not the cost of its recipe, where packaging and work count too: they are on no shelf, and no sale may take them off one.
  // Ready-made goods that had come with the product, and are sold, go on having cost what they did.
  const firstCost = product.costAnchor?.cost || unitCost * units
  const { qty: left, cost } = shelfUnfollowed(product) ?? { qty: 0, cost: firstCost }
  const costAnchor = { qty: unsignedZero(roundQty(left - movedBefore)), cost }
  // Another phone may have made the first of them, too: its goods stay.
  const start = {
    trackStock: true,
    trackedByRun: true,
    costAnchor,
    ...(product.stock !== left && { stock: left }),
  }
  const begun = product.trackStock ? undefined : { ...product, ...start }
  // The journal knows a batch by its first record. With the form's id, a run that was lost is forgotten once it is saved again.
  const written = [...costed, ...taken, made].map((move, at) =>
    at === 0 && !told ? { ...move, id: productionId } : move,
  )
  // What stands there without a cost would lower that of what is made.
  if (product.stock > 0) await costShelvesByRecipe([product.id])
  await together((writes) => {
    if (told) batchOnlyWith(writes, 'stockMoves', told.id)
    if (begun) batchMerge(writes, 'catalog', product.id, start)
    postAmongOthers(writes, { removed: told && [told], written, edited: begun })
    tellCountsOfNow(writes)
  })
}

export const heardNow = () => countMoment(getData().stockMoves, false, serverTime())

/** What a run takes of goods whose quantity nobody follows. */
function uncountedIn(product: Product, made: Quantity): readonly UncountedGoods[] {
  const products = productsById(getData().catalog)
  const counted = getData().catalog?.map((each) =>
    isMadeToOrder(each) || each.costsNothing ? each : { ...each, trackStock: true },
  )
  return productionPlan(product, made, counted).takes.flatMap(({ productId, qty, unit, unitCost: cost }) => {
    const taken = products.get(productId)
    const purchaseId = taken && billOf(taken)?.id
    return taken?.trackStock ? NO_ROWS : withoutAbsent({ productId, qty, unit, cost, purchaseId })
  })
}

/**
 * Goods that nobody has made yet are taken at what their recipe costs. Their own shelf has to say so as well: it would lack them at
 * no cost, and the run that makes them would add theirs a second time.
 */
function costByRecipe(taken: StockMove, typedCost: MoneyAmount): readonly StockMove[] {
  const { productId, createdAt = '' } = taken
  const product = storedRow('catalog', productId)
  if (!product || !hasRecipe(product) || typedCost === 0 || !haveArrived('stockMoves')) return NO_ROWS
  if (costAt({ ...taken, createdAt }, product) > 0) return NO_ROWS
  const typed = costTypedWith(taken, product, { typedCost })
  const moves = movesOfProduct(productId, getData().stockMoves)
  return [{ ...typed, revaluedBy: gainByTyping(typed, anchorOf(product, moves), moves) }]
}

function runProblem(product: Product, { qty, cycle }: ProductionRunPlan): string | null {
  if (!hasRecipe(product)) return 'ليس لهذا الصنف مكونات. سجّل مكوناته أولًا.'
  if (qty <= 0) return 'الكمية يجب أن تكون أكثر من صفر.'
  const limit = quantityLimitProblem(qty)
  if (limit || !cycle) return limit
  return recipeProblem(product.id, product.recipe, getData().catalog) ?? 'المكونات تدور في حلقة.'
}

/** A run names no device that it takes, whose number would stay for sale. Pieces without a number may go. */
function numberedProblem({ takes }: ProductionRunPlan): string | null {
  const books = getData()
  if (!books.settings || !hasModule(books.settings, 'serials')) return null
  const numbered = takes.find(({ productId, qty }) => {
    const product = productNow(productId)
    if (!product?.serialized || unitsInStock(productId, unitStatesIn(books)).length === 0) return false
    return exceeds(qty, shelfRoom(product, unitStatesIn(books)))
  })
  return numbered
    ? `لأجهزة «${numbered.name}» أرقام. احذف من صفحة الأجهزة رقم ما يدخل في الإنتاج أولًا.`
    : null
}

/** A run of an earlier day takes its ingredients at what they had cost then. */
export function productionPlanOn(
  date: IsoDay,
  ...[product, qty, catalog, decimals]: Parameters<typeof productionPlan>
): ProductionRunPlan {
  if (date >= isoDay() || !haveArrived('stockMoves')) return productionPlan(product, qty, catalog, decimals)
  const moment = { date, createdAt: isoTime() }
  const products = productsById(catalog)
  const atCostThen = {
    has: (id: RecordId) => products.has(id),
    get(id: RecordId) {
      const each = products.get(id)
      const place = behindKnownCosts({ ...moment, productId: id })
      return each?.trackStock ? { ...each, costPrice: costAt(place, each) } : each
    },
  }
  return productionPlan(product, qty, atCostThen, decimals)
}
