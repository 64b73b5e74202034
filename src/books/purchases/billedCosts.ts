/** What goods cost that nobody counts: as much as their newest bill says. */
import { haveArrived, knowsDocuments } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { runsAreOff } from '@/books/frame/runs'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { keepShelf } from '@/books/sales/pastCosts'
import { withProductsNow } from '@/books/stock/mergedGoods'
import { storedMovesOf } from '@/books/stock/postMoves'
import { refreshRecipeCosts } from '@/books/stock/recipeCosts'
import { correctSales } from '@/books/stock/soldCosts'
import { uncostedSales } from '@/books/stock/soldUncosted'
import { movesGoodsOf } from '@/books/stock/trackedGoods'
import { putBilledCostRight } from '@/books/stock/typedCost'
import { costBaked } from '@/books/stock/uncountedGoods'
import { isUncounted, type Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { type RecipeCosting, recipeCost } from '@/core/catalogue/recipeCost'
import { type RecipeUse, recipeDependents } from '@/core/catalogue/recipes'
import { type BilledCost, newestCost } from '@/core/purchases/asBilled'
import type { MistypedCost, Purchase, PurchaseItem, SoldCost } from '@/core/purchases/purchase'
import { byId, groupBy, NO_ROWS, recordsWith } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import { trailByCollection } from '@/core/records/trail'
import { planCostBackfill } from '@/core/reports/costBackfill'
import { costScopeOf, shouldCost } from '@/core/reports/costCoverage'
import { salesWith, unnamedCost } from '@/core/sales/ingredientCosts'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { anchorNow } from '@/core/stock/costAnchor'
import { ASKED_FOR_DAYS } from '@/core/stock/foundGoods'
import { firstIdOf } from '@/core/stock/merge/mergedLine'
import { unitsNow, unitsNowIn } from '@/core/stock/recounts'
import { movesOfProduct, typedCosts } from '@/core/stock/stockMove'
import { compareText } from '@/core/values/arabicText'
import { addDays, isoDay, isoTime, laterDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { WriteBatch } from '@/platform/database/types'
import { isServerFresh } from '@/store/live/freshness'
import { getData, storedRow } from '@/store/state/snapshot'
import {
  batchLines,
  batchMerge,
  beside,
  type Changes,
  changesIn,
  commitInBatches,
  hasRoom,
  listAfter,
} from '@/store/writes/batch'
import { takeFromList } from '@/store/writes/fieldValues'

/** Call it once the purchase is in the batch. */
export function putBilledCosts(writes: WriteBatch): void {
  const changes = changesIn(writes, 'purchases')
  const costs = new Map<RecordId, { readonly costPrice: MoneyAmount }>()
  const changed: ChangedCost[] = []
  for (const goods of goodsOn(changes, changesIn(writes, 'catalog'))) {
    const { product, before } = goods
    changed.push(...toldByOlder(goods, changes))
    const costPrice = costAfter(goods)
    if (costPrice === undefined) continue
    changed.push(...toldByNewest(goods, costPrice))
    const isAsBilled = product.costPrice === before?.costPrice
    if (product.trackStock) {
      if (isAsBilled) afterwards(writes, () => putBilledCostRight(product.id, costPrice))
      continue
    }
    const costTyped = isAsBilled ? product.costTyped : { costPrice: product.costPrice, at: isoTime() }
    batchMerge(writes, 'catalog', product.id, { costPrice, costTyped })
    costs.set(product.id, { costPrice })
  }
  // Without a line, another phone may have corrected other lines of these sales.
  const tell = knowsDocuments() ? correctSince : keepTold
  for (const [bill, goods] of groupBy(changed, (cost) => cost.bill)) tell(writes, bill, goods)
  // A shelf that is counted since stays as it was found, whatever had been sold by then.
  for (const productId of new Set(changed.map((cost) => cost.productId))) {
    if (!storedRow('catalog', productId)?.trackStock) continue
    for (const [invoiceId, { after }] of changesIn(beside(writes), 'invoices'))
      if (after) keepShelf(beside(writes), productId, { invoiceId, items: after.items })
  }
  if (costs.size + changed.length === 0) return
  afterwards(writes, () => refreshRecipeCosts(costs))
  afterwards(writes, costBaked)
  afterwards(writes, tellFirstCosts)
}

/** Goods on a purchase that is written or deleted. */
type BilledGoods = {
  /** One that is counted since has the cost at which that began, until another is typed. */
  readonly product: Product
  /** On the newest bill that tells a cost: as it was, and as it will be. */
  readonly before?: BilledCost
  readonly after?: BilledCost
  /** All of their bills from then on. */
  readonly left: readonly Purchase[]
}

function goodsOn(changes: Changes<Purchase>, edited: Changes<Product>): readonly BilledGoods[] {
  const { catalog, purchases, stockMoves } = getData()
  const items = [...changes.values()].flatMap(({ before, after }) => [
    ...(before?.items ?? NO_ROWS),
    ...(after?.items ?? NO_ROWS),
  ])
  return recordsWith(
    items.flatMap(({ productId }) => productId ?? NO_ROWS),
    catalog,
  ).flatMap((stored) => {
    const isCounted = !isUncounted(edited.get(stored.id)?.after ?? stored)
    if (isCounted && !isCountedSince(stored, changes)) return NO_ROWS
    const isAtFirst = isCounted && !typedCosts(stockMoves).has(stored.id)
    const product = isAtFirst ? { ...stored, costPrice: anchorNow(stored, stockMoves).cost } : stored
    const all = documentsOfProduct(product.id, purchases)
    const own = isCounted ? all.filter(({ id }) => !movesGoodsOf(id)(product.id)) : all
    const left = listAfter(own, changes)
    const [before, after] = [own, left].map((each) => newestCost(product.id, { purchases: each, stockMoves }))
    return { product, before, after, left }
  })
}

/** Whether bills are put right that are older than the count of these goods, and have no part in their shelf. */
function isCountedSince(product: Product, changes: Changes<Purchase>): boolean {
  const { id, trackStock, mergedIds } = product
  const names = (bill?: Purchase) => bill?.items.some(({ productId }) => productId === id)
  const isPutRight = () =>
    [...changes.values()].every(({ before, after }) => names(before) && names(after)) &&
    ![...changes.keys()].some((billId) => movesGoodsOf(billId)(id))
  return trackStock && !mergedIds && isUncounted({ ...product, trackStock: false }) && isPutRight()
}

/** Whether that bill had told nothing of these goods: it is new, or names them only now. */
function isNews({ bill }: BilledCost, { id }: Product): boolean {
  const { items = NO_ROWS } = storedRow('purchases', bill.id) ?? {}
  return !items.some(({ productId, landedUnitCost }) => productId === id && landedUnitCost > 0)
}

/** What the goods cost from now on. Nothing where that stays: one that was typed since the newest bill does, until that says something else. */
function costAfter({ product, before, after }: BilledGoods): MoneyAmount | undefined {
  const isSameBill = after?.bill.id === before?.bill.id
  const isTyped = product.costPrice !== (before?.costPrice ?? 0)
  const stays = isSameBill ? after?.costPrice === before?.costPrice : isTyped
  if (stays && !(after && isNews(after, product))) return undefined
  const { costPrice = 0 } = after ?? costTypedBefore(product)
  // Nobody knows it any more without the bill that told it first.
  const isForgotten = !after && before !== undefined && hasToldFirst(before.bill, product)
  return costPrice > 0 || isForgotten ? costPrice : undefined
}

/** What was sold since the newest bill has the cost that this told, and since the next one that of the product. */
function toldByNewest({ product, before, after }: BilledGoods, to: MoneyAmount): readonly ChangedCost[] {
  // It may be of an earlier day, stand in the place of one that was deleted, or have had a wrong day.
  const isNext =
    after && (!before || (after.bill.id !== before.bill.id && newestFirst(after.bill, before.bill) < 0))
  const told = isNext ? { ...after, costPrice: product.costPrice } : before
  if (!told?.costPrice || told.costPrice === to) return NO_ROWS
  const { bill, costPrice: from } = told
  return [{ bill, productId: product.id, from, to, isFirst: hasToldFirst(bill, product) }]
}

/** What older bills had told, and tell no more: sales from before the next one came have that cost. */
function toldByOlder(
  { product, before: newest, after: newestNow, left }: BilledGoods,
  changes: Changes<Purchase>,
): readonly ChangedCost[] {
  const { stockMoves } = getData()
  const { id: productId } = product
  const costOn = (...bills: readonly Purchase[]) =>
    newestCost(productId, { purchases: bills, stockMoves })?.costPrice
  return [...changes.values()].flatMap(({ before, after }): readonly ChangedCost[] => {
    const isNewest = before ? before.id === newest?.bill.id : after?.id === newestNow?.bill.id
    const replaced = before ?? replacedBy(after)
    const bill = replaced ?? after
    if (!bill || isNewest) return NO_ROWS
    const later = left.filter((other) => other.id !== after?.id && newestFirst(other, bill) < 0)
    const isAnew = (other: Purchase) => !after && isSameDelivery(other, bill, productId)
    // What was sold before a merge had its cost from bills of its own product alone.
    const isNext = (other: Purchase) => !isAnew(other) && namesSameGoods(other, bill, productId)
    const next = later.filter((other) => isNext(other) && costOn(other)).sort(newestFirst)
    const isFirst = hasToldFirst(bill, product)
    // While the first one is gone, what was sold before anybody knew a cost has that of the next.
    const without = costOn(...later.filter(isAnew)) ?? (isFirst ? costOn(...next.slice(-1)) : undefined)
    const from = before ? costOn(before) : (without ?? (replaced && costOn(replaced)))
    const to = after ? costOn(after) : without
    return from && to && from !== to ? [{ bill, next, productId, from, to, isFirst }] : NO_ROWS
  })
}

function namesSameGoods(one: Purchase, other: Purchase, productId: RecordId): boolean {
  const [ids = NO_ROWS, others] = [one, other].map(({ items }) =>
    items.filter((line) => line.productId === productId).map(firstIdOf),
  )
  return ids.some((id) => others?.includes(id))
}

/** The deleted bill in whose place that one is typed. */
function replacedBy({ inPlaceOf }: Partial<Purchase> = {}): Purchase | undefined {
  const all = inPlaceOf ? trailByCollection(getData().trail).get('purchases') : undefined
  const deleted = all?.find(({ purchase }) => purchase?.id === inPlaceOf)?.purchase
  return deleted && withProductsNow(deleted)
}

/** Whether it was typed anew before the other was deleted. */
function isSameDelivery(anew: Purchase, bill: Purchase, productId: RecordId): boolean {
  const [now, before] = [anew, bill].map(({ items }) => items.find((line) => line.productId === productId))
  return anew.date === bill.date && anew.supplierId === bill.supplierId && now?.qty === before?.qty
}

/** Whether nobody knew a cost before that bill. It may be back from the trash, or typed anew. */
const hasToldFirst = ({ createdAt = '' }: Purchase, { costTyped }: Product): boolean =>
  costTyped?.costPrice === 0 && createdAt <= costTyped.at

/** What was sold lately learns the first cost that a bill tells. Older sales may have cost something else: their owner is asked. */
async function tellFirstCosts(): Promise<void> {
  if (!knowsDocuments() || !haveArrived('stockMoves', 'invoices')) return
  for (const product of getData().catalog ?? NO_ROWS) {
    const { id, costPrice, costTyped } = product
    if (costTyped?.costPrice !== 0 || costPrice === 0 || !isUncounted(product)) continue
    const { catalog, invoices, purchases, settings, stockMoves } = getData()
    // A service may have cost nothing then.
    if (!shouldCost(id, costScopeOf(settings, catalog))) continue
    // The bill that tells it may be back from the trash, or typed anew, long after that.
    const { date: toldOn = isoDay() } = newestCost(id, { purchases, stockMoves })?.bill ?? {}
    const before = laterDay(addDays(toldOn, -ASKED_FOR_DAYS), settings?.booksClosedThrough ?? '')
    const uncosted = uncostedSales(invoices).get(id)
    if (!uncosted?.some(({ date }) => date > before)) continue
    const sold = planCostBackfill(uncosted, id, costPrice, before, stockMoves)
    await commitInBatches(sold.writes, (writes, { invoiceId, items }) =>
      batchLines(writes, 'invoices', invoiceId, { items }),
    )
  }
}

/** For bills that were typed without a line, and sales of a phone that had not heard of them. */
export function tellFirstCostsLate(): Promise<void> {
  return inTurn(async () => {
    if (runsAreOff()) return
    await tellFirstCosts()
    await correctSinceLate()
  })
}

/** Where no bill names the goods any more: those that did may have meant others. */
function costTypedBefore({ id: productId, costTyped }: Product): Partial<Pick<Product, 'costPrice'>> {
  if (!costTyped) return {}
  const units = unitsNow({ productId, createdAt: costTyped.at }, getData().stockMoves)
  return { costPrice: costTyped.costPrice / units }
}

type ChangedCost = Omit<SoldCost, 'invoiceId'> &
  Pick<BilledCost, 'bill'> & {
    /** What was sold before that bill has learnt its cost from there. */
    readonly isFirst?: boolean
    /** Those that came after it, and told what was sold from then on. */
    readonly next?: readonly Purchase[]
  }

/** What was sold since that bill at the old costs of its goods, as they are or in dishes. */
function correctSince(writes: WriteBatch, bill: Purchase, goods: readonly ChangedCost[]): void {
  const { catalog = NO_ROWS, invoices = NO_ROWS, stockMoves } = getData()
  const [before, after] = (['from', 'to'] as const).map((when) => {
    const costs = new Map(goods.map((cost) => [cost.productId, { costPrice: cost[when] }]))
    return catalog.map((product) => ({ ...product, ...costs.get(product.id) }))
  })
  const ids = goods.map(({ productId }) => productId)
  // A dish takes several of them, and a later bill may name only some.
  const nextOfAll = goods[0]?.next?.filter((other) => goods.every(({ next }) => next?.includes(other)))
  const isCounted = ({ productId }: Pick<RecipeUse, 'productId'>) => byId(catalog).get(productId)?.trackStock
  const onlyCounted = ({ cost, uses }: RecipeCosting) => ({ cost, uses: uses.filter(isCounted) })
  const dishes = recipeDependents(catalog, ids).flatMap((dish) => {
    const [was, now] = [recipeCost(dish, before), recipeCost(dish, after)]
    return [
      { productId: dish.id, from: unnamedCost(was), to: unnamedCost(now) },
      // Older sales only name ingredients that were counted.
      { productId: dish.id, from: unnamedCost(onlyCounted(was)), to: unnamedCost(onlyCounted(now)) },
    ]
  })
  const changes: readonly Omit<ChangedCost, 'bill'>[] = [
    ...goods,
    ...dishes.map((dish) => ({ ...dish, next: nextOfAll })),
  ]
  const unitsOn = unitsNowIn(stockMoves)
  correctSales(
    writes,
    changes.flatMap(({ productId, from, to, isFirst, next }) => {
      const wasSoldThen = (sale: InvoiceRecord) =>
        (isFirst || newestFirst(sale, bill) < 0) && !next?.some((other) => wasThere(other, sale))
      // What has left a shelf since follows the cost with which that began.
      const isOfShelf = ({ id }: InvoiceRecord) =>
        ids.includes(productId) &&
        isCounted({ productId }) &&
        storedMovesOf(id).some((move) => move.productId === productId)
      return salesWith(productId, invoices)
        .filter((document) => !isOfShelf(document))
        .flatMap(soldWith)
        .filter(({ sale }) => wasSoldThen(sale))
        .map(({ invoiceId, places, sale }) => {
          const units = unitsOn(sale, { productId, qty: 1 })
          return { invoiceId, productId, places, from: from * units, to: to * units }
        })
    }),
  )
}

/** A bill that was typed later tells nothing of what had been sold by then, whatever its day. */
const wasThere = (bill: Purchase, sale: InvoiceRecord): boolean =>
  newestFirst(sale, bill) < 0 && compareText(bill.createdAt, sale.createdAt) <= 0

/**
 * For a device that knows the sales as they are now. A deleted bill keeps nothing. Nor does a new one: another phone may have typed a
 * later one before.
 */
function keepTold(writes: WriteBatch, { id }: Purchase, goods: readonly ChangedCost[]): void {
  const { before, after } = changesIn(writes, 'purchases').get(id) ?? {}
  if (!after || !(before ?? after.inPlaceOf)) return
  const correctedAt = isoTime()
  const told = goods.map(({ productId, from: cost }) => ({ productId, cost, correctedAt }))
  batchMerge(writes, 'purchases', id, { hadTold: [...(after.hadTold ?? NO_ROWS), ...told] })
}

/** As if the bills that were corrected without a line had been corrected now. */
async function correctSinceLate(): Promise<void> {
  const isKnown = isServerFresh(['invoices', 'purchases'])
  if (!isKnown || !haveArrived('catalog', 'invoices', 'purchases', 'stockMoves')) return
  for (const bill of getData().purchases ?? NO_ROWS) {
    const { id, hadTold = NO_ROWS } = bill
    if (hadTold.length === 0) continue
    await together((writes) => {
      // It may also stand in the place of one that was deleted without a line.
      for (const before of [undefined, ...asTold(bill, hadTold)]) {
        const changed = toldApart(bill, before)
        const [first] = changed
        if (first) correctSince(writes, first.bill, changed)
      }
      // Together with the sales: where another phone has just edited one of them, a later look corrects them all.
      const sales = beside(writes)
      if (hasRoom(sales)) batchMerge(sales, 'purchases', id, { hadTold: takeFromList(...hadTold) })
    })
  }
}

/** The bill as it was before each of its corrections. */
function asTold(bill: Purchase, hadTold: readonly MistypedCost[]): readonly Purchase[] {
  const lineOf = ({ productId, cost, correctedAt: addedAt }: MistypedCost): PurchaseItem => {
    return { productId, name: '', qty: 1, unitCost: cost, landedUnitCost: cost, addedAt }
  }
  const corrections = groupBy(hadTold, ({ correctedAt }) => correctedAt)
  return Array.from(corrections.values(), (told) => withProductsNow({ ...bill, items: told.map(lineOf) }))
}

/** What such a bill tells no more, by all that other phones have done meanwhile. */
function toldApart(bill: Purchase, before: Purchase | undefined): readonly ChangedCost[] {
  const changes = new Map([[bill.id, { before, after: bill }]])
  return goodsOn(changes, new Map()).flatMap(({ product, left }): readonly ChangedCost[] => {
    // What was sold while these goods were counted has the cost of their shelf.
    if (product.trackStock) return NO_ROWS
    const moves = movesOfProduct(product.id, getData().stockMoves)
    if (moves.some((move) => move.qty !== 0 && newestFirst(move, bill) < 0)) return NO_ROWS
    // Their first cost may have come with a bill of another phone.
    const hasOlder = left.some((other) => newestFirst(other, bill) > 0)
    const changed = toldByOlder({ product, left }, changes)
    return changed.map((cost) => ({ ...cost, isFirst: cost.isFirst && !hasOlder }))
  })
}

type SoldWith = Pick<SoldCost, 'invoiceId' | 'places'> & { readonly sale: InvoiceRecord }

/** The sale that took the goods of a document. What came back was sold with others, each for some of its lines. */
function soldWith(document: InvoiceRecord): SoldWith | readonly SoldWith[] {
  const { id: invoiceId, type, items } = document
  if (type !== 'return') return { invoiceId, sale: document }
  const saleAt = (at: number) => storedRow('invoices', items[at]?.sourceId ?? '') ?? document
  return Array.from(groupBy([...items.keys()], saleAt), ([sale, places]) => ({ invoiceId, places, sale }))
}
