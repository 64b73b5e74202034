/**
 * What production runs have made of goods whose quantity nobody follows, or whose cost nobody knew. It costs more once somebody tells
 * what these cost, and follows where that had been mistyped.
 */
import { haveArrived, knowsDocuments } from '@/books/frame/arrival'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { runsAreOff } from '@/books/frame/runs'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { PUT_RIGHT_WITHIN_DAYS } from '@/core/accounting/boughtByAmount'
import { dayFirstNamed } from '@/core/accounting/firstGoods'
import { baseUnitOf, packOfCode } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { newestCost } from '@/core/purchases/asBilled'
import type { Purchase } from '@/core/purchases/purchase'
import { groupBy, groupedBy, NO_ROWS, perRecord } from '@/core/records/lists'
import { newestFirst, withoutAbsent } from '@/core/records/record'
import { mergedInto } from '@/core/stock/merge/mergedInto'
import { movesByRun, type StockMove, type UncountedGoods } from '@/core/stock/stockMove'
import { addDays, isoDay } from '@/core/values/days'
import { isSameUnitCost, type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { areFarApart, sumOf } from '@/core/values/numbers'
import { convert, type Quantity, sameUnit } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { madeBy } from './followingRuns'
import { costTakenAnew, postAmongOthers } from './soldCosts'
import { keepFirstCounts } from './unseenGoods'

export const madeOfUncounted = groupedBy(({ uncounted }: StockMove) => uncounted && true)

type Recosted = { readonly before: StockMove; readonly after: StockMove }

/** What runs have made that has another cost by now. */
function madeAtOtherCosts(): readonly Recosted[] {
  const made = madeOfUncounted(getData().stockMoves).get(true) ?? NO_ROWS
  const today = isoDay()
  const lately = addDays(today, -PUT_RIGHT_WITHIN_DAYS)
  return made.flatMap((before) => {
    const { date, qty, unitCost = 0, uncounted = NO_ROWS } = before
    if (isInClosedPeriod(date)) return NO_ROWS
    // A cost that was there at the baking may have been right for months: from the next day on, the new one may be the slip.
    const isSettled = (goods: UncountedGoods) =>
      goods.cost > 0 &&
      (goods.learntOn ? goods.learntOn < lately : date < today) &&
      isSameUnitCost(goods.cost, costBilled(goods) ?? goods.cost)
    const costed = uncounted.map((goods) => (isSettled(goods) ? goods : atCostNow(goods, before)))
    if (costed.every((goods, at) => goods === uncounted[at])) return NO_ROWS
    const known = Math.max(0, unitCost + (worthOf(costed) - worthOf(uncounted)) / qty)
    return { before, after: { ...before, unitCost: roundUnitCost(known), uncounted: costed } }
  })
}

const worthOf = (goods: readonly UncountedGoods[]) => sumOf(goods, ({ qty, cost }) => qty * cost)

/** The bill that says what a product costs, unless somebody has typed that. */
export function billOf({ id, costPrice }: Product): Purchase | undefined {
  const newest = newestCost(id, getData())
  return newest?.costPrice === costPrice ? newest.bill : undefined
}

const typedAnew = groupedBy(({ inPlaceOf }: Purchase) => inPlaceOf)
const linesOf = perRecord(({ items }: Purchase) => groupBy(items, ({ productId }) => productId))

/** What these goods cost by the bill that had told it, or by the one that was typed in its place. */
function costBilled(goods: UncountedGoods): MoneyAmount | undefined {
  const { catalog, purchases, stockMoves } = getData()
  const { purchaseId = '', cost, qty } = goods
  const bill = storedRow('purchases', purchaseId) ?? typedAnew(purchases).get(purchaseId)?.[0]
  const productId = mergedInto(catalog).get(goods.productId) ?? goods.productId
  const lines = bill && linesOf(bill).get(productId)
  const product = storedRow('catalog', productId)
  if (!lines || !product) return undefined
  const [line, another] = lines
  // Mostly it says so still, and there may be years of runs. Of two products that were merged since, it would tell a common cost.
  if (another ? lines.some(({ mergedFrom }) => mergedFrom) : line?.landedUnitCost === cost) return cost
  const told = newestCost(productId, { purchases: [bill], stockMoves })
  return told && told.costPrice * (qtyNow(goods, product) / qty)
}

/** The same goods, unless their bill was put right, nobody knew their cost until now, or it had been mistyped. */
function atCostNow(goods: UncountedGoods, run: StockMove): UncountedGoods {
  const { qty, unit, cost, learntOn } = goods
  const { catalog, stockMoves } = getData()
  const productId = mergedInto(catalog).get(goods.productId) ?? goods.productId
  const product = storedRow('catalog', productId)
  const ofRun = movesByRun(stockMoves).get(run.productionId ?? '')
  // Once they are counted from an earlier day on, the run has a move of them, and follows that.
  if (!product?.costPrice || ofRun?.some((move) => move.productId === productId)) return goods

  const billed = costBilled(goods)
  if (billed && !isSameUnitCost(cost, billed)) return { ...goods, cost: billed }
  const today = isoDay()
  const costNow = product.costPrice * (qtyNow(goods, product) / qty)
  const isSameProduct = productId === goods.productId && sameUnit(unit, product.unit)
  // Another cost is a new price, but on the day of the first one, or where that had a digit too many.
  const isMistyped = () =>
    learntOn === today || dayFirstNamed(product, stockMoves) === today || areFarApart(cost, costNow)
  const bill = billOf(product)
  // What was baked of one bill's goods never follows the next.
  const isOfNext = billed && bill && newestFirst(run, bill) > 0
  // They are still his own goods, should the merge be taken back.
  const mayFollow = cost === 0 || (isSameProduct && isMistyped() && !isOfNext)
  if (!mayFollow || isSameUnitCost(cost, costNow)) return goods
  // A deleted bill may come back.
  const purchaseId = (billed ? undefined : goods.purchaseId) ?? bill?.id
  return withoutAbsent({ ...goods, cost: costNow, purchaseId, learntOn: today })
}

/** In the product's unit of today. Where nothing tells how many one was, its own has only got another name. */
export function qtyNow({ productId, qty, unit }: UncountedGoods, product: Product): Quantity {
  const before = baseUnitOf({ unit })
  const isRenamed = productId === product.id || !unit
  const size = packOfCode(product.packs, { unit: before }) ?? { per: isRenamed ? 1 : 0 }
  return convert(qty, before, baseUnitOf(product)) ?? qty * size.per
}

export const isBakedAtOtherCosts = (): boolean => madeAtOtherCosts().length > 0

/** The goods that were baked without a cost, whose bread has yet to learn the one that was typed since. */
export const bakedUncosted = groupedBy(({ runsAwaitingCost }: Product) => runsAwaitingCost && true)

/**
 * Together: two ingredients of one run would each leave out what the other adds to it. So would whatever else changes costs, if it
 * came first where the app was shut down right after one was typed.
 */
export async function passFirstCostsOn(): Promise<void> {
  const typed = bakedUncosted(getData().catalog).get(true)
  if (!typed || !haveArrived('stockMoves')) return
  const taken = typed.flatMap(({ id: productId, runsAwaitingCost = {} }) =>
    Object.entries(runsAwaitingCost).flatMap(([productionId, unitCost]) =>
      // Otherwise a bill has told it of that cost meanwhile.
      madeBy(productionId)?.unitCost === unitCost ? { productId, productionId, from: 0 } : NO_ROWS,
    ),
  )
  await costTakenAnew(taken, (writes) => {
    for (const { id } of typed) batchMerge(writes, 'catalog', id, { runsAwaitingCost: undefined })
  })
}

/** After a change of costs, in its turn. */
export async function costBaked(): Promise<void> {
  if (!haveArrived('stockMoves', 'catalog', 'purchases')) return
  await passFirstCostsOn()
  const changes = madeAtOtherCosts()
  if (changes.length === 0) return
  const [removed, written] = [changes.map(({ before }) => before), changes.map(({ after }) => after)]
  await together((writes) => {
    postAmongOthers(writes, { removed, written })
    for (const { before, after } of changes)
      keepFirstCounts(writes, { before: { stockMoves: [before] }, after: { stockMoves: [after] }, moves: [] })
  })
}

/** For costs that another phone has typed, or that this one had no time to pass on. */
export function costBakedLate(): Promise<void> {
  return inTurn(async () => {
    if (knowsDocuments() && !runsAreOff()) await costBaked()
  })
}
