/** Takes the merge of two products back, from what the trash keeps of it. */
import { haveArrived, knowsDocuments } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { runsAreOff } from '@/books/frame/runs'
import { together } from '@/books/frame/together'
import { untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { clearTrash } from '@/books/frame/writeTrash'
import { noteBroughtBack, putStockNow } from '@/books/stock/broughtBack'
import type { TakenCost } from '@/books/stock/correctedCosts'
import { shelvesApart } from '@/books/stock/costAt'
import { movesInOrder, salesBehind, soldCostsOf } from '@/books/stock/deletedGoods'
import { syncExpiry } from '@/books/stock/expiry'
import { followBills, stopCounting } from '@/books/stock/firstBills'
import { mayFollowAverage, withHandCosts } from '@/books/stock/handCosts'
import { putUntold } from '@/books/stock/pooledCosts'
import { postMoves } from '@/books/stock/postMoves'
import { costCountsOfFirst } from '@/books/stock/settleCounts'
import { costTakenAnew } from '@/books/stock/soldCosts'
import { passLearntCost } from '@/books/stock/unseenGoods'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { TrailEntry } from '@/core/records/trail'
import { anchorOf } from '@/core/stock/costAnchor'
import { costsTakenAlong, costsTakenOver } from '@/core/stock/costsTaken'
import { NAMING_COLLECTIONS } from '@/core/stock/merge/lateNames'
import {
  deletedUnseen,
  isDeletedAlone,
  keptGoneProblem,
  mergedAgain,
  mergedInto,
  mergedUnseen,
} from '@/core/stock/merge/mergedInto'
import { asParted } from '@/core/stock/merge/mergedLine'
import type { MergeBooks, MergedProduct, MergeRecord, UnmergePlan } from '@/core/stock/merge/mergeRecord'
import { sharedLineProblem } from '@/core/stock/merge/sharedLines'
import { mergedSince } from '@/core/stock/merge/shelvesApart'
import { planUnmerge } from '@/core/stock/merge/unmergePlan'
import { wasRecountedWith } from '@/core/stock/recounts'
import { dayOnShelf, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import type { CostAnchor } from '@/core/stock/valuation'
import { isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import {
  batchDelete,
  type batchLines,
  batchMerge,
  batchOnlyWith,
  batchPut,
  batchReplace,
} from '@/store/writes/batch'
import { addToStock } from '@/store/writes/fieldValues'
import { whenWritesLanded } from '@/store/writes/journal'
import { shopUid } from '@/store/writes/paths'
import {
  addReferences,
  mergeBooks,
  namesNoDocument,
  refuseUnlessMayMerge,
  refuseUntilAllArrive,
} from './booksToMerge'
import { mergeOf, pointLateReferences } from './lateReferences'

const LANDS_WITHIN_MS = 60_000

/** With `staysGone`, only its papers and its goods are its own again: somebody has deleted the product as well. */
export function restoreMergedProduct(merged: MergedProduct, staysGone = false): Promise<void> {
  return inTurn(async () => {
    refuseUnlessMayMerge()
    refuseUntilAllArrive()
    const { product, merge } = await withMergeUnseen(merged)
    await assertPeriodOpen(merge.mergedOn)
    if (storedRow('catalog', product.id)) throw new LedgerRefusal('الصنف موجود في الأصناف بالفعل')
    refuseIf(
      laterMergeProblem(product, merge) ??
        recountProblem(product, merge) ??
        sharedLineProblem(getData(), product),
    )

    // These had the average cost of both products' goods, and take that of their own.
    const taken = takenTogether(merge)
    const costsNow = costsBeforeMerge(merge)
    await together((writes) => {
      const counted = countedSince({ product, merge })
      const costs = new Map(counted.map((move) => [move.id, move]))
      const isUnseen = deletedUnseen(getData().trail, getData().catalog).includes(product.id)
      const { stockMoves, ...books } = isUnseen ? booksWithKept({ product, merge }) : mergeBooks()
      const costed = counted.length > 0 ? stockMoves?.map((move) => costs.get(move.id) ?? move) : stockMoves
      const plan = planUnmerge({ ...books, stockMoves: costed }, { product, merge })
      if (!plan) throw new LedgerRefusal(keptGoneProblem(merge, books.catalog))
      if (!knowsDocuments() && (taken.length > 0 || !namesNoDocument(plan))) {
        throw new LedgerRefusal(
          'فصل الصنفين يغيّر سطور فواتير قد يكون جهاز آخر عدّلها. اتصل بالإنترنت ثم أعد المحاولة.',
        )
      }
      const { drop, keepId, keepPatch, stockBy, removeMoves } = plan

      if (!staysGone) batchPut(writes, 'catalog', drop)
      if (!isUnseen) {
        batchReplace(writes, 'catalog', keepId, {
          ...keepPatch,
          mergedIds: mergedBefore(plan),
          ...(stockBy !== 0 && { stock: addToStock(stockBy) }),
        })
        for (const { id, ...worth } of plan.revalued) batchMerge(writes, 'stockMoves', id, worth)
      }
      noteBroughtBack(writes, [keepId, drop.id])
      clearTrash(writes, 'product', drop.id)
      untrail(writes, 'catalog', drop.id, ({ mergedInto }) => !staysGone || mergedInto !== undefined)
      for (const id of removeMoves) batchDelete(writes, 'stockMoves', id)
      for (const { id, unitCost, broughtIn, atAverage } of counted)
        batchMerge(writes, 'stockMoves', id, { unitCost, broughtIn, atAverage })
      addReferences(writes, plan, (move) => asParted(move, drop.id), putBack)
      // What a sale of both has learnt may have been the cost of the other.
      for (const { id, items } of plan.invoices)
        if (!items.some(({ productId }) => productId === keepId)) passLearntCost(writes, id, keepId, drop.id)
      for (const { id } of firstSold(merge, plan))
        batchMerge(writes, 'stockMoves', id, { updatedAt: isoTime() })
      for (const { id, costPrice } of plan.recipeCosts) batchReplace(writes, 'catalog', id, { costPrice })
      afterwards(writes, async () => {
        await together((noted) => {
          // A merge that stands says what its own phone knew.
          if (isUnseen) putStockNow(noted, keepId)
          else for (const id of [keepId, drop.id]) putUntold(noted, id)
        })
        await syncExpiry([keepId, drop.id])
        // Until now, what was sent back or had left before the books were closed followed the cost of both products' goods.
        // The first bill of either may have come since, and tells what its own first goods had cost.
        const billed = [keepId, drop.id].flatMap((id) => billsToTell(id, merge))
        const written = billed.map((bill) => (isBehindMerge(bill) ? inOwnPlace(bill) : bill))
        await together((anew) => postMoves(anew, { removed: billed, written, recost: [keepId, drop.id] }))
        await costTakenAnew([
          ...taken.flatMap((cost) => [cost, { ...cost, productId: drop.id }]),
          ...[keepId, drop.id].flatMap((id) => takenBefore(id, merge, costsNow)),
        ])
        await costCountsOfFirst([keepId, drop.id])
        if (merge.uncounted) await stopCounting(merge.uncounted, merge)
        await followBills([{ productId: keepId }, { productId: drop.id }])
      })
    })
  })
}

/**
 * One phone has merged a product into another, which somebody deleted who had not heard of it: what he wrote off were the goods of
 * that one alone. The merged product comes back with its own. So it does where another phone merged the same products otherwise. Where
 * both made the same merge, its goods are counted once.
 */
export async function restoreDeletedUnseen(): Promise<void> {
  if (!haveArrived('trail', ...NAMING_COLLECTIONS) || !knowsDocuments() || runsAreOff()) return
  const unseen = () => mergedUnseen(getData().trail, getData().catalog)
  const ids = [...unseen()]
  for (const id of ids) {
    // Another that came back may have brought it in order.
    if (!unseen().includes(id)) continue
    await pointLateReferences()
    // Of two merges into different products one stands, and he may have deleted both.
    const staysGone = mergedInto(getData().catalog).has(id) || isDeletedAlone(id, getData().trail)
    const again = mergedAgain(getData().trail, getData().catalog).find(({ docId }) => docId === id)
    try {
      await (again ? countOnce(again) : undoMergeOf(id, staysGone))
    } catch (error) {
      // One that may not come back, as from a closed period, holds up no other.
      if (!(error instanceof LedgerRefusal)) throw error
    }
    // Or it came back with goods that others count as well.
    ids.push(...unseen().filter((other) => !ids.includes(other)))
  }
}

/** Whichever phone notices first takes away the note of the second merge. */
async function countOnce({ id, docId }: TrailEntry): Promise<void> {
  // Until its own writes are answered, this phone sees the moves of another, but not the stock that they leave.
  if (!(await whenWritesLanded(LANDS_WITHIN_MS))) return
  await inTurn(() =>
    together((writes) => {
      batchOnlyWith(writes, 'trail', id)
      batchDelete(writes, 'trail', id)
      putStockNow(writes, mergedInto(getData().catalog).get(docId) ?? '')
    }),
  )
}

/**
 * Where the product that stayed was deleted unseen, or is back as it was before the merge: nothing is written of it then, so that any
 * may stand for it.
 */
function booksWithKept({ product, merge }: MergedProduct): MergeBooks {
  const books = mergeBooks()
  const others = (books.catalog ?? NO_ROWS).filter(({ id }) => id !== merge.into)
  return { ...books, catalog: [...others, { ...product, id: merge.into }] }
}

const putBack: typeof batchLines = (writes, name, id, lines) =>
  batchReplace(writes, name, id, { ...lines, linesAsOf: undefined })

/** What goods have cost, each on its own shelf, that had gone before the merge: a cost may have been put right since. */
function costsBeforeMerge({ into, costsThen }: MergeRecord): ReadonlyMap<RecordId, MoneyAmount> | undefined {
  const keep = costsThen && storedRow('catalog', into)
  if (!keep) return undefined
  const moves = movesInOrder(into)
  return costsTakenOver(shelvesApart(anchorOf(keep, moves), moves), salesBehind()).costs
}

/** What sales and production runs have taken at the cost of both products' goods. */
function takenTogether({ into: productId, mergedAt, mergedOn }: MergeRecord): readonly TakenCost[] {
  const keep = storedRow('catalog', productId)
  if (!keep) return NO_ROWS
  const moves = movesInOrder(productId)
  const { costs } = costsTakenAlong(anchorOf(keep, moves), moves, salesBehind(), keep.costPrice)
  const isSince = ({ createdAt = '' }: StockMove) => createdAt > mergedAt
  // Goods that were typed since with a day from before the merge have left the cost alone of what had gone by then.
  const dayOf = (move: StockMove) => (isBehindMerge(move) ? move.date : dayOnShelf(move))
  const typedLate = moves.find((move) => isSince(move) && dayOf(move) < mergedOn)
  const since = typedLate ? dayOf(typedLate) : mergedAt
  // Where more had been sold by then than there was, the sale took the cost of whatever came since, for either of them.
  const mayBeEarlier = knowsDocuments()
  const sold = soldCostsOf(
    productId,
    ({ id, createdAt = '' }, cost) => createdAt > since || (mayBeEarlier && costs.get(id) === cost),
  )
  const usedUp = moves.filter((move) => move.productionId && move.qty < 0 && isSince(move))
  return [...sold, ...usedUp.map(({ id }) => ({ moveId: id, productId, from: costs.get(id) ?? 0 }))]
}

/**
 * The first sale of each product since the merge. Marked as changed, it makes a later run look at all that follow, where the app is
 * closed before they have learnt the cost of their own goods.
 */
function firstSold({ into, mergedAt, mergedOn }: MergeRecord, plan: UnmergePlan): readonly StockMove[] {
  const back = new Set(plan.moves)
  const sold = movesInOrder(into).filter(
    (move) => move.invoiceId && (move.createdAt ?? '') > mergedAt && dayOnShelf(move) >= mergedOn,
  )
  return [true, false].flatMap((isBack) => sold.find(({ id }) => back.has(id) === isBack) ?? NO_ROWS)
}

/** The first since the merge if no older one tells the cost, and those that stood behind it until now. */
function billsToTell(productId: RecordId, { mergedAt }: MergeRecord): readonly StockMove[] {
  const bills = movesInOrder(productId).filter(({ purchaseId, qty }) => purchaseId && qty > 0)
  const isSince = ({ updatedAt, createdAt = '' }: StockMove) => (updatedAt ?? createdAt) > mergedAt
  return bills.filter((bill, at) => isSince(bill) && (at === 0 || isBehindMerge(bill)))
}

const isBehindMerge = ({ foundAt, movedOn = '', date }: StockMove) => foundAt !== undefined && movedOn > date

const inOwnPlace = (bill: StockMove): StockMove =>
  withoutAbsent({ ...bill, movedOn: mergedSince(bill, getData().stockMoves) })

/**
 * What production runs had taken before the merge, and sales where the goods were the other product's. What was typed since for an
 * earlier day has left that cost alone until now.
 */
function takenBefore(
  productId: RecordId,
  { mergedAt, resetMoves, handedOver = NO_ROWS, costsThen }: MergeRecord,
  costsNow?: ReadonlyMap<RecordId, MoneyAmount>,
): readonly TakenCost[] {
  const product = storedRow('catalog', productId)
  if (!product) return NO_ROWS
  const moves = movesInOrder(productId)
  const known = moves.filter(({ createdAt = '' }) => createdAt <= mergedAt)
  const takenOf = (some: readonly StockMove[]) =>
    costsTakenAlong(anchorOf(product, moves), some, salesBehind(), product.costPrice)
  const { costs, late } = takenOf([...known, ...movesOfProduct(productId, handedOver)])
  // Until now, what was not there yet could not follow the bills of its own product.
  const { late: followed } = takenOf(moves)
  // A paper that is gone since may have taken what these lacked.
  const costOfHanded = (id: RecordId) => costsThen?.[id] ?? late.get(id)
  const isOfOther = ({ id }: StockMove, cost: MoneyAmount) =>
    followed.has(id) ||
    (handedOver.length > 0 &&
      (costOfHanded(id) === cost || (costsThen?.[id] !== undefined && costsNow?.get(id) === cost)))
  // Where the merge has left the goods as they were, all has followed already.
  const usedUp = known.filter(({ productionId, qty }) => productionId && qty < 0 && resetMoves.length > 0)
  return [
    ...soldCostsOf(productId, isOfOther),
    ...usedUp.map(({ id }) => ({ moveId: id, productId, from: costOfHanded(id) ?? costs.get(id) ?? 0 })),
  ]
}

/** What was counted, typed or thrown away since, or sent to a site, at the cost of its own product's goods. */
function countedSince(merged: MergedProduct): readonly StockMove[] {
  const { into: productId, mergeId: id, mergedOn: date, mergedAt: createdAt, ...merge } = merged.merge
  const keep = storedRow('catalog', productId)
  const plan = planUnmerge(mergeBooks(), merged)
  if (!keep || !plan) return NO_ROWS
  const isSince = (move: StockMove) => (move.createdAt ?? '') > createdAt
  const stored = movesInOrder(productId)
  const common = anchorOf(keep, stored)
  const back = new Set(plan.moves)
  const parted = stored.map((move) => {
    const began = back.has(move.id) ? merge.dropAnchor : merge.keepAnchor
    const unitCost = merge.costsBefore?.[move.id]
    if (unitCost !== undefined && mayFollowAverage(move)) return { ...move, unitCost: unitCost || undefined }
    return isSince(move) ? move : asBegun(move, common, began)
  })
  const gone = new Set([...plan.moves, ...plan.removeMoves])
  const merging: StockMove = { id, productId, qty: 0, reason: 'adjust', date, createdAt }
  const costedFrom = (
    costPrice: MoneyAmount | undefined,
    anchorAfter: CostAnchor,
    own: readonly StockMove[],
  ) => {
    // What was typed since as if it had come along was typed for both: it goes at the average like all that is counted.
    const counted = own.map((move) =>
      isSince(move) && move.unitCost !== undefined ? { ...move, broughtIn: undefined } : move,
    )
    // A bill from since may have an earlier day. One that was deleted since has left moves there that even out.
    const written = counted.filter(
      (move) => (move.updatedAt ?? move.writtenAt ?? move.createdAt ?? '') > createdAt,
    )
    // What was not there costs what its own product does.
    const product = { ...keep, costPrice: costPrice ?? keep.costPrice }
    const costed = withHandCosts(product, counted, [merging, ...written], { anchorAfter })
    return own.map((move, at) => atCost(move, costed[at]))
  }
  const known = new Set(stored)
  return [
    ...costedFrom(
      plan.keepPatch.costPrice,
      plan.keepPatch.costAnchor ?? merge.keepAnchor,
      parted.filter((move) => !gone.has(move.id)),
    ),
    ...costedFrom(
      plan.drop.costPrice,
      merge.dropAnchor,
      parted.filter((move) => back.has(move.id)),
    ),
  ].filter((move) => !known.has(move))
}

/** What had come with either product costs what that began with. It may have learnt the cost with which both did. */
function asBegun(move: StockMove, common: CostAnchor, { cost: unitCost }: CostAnchor): StockMove {
  const isCommon = move.broughtIn !== undefined && !move.ofOpening && move.unitCost === common.cost
  return isCommon ? { ...move, unitCost } : move
}

/** The books know goods that came with their product by their worth. */
function atCost(move: StockMove, { unitCost, atAverage }: StockMove = move): StockMove {
  const { qty, broughtIn, ofOpening = 0, unitCost: before } = move
  if (unitCost === before) return atAverage === move.atAverage ? move : { ...move, atAverage }
  if (broughtIn === undefined || before === undefined) return { ...move, unitCost }
  const change = roundHalfUp(qty * ((unitCost ?? 0) - before))
  return { ...move, unitCost, broughtIn: broughtIn && broughtIn + change, ofOpening: ofOpening + change }
}

/** A later merge gave these goods a common cost with others, of which nothing tells their share. */
function laterMergeProblem(
  { id, mergedIds = NO_ROWS }: Product,
  { into, intoName }: MergeRecord,
): string | null {
  const merged = storedRow('catalog', into)?.mergedIds ?? NO_ROWS
  const isLast = !merged.includes(id) || merged.indexOf(id) + mergedIds.length >= merged.length - 1
  return isLast ? null : `دُمج صنف آخر في «${intoName}» بعد هذا الدمج. استعد ذلك الصنف أولًا.`
}

function recountProblem({ id, name }: Product, { into, intoName }: MergeRecord): string | null {
  if (!wasRecountedWith(into, id, getData().stockMoves)) return null
  return `تغيّرت وحدة «${intoName}» أو سعة عبواته بعد الدمج، فلا يمكن فصل الصنفين. أضف «${name}» من جديد إن احتجت إليه.`
}

function mergedBefore({ keepId, drop }: UnmergePlan): readonly RecordId[] | undefined {
  const gone = [drop.id, ...(drop.mergedIds ?? NO_ROWS)]
  const others = storedRow('catalog', keepId)?.mergedIds?.filter((id) => !gone.includes(id))
  return others?.length ? others : undefined
}

/** Another phone may have merged the product that stayed, unseen: into a third one, which has the goods by now, or into this one. */
async function withMergeUnseen(merged: MergedProduct): Promise<MergedProduct> {
  const { product, merge } = merged
  const { trail, catalog } = getData()
  if (!deletedUnseen(trail, catalog).includes(product.id)) return merged
  const into = mergedInto(catalog).get(merge.into)
  if (into) return { product, merge: { ...merge, into } }
  const other = await mergeOf(merge.into)
  if (other?.merge.into !== product.id) return merged
  // That merge stands, as if this one had never been.
  const set = Object.entries(other.merge.keepSet).map(([field, value]) => [field, value ?? undefined])
  const kept: Product = withoutAbsent({ ...product, ...Object.fromEntries(set) })
  return { product: kept, merge: { ...merge, dropAnchor: kept.costAnchor ?? merge.dropAnchor } }
}

/** Does nothing where the trash holds no such merge any more. */
export async function undoMergeOf(dropId: RecordId, staysGone?: boolean): Promise<void> {
  const merged = shopUid() && (await mergeOf(dropId))
  if (merged) await restoreMergedProduct(merged, staysGone)
}
