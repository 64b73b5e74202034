/**
 * Taking a merge back. Time has passed since: what was changed meanwhile stays as it is, and the stock and cost of
 * both products follow from the moves that there are now.
 */
import { cleanAltNames, type Product } from '@/core/catalogue/product'
import { recipeCost } from '@/core/catalogue/recipeCost'
import { isMadeToOrder } from '@/core/catalogue/recipes'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { oldestFirst, type RecordId } from '@/core/records/record'
import type { InvoiceLine } from '@/core/sales/invoice'
import { onlyMakesUp } from '@/core/stock/foundGoods'
import { isCount } from '@/core/stock/lateMoves'
import type { StockMove } from '@/core/stock/stockMove'
import { averageCost, type CostAnchor, gainByTyping, setsCost } from '@/core/stock/valuation'
import { type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { isMergedFrom } from './mergedLine'
import { costsOfDependents } from './mergePlan'
import {
  type DocumentNotes,
  isSameStored,
  type MergeBooks,
  type MergedProduct,
  type MergeRecord,
  type UnmergePlan,
} from './mergeRecord'
import { moduleUndo, swapBackLines } from './moduleUndo'
import { hadOnlyShelf, withGoodsOfShelf } from './onlyShelf'
import { foldLines, movesOf } from './references'

/** Nothing where the kept product is gone. */
export function planUnmerge(stored: MergeBooks, merged: MergedProduct): UnmergePlan | undefined {
  const { product, merge } = merged
  const { into: keepId } = merge
  const isOnlyShelf = hadOnlyShelf(merged)
  const books = isOnlyShelf ? withGoodsOfShelf(stored, merged) : stored
  const keep = byId(books.catalog).get(keepId)
  if (!keep) return undefined

  const noted = new Set(merge.moves)
  const removeMoves = merge.resetMoves.filter((id) => byId(books.stockMoves).has(id))
  const stayed = movesOf({ id: keepId }, books).filter(({ id }) => !removeMoves.includes(id))
  const isOfDrop = (move: StockMove) => (merge.isMarked ? isMergedFrom(product, move) : noted.has(move.id))
  const [ofDrop, ofKeep] = [stayed.filter(isOfDrop), stayed.filter((move) => !isOfDrop(move))]
  const areCounted = product.trackStock && keptStockBefore(keep, merge)
  const goingBack = [...ofDrop, ...(areCounted ? missedOfDrop(merge, ofKeep, ofDrop) : NO_ROWS)]
  const taken = new Set([...goingBack.map(({ id }) => id), ...removeMoves])
  const ownMoves = stayed.filter(({ id }) => !taken.has(id))

  // What another phone wrote for it since was never added to the kept one.
  const late = movesOf(product, books).filter(({ id }) => !taken.has(id))
  const { cost: replayed, onHand } = averageCost(merge.dropAnchor, [...goingBack, ...late])
  // Goods that were deleted since, or whose bill was corrected, cost it something else now.
  const isAsMerged = goingBack.length === merge.moves.length && replayed === (merge.dropReplayed ?? replayed)
  // Neither may have been counted by then, and their first bill has come since.
  const isBegun = !product.trackStock && goingBack.some(({ isFirstBill }) => isFirstBill)
  const trackStock = product.trackStock || isBegun
  const costAnchor = trackStock ? merge.dropAnchor : product.costAnchor
  const handedBack = trackStock ? roundQty(merge.dropAnchor.qty + quantityOf(goingBack)) : 0
  const typedCost = costTypedForAll(keep, merge)
  const drop: Product = {
    ...product,
    trackStock,
    ...(costAnchor && { costAnchor: withCostIfNone(costAnchor, typedCost) }),
    stock: trackStock ? roundQty(handedBack + quantityOf(late)) : product.stock,
    costPrice:
      (isAsMerged || isCostLost(replayed, onHand) ? product.costPrice : replayed) || (typedCost ?? 0),
  }
  const isStillTracked = keptStockBefore(keep, merge)
  const stockBy = isStillTracked ? -handedBack : (merge.keepBefore.stock ?? keep.stock) - keep.stock
  const { costPrice, costAnchor: keptAnchor } = keptCost(keep, merge, {
    ownMoves,
    isAsMerged: isAsMerged || isOnlyShelf,
  })
  const keptFields = { ...fieldsBack(keep, merge), costAnchor: keptAnchor }
  const documents = documentsBack(books, merge, product)
  const costs = costsAfter(books.catalog, { ...keep, ...keptFields, costPrice }, drop, documents.recipes)
  return {
    ...documents,
    ...moduleUndo(books, merge, keepId, product),
    moves: goingBack.map(({ id }) => id),
    removeMoves,
    drop: costs.drop,
    keepId,
    keepPatch: { ...keptFields, costPrice: costs.keep.costPrice },
    stockBy: roundQty(stockBy),
    revalued: gainsApart(
      { keep, product },
      merge,
      movesOf({ id: keepId }, books),
      isOnlyShelf
        ? { moves: goingBack, anchor: merge.dropAnchor }
        : { moves: isStillTracked ? ownMoves : NO_ROWS, anchor: keptAnchor ?? merge.keepAnchor },
    ),
    recipeCosts: costs.others,
  }
}

/**
 * Counts of both products' goods that have missed more than the kept one ever had, where the other had more: mostly its bill was mistyped.
 * They go with it, and make up for that once it is put right.
 */
function missedOfDrop(
  { mergedAt, keepAnchor, dropAnchor }: MergeRecord,
  ofKeep: readonly StockMove[],
  ofDrop: readonly StockMove[],
): readonly StockMove[] {
  const isSince = ({ createdAt = '' }: StockMove) => createdAt > mergedAt
  const counts = ofKeep.filter((move) => isCount(move) && isSince(move) && !onlyMakesUp(move))
  const come = ofKeep.filter((move) => !isSince(move) || (move.qty > 0 && !isCount(move)))
  const had = keepAnchor.qty + quantityOf(come)
  const isTheirs = -quantityOf(counts) > Math.max(0, had) && dropAnchor.qty + quantityOf(ofDrop) > had
  return isTheirs ? counts : NO_ROWS
}

/** What is missing had cost something, also where the only bill that told it is gone. */
const isCostLost = (cost: MoneyAmount, onHand: Quantity) => cost === 0 && onHand < 0

const quantityOf = (moves: readonly StockMove[]) => sumOf(moves, ({ qty }) => qty)

function keptStockBefore({ trackStock }: Product, { keepBefore }: MergeRecord): boolean {
  return keepBefore.trackStock === undefined ? trackStock : keepBefore.trackStock === true
}

/** The fields that go back, but for stock and cost. One without a value is to be deleted. */
function fieldsBack(keep: Product, merge: MergeRecord): Partial<Product> {
  const { keepBefore, keepSet } = merge
  // With batches of the other product, the day has followed these since.
  const isOfMerge = (field: keyof Product) =>
    isSameStored(keep[field], keepSet[field]) || (field === 'expiresAt' && merge.batches !== undefined)
  const fields = (Object.keys(keepBefore) as (keyof Product)[]).filter(
    (field) => !OF_THEIR_OWN.includes(field) && isOfMerge(field),
  )
  const back: Partial<Product> = {
    ...Object.fromEntries(fields.map((field) => [field, keepBefore[field] ?? undefined])),
    ...(keepBefore.altNames !== undefined && { altNames: namesWithout(keep, merge) }),
    ...(keepBefore.packs !== undefined && !fields.includes('packs') && { packs: packsWithout(keep, merge) }),
  }
  if (keepBefore.usageCount === undefined) return back
  const added = (keepSet.usageCount ?? 0) - (keepBefore.usageCount ?? 0)
  return { ...back, usageCount: Math.max(0, (keep.usageCount ?? 0) - added) }
}

/** Names that were typed since stay. */
function namesWithout({ altNames }: Product, { keepBefore, keepSet }: MergeRecord) {
  const taken = keepSet.altNames?.filter((name) => !keepBefore.altNames?.includes(name))
  return cleanAltNames(
    altNames?.filter((name) => !taken?.includes(name)),
    altNames,
  )
}

/** The codes of the other product go back with it, also from packs that were changed since. */
function packsWithout({ packs }: Product, { keepBefore, keepSet }: MergeRecord): Product['packs'] {
  const codesOf = (all: Product['packs'] | null) => new Set(all?.map(({ barcode }) => barcode))
  const [before, after] = [codesOf(keepBefore.packs), codesOf(keepSet.packs)]
  const isTaken = (code: string | undefined) => after.has(code) && !before.has(code)
  return packs?.map(({ barcode, ...pack }) =>
    barcode === undefined || isTaken(barcode) ? pack : { ...pack, barcode },
  )
}

/** They follow rules of their own, whatever they hold now. */
const OF_THEIR_OWN: readonly (keyof Product)[] = [
  'stock',
  'costPrice',
  'costAnchor',
  'usageCount',
  'altNames',
]

type Parting = { readonly keep: Product; readonly product: Product }

/** Its goods are still counted, and began to be before the merge. */
const isTrackedAllAlong = ({ trackStock }: Product, { keepBefore }: MergeRecord) =>
  trackStock && keepBefore.trackStock === undefined

/**
 * The cost that was typed since for first goods. Older books have it in the anchor whatever it was, newer ones only where
 * none of these goods had a cost.
 */
function costTypedForAll(keep: Product, merge: MergeRecord): MoneyAmount | undefined {
  const { costAnchor } = keep
  const { costAnchor: merged } = merge.keepSet
  const isTyped = costAnchor?.qty === merged?.qty && costAnchor?.cost !== merged?.cost
  return isTyped && isTrackedAllAlong(keep, merge) ? costAnchor?.cost : undefined
}

const withCostIfNone = (anchor: CostAnchor, cost = 0): CostAnchor => ({
  ...anchor,
  cost: anchor.cost || cost,
})

/**
 * As before the merge. Where the product was bought since, or a cost typed for it, the moves tell what its goods cost now, and the
 * next purchase has to begin where they do.
 */
function keptCost(
  keep: Product,
  merge: MergeRecord,
  { ownMoves, isAsMerged }: { readonly ownMoves: readonly StockMove[]; readonly isAsMerged: boolean },
): Pick<Product, 'costPrice' | 'costAnchor'> {
  const { keepBefore, keepSet, keepAnchor, dropAnchor, mergedAt } = merge
  const isAnchored = isSameStored(keep.costAnchor, keepSet.costAnchor ?? keepAnchor)
  if (keep.costAnchor && !isAnchored && isTrackedAllAlong(keep, merge)) {
    const cost = costTypedForAll(keep, merge)
    const costAnchor =
      cost === undefined ? anchorWithout(keep.costAnchor, dropAnchor) : { ...keepAnchor, cost }
    return { costPrice: averageCost(costAnchor, ownMoves).cost, costAnchor }
  }
  const before = keepBefore.costAnchor === undefined ? keep.costAnchor : (keepBefore.costAnchor ?? undefined)
  const { cost: replayed, onHand } = averageCost(keepAnchor, ownMoves)
  // Also by a purchase from before the merge that was changed after it, or by goods that went back to their supplier.
  const isCostedSince = ownMoves.some(
    ({ qty, purchaseReturnId, unitCost, typedCost, createdAt = '', updatedAt = createdAt }) =>
      (typedCost !== undefined || ((qty > 0 || purchaseReturnId !== undefined) && unitCost !== undefined)) &&
      updatedAt > mergedAt,
  )
  if (isCostedSince || replayed !== (merge.keepReplayed ?? replayed))
    return {
      costPrice: isCostLost(replayed, onHand) ? keep.costPrice : replayed,
      costAnchor: before ?? keepAnchor,
    }
  // The merge left its cost as it was, but the other's goods have changed it if theirs is another now.
  const unnoted = isAsMerged ? keep.costPrice : replayed
  return { costPrice: keepBefore.costPrice ?? unnoted, costAnchor: before }
}

/** A cost that was typed since was typed for the goods of both. From now on it has revalued those alone with which it stays. */
function gainsApart(
  { keep, product }: Parting,
  { mergedAt }: MergeRecord,
  allMoves: readonly StockMove[],
  own: { readonly moves: readonly StockMove[]; readonly anchor: CostAnchor },
): UnmergePlan['revalued'] {
  const gone = [product.id, ...(product.mergedIds ?? NO_ROWS)]
  const isAlone = (keep.mergedIds ?? NO_ROWS).every((id) => gone.includes(id))
  const isTypedSince = ({ typedCost, createdAt = '' }: StockMove) =>
    typedCost !== undefined && createdAt > mergedAt
  // Goods that were typed at another cost than the first have keep their worth.
  const { cost } = keep.costAnchor ?? own.anchor
  const isCosted = (move: StockMove) =>
    (move.unitCost ?? move.ofOpening) !== undefined ||
    own.moves.some((other) => setsCost(other) && oldestFirst(other, move) <= 0)
  const ofFirst = own.moves
    .filter((move) => move.broughtIn !== undefined && (move.createdAt ?? '') > mergedAt && isCosted(move))
    .map(({ id, qty, ofOpening = 0 }) => ({
      id,
      ofOpening: ofOpening + roundHalfUp(qty * (cost - own.anchor.cost)),
    }))
  const ofTyped = allMoves.filter(isTypedSince).map((typed) => {
    const gain = own.moves.length > 0 ? gainByTyping(typed, own.anchor, own.moves) : 0
    if (isAlone) return { id: typed.id, revaluedBy: gain }
    const before = gainByTyping(typed, keep.costAnchor ?? own.anchor, allMoves)
    return { id: typed.id, revaluedBy: (typed.revaluedBy ?? 0) + gain - before }
  })
  return [...ofFirst, ...ofTyped]
}

/** Takes the other's goods back out of an anchor that was begun anew since, with those of both. */
function anchorWithout(all: CostAnchor, gone: CostAnchor): CostAnchor {
  const qty = roundQty(all.qty - gone.qty)
  if (gone.qty <= 0 || qty <= 0) return { qty, cost: all.cost }
  return { qty, cost: Math.max(0, roundUnitCost((all.qty * all.cost - gone.qty * gone.cost) / qty, qty)) }
}

function documentsBack(books: MergeBooks, merge: MergeRecord, drop: Product) {
  const { into: keepId, isMarked } = merge
  /** Goods may have come back since on a paper that the merge did not see. */
  function rewritten<Row extends { readonly id: RecordId }, Note extends { readonly id: RecordId }>(
    records: Rows<Row>,
    notes: readonly Note[],
  ): readonly { readonly record: Row; readonly note?: Note }[] {
    if (isMarked) return (records ?? NO_ROWS).map((record) => ({ record }))
    return notes.flatMap((note) => {
      const record = byId(records).get(note.id)
      return record ? { record, note } : NO_ROWS
    })
  }

  return {
    invoices: rewritten(books.invoices, merge.invoices).flatMap(({ record: { id, items: sold }, note }) => {
      const items = soldBack(sold, note, keepId, drop)
      return items ? { id, items } : NO_ROWS
    }),
    purchases: rewritten(books.purchases, merge.purchases).flatMap(({ record, note }) => {
      const items = swapBackLines(record.items, note?.lines ?? NO_ROWS, keepId, drop)
      return items ? { id: record.id, items } : NO_ROWS
    }),
    recurring: merge.recurring.flatMap(({ id, lines: at }) => {
      const lines = swapBackLines(byId(books.recurring).get(id)?.lines, at, keepId, drop)
      return lines ? { id, lines } : NO_ROWS
    }),
    recipes: merge.recipes.flatMap(({ id, lines }) => {
      const recipe = byId(books.catalog).get(id)?.recipe
      // Another merge, or its undo, may have changed the other ingredients.
      const own = lines.filter(({ productId }) => productId === drop.id || productId === keepId)
      const [merged] = foldLines(own, drop.id, keepId)
      if (!recipe?.lines.some((line) => isSameStored(line, merged))) return NO_ROWS
      const back = recipe.lines.flatMap((line) => (line.productId === keepId ? own : line))
      return { id, recipe: { ...recipe, lines: back } }
    }),
  }
}

function soldBack(
  items: readonly InvoiceLine[],
  { lines, uses }: Partial<DocumentNotes['invoices'][number]> = {},
  keepId: RecordId,
  drop: Product,
): readonly InvoiceLine[] | undefined {
  const own = swapBackLines(items, lines ?? NO_ROWS, keepId, drop)
  let isChanged = own !== undefined
  const back = (own ?? items).map((line, lineAt) => {
    const at = uses?.flatMap((place) => (place.line === lineAt ? place.use : NO_ROWS)) ?? NO_ROWS
    const used = line.recipe && swapBackLines(line.recipe.uses, at, keepId, drop)
    if (!line.recipe || !used) return line
    isChanged = true
    return { ...line, recipe: { ...line.recipe, uses: used } }
  })
  return isChanged ? back : undefined
}

/** What both products cost in the catalogue that the undo leaves, and all that is made of them. */
function costsAfter(
  catalog: Rows<Product>,
  keep: Product,
  drop: Product,
  recipes: readonly Pick<Product, 'id' | 'recipe'>[],
) {
  const changed = new Map(recipes.map(({ id, recipe }) => [id, recipe]))
  const others = (catalog ?? NO_ROWS).flatMap((product) => {
    if (product.id === keep.id || product.id === drop.id) return NO_ROWS
    return changed.has(product.id) ? { ...product, recipe: changed.get(product.id) } : product
  })
  const all = [...others, keep, drop]
  const costed = (product: Product) => {
    const { cost, cycle } = recipeCost(product, all)
    return isMadeToOrder(product) && !cycle ? { ...product, costPrice: cost } : product
  }
  const [keepAfter, dropAfter] = [costed(keep), costed(drop)]
  return {
    keep: keepAfter,
    drop: dropAfter,
    others: costsOfDependents([...others, keepAfter, dropAfter], [keep.id, drop.id]),
  }
}
