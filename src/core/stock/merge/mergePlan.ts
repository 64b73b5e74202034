/**
 * Merging two products that are one thing entered twice: one stays, and takes over the other's stock, cost, moves and
 * empty facts, and its place in every record that names it.
 */
import { barcodesOf, baseUnitOf } from '@/core/catalogue/packs'
import { printedIn, withPrinted } from '@/core/catalogue/printedCodes'
import { cleanAltNames, MAX_ALT_NAMES, type Product, roundStock } from '@/core/catalogue/product'
import { recipeCost } from '@/core/catalogue/recipeCost'
import { hasRecipe, isMadeToOrder, recipeDependents } from '@/core/catalogue/recipes'
import { byId, NO_ROWS, type Rows, recordsWith } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { batchesByProduct, fefoOrder, holdingsOf } from '@/core/stock/batches'
import { anchorOf } from '@/core/stock/costAnchor'
import { earliestExpiry } from '@/core/stock/expiry'
import { documentOf, movesByDocument, type StockMove } from '@/core/stock/stockMove'
import { strayStock } from '@/core/stock/stockNow'
import { averageCost, blendedCost, type CostAnchor } from '@/core/stock/valuation'
import { compareText, searchKey } from '@/core/values/arabicText'
import { type IsoDay, type IsoTime, isoTime, laterDay } from '@/core/values/days'
import { type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty, type UnitName } from '@/core/values/units'
import { mergedInto } from './mergedInto'
import { isSameStored, type MergeBooks, type MergePlan, type MergeRecord } from './mergeRecord'
import { costedAlike, countedAlike, keptUnitsInOne, moduleRefs } from './moduleReferences'
import { foldLines, hasIngredient, movesOf, references } from './references'

/** What the kept product takes from the other where it has nothing of its own. */
const MERGE_FILL_FIELDS = [
  'code',
  'unit',
  'categoryId',
  'imageId',
  'supplierId',
  'lowStockAt',
  'recipe',
  'warrantyMonths',
] as const satisfies readonly (keyof Product)[]

/** The same of a product that has only been bought, and so is sold for nothing yet. */
const MERGE_FILL_PRICES = ['salePrice', 'wholesalePrice'] as const satisfies readonly (keyof Product)[]

/** The unit, and what is counted in it. */
const IN_UNIT: readonly (keyof Product)[] = ['unit', 'lowStockAt']

export type MergePreview = {
  readonly keep: Product
  readonly drop: Product
  readonly stockAfter: Quantity
  readonly costAfter: MoneyAmount
  readonly trackStock: boolean
  readonly unitAfter: UnitName
  readonly counts: {
    readonly moves: number
    readonly invoices: number
    readonly purchases: number
    readonly recurring: number
    readonly others: number
  }
}

type Pair = { readonly keep: Product; readonly drop: Product }

export type PlanContext = {
  readonly today: IsoDay
  readonly nowIso: IsoTime
  /** By which one product has just had from the other what it had oversold. They go once both are one. */
  readonly handedOver?: readonly StockMove[]
  readonly costsThen?: MergeRecord['costsThen']
  readonly costsBefore?: MergeRecord['costsBefore']
  /** Both as they were until then. */
  readonly apart?: readonly Product[]
  /** Takes back what counts of both have told twice. */
  readonly missedApart?: StockMove
  /** The one that is only counted since a moment ago, as it was. */
  readonly uncounted?: Pick<MergeRecord, 'uncounted' | 'countedEarlier' | 'soldAt'>
}

/** All that are one with the kept product from now on. */
const mergedIdsAfter = ({ keep, drop }: Pair): readonly RecordId[] => [
  ...(keep.mergedIds ?? NO_ROWS),
  drop.id,
  ...(drop.mergedIds ?? NO_ROWS),
]

function pairOf({ catalog }: MergeBooks, keepId: RecordId, dropId: RecordId): Pair | undefined {
  const [keep, drop] = [keepId, dropId].map((id) => byId(catalog).get(id))
  return keep && drop && keep !== drop ? { keep, drop } : undefined
}

/** The catalogue as the merge leaves it, but for stock and cost, and the products whose recipe it touches. */
export function recipesAfter(catalog: Rows<Product>, { keep, drop }: Pair) {
  const touched = new Set([keep.id])
  const after = (catalog ?? NO_ROWS).flatMap((product) => {
    const { id, recipe } = product
    if (id === drop.id) return NO_ROWS
    if (id === keep.id)
      return hasRecipe(keep) || !hasRecipe(drop) ? product : { ...product, recipe: drop.recipe }
    if (!recipe || !hasIngredient(product, drop.id)) return product
    touched.add(id)
    return { ...product, recipe: { ...recipe, lines: foldLines(recipe.lines, drop.id, keep.id) } }
  })
  return { catalog: after, touched }
}

const movedIn = (moves: readonly StockMove[]) => roundQty(sumOf(moves, ({ qty }) => qty))

/** What is taken for goods that came with the product carries no cost of its own. */
const firstIn = (moves: readonly StockMove[]) =>
  movedIn(moves.filter(({ broughtIn }) => broughtIn !== undefined))

/** What the moves know beyond the shown stock, which is rounded. A few more sales would bring the difference to light. */
function roundedOff({ trackStock, costAnchor, stock }: Product, moves: readonly StockMove[]): Quantity {
  const exact = trackStock && costAnchor ? costAnchor.qty + movedIn(moves) : stock
  return roundStock(exact) === stock ? exact - stock : 0
}

/** Bills have brought all of them, at a price of nothing. */
const cameFree = (product: Product, moves: readonly StockMove[]) =>
  moves.some(({ purchaseId }) => purchaseId) && anchorOf(product, moves).qty + firstIn(moves) <= 0

/**
 * Goods whose cost nobody knows pass for as dear as those with which they become one, as if somebody had typed it right before.
 * Taken for nothing, they would make the others cheaper.
 */
function costTold(
  books: MergeBooks,
  { keep, drop }: Pair,
): Pick<StockMove, 'id' | 'mergedFrom' | 'typedCost' | 'revaluedBy'> | undefined {
  const isUncosted = (product: Product) =>
    product.trackStock &&
    product.stock > 0 &&
    product.costPrice === 0 &&
    !product.costsNothing &&
    !movesOf(product, books).some(({ unitCost }) => unitCost) &&
    !cameFree(product, movesOf(product, books))
  const [uncosted, { costPrice: typedCost }] = isUncosted(keep) ? [keep, drop] : [drop, keep]
  if (typedCost <= 0 || !costedAlike(keep, drop) || !isUncosted(uncosted)) return undefined
  const mergedFrom = uncosted === drop ? drop.id : undefined
  // Two phones that merge the same products unseen by each other tell it once.
  const id = `${drop.id}-told-${keep.id}`
  return { id, mergedFrom, typedCost, revaluedBy: roundHalfUp(uncosted.stock * typedCost) }
}

/** An empty double that never had any goods doesn't make a shelf of what is made to order. */
function isCountedBeside(other: Product, { trackStock, stock }: Product, moves: readonly StockMove[]) {
  return trackStock && (stock !== 0 || moves.length > 0 || !isMadeToOrder(other))
}

function figures(books: MergeBooks, { keep, drop }: Pair, after: readonly Product[]) {
  const [keepMoves, dropMoves] = [movesOf(keep, books), movesOf(drop, books)]
  const [keepAnchor, dropAnchor] = [anchorOf(keep, keepMoves), anchorOf(drop, dropMoves)]
  const tracked = isCountedBeside(drop, keep, keepMoves) || isCountedBeside(keep, drop, dropMoves)
  const countedOf = ({ trackStock, stock }: Product) => (tracked && !trackStock ? 0 : stock)
  const [keepQty, dropQty] = [countedOf(keep), countedOf(drop)]
  const stockAfter = roundQty(keepQty + dropQty)

  const moves = [...keepMoves, ...dropMoves]
  const keepFirst = keepAnchor.qty + firstIn(keepMoves)
  const dropFirst = dropAnchor.qty + firstIn(dropMoves)
  const [uncounted, first] = keep.trackStock ? [drop, dropFirst] : [keep, keepFirst]
  // What is made to order by now may have been counted before, and sold out: the books have those goods at their own cost.
  const hasSoldOut = uncounted.stock === 0 && first > 0
  const anchor: CostAnchor = {
    qty: roundQty(
      stockAfter +
        roundedOff(keep, keepMoves) +
        roundedOff(drop, dropMoves) -
        movedIn(keepMoves) -
        movedIn(dropMoves) +
        astrayIn(moves, books, { keep, drop }),
    ),
    cost:
      keep.trackStock === drop.trackStock || hasSoldOut
        ? blendedCost(keepFirst, keepAnchor.cost, dropFirst, dropAnchor.cost)
        : (keep.trackStock ? keepAnchor : dropAnchor).cost,
  }
  // More may have been missed than had come with one of them. That has no part in the common cost, and is worth what it was.
  const areMissed = Math.min(keepFirst, dropFirst) < 0 && Math.min(keepAnchor.qty, dropAnchor.qty) >= 0
  const worthApart = keepFirst * (keepAnchor.cost - anchor.cost) + dropFirst * (dropAnchor.cost - anchor.cost)
  const replayed = averageCost(anchor, moves).cost
  const told = costTold(books, { keep, drop })
  const weighted = (tracked && stockAfter === 0 && replayed) || weightedCost(keep, keepQty, drop, dropQty)
  const stockCost = told?.typedCost ?? weighted
  const isEmptyDouble =
    dropMoves.every(({ isFirstBill }) => isFirstBill) && dropQty === 0 && stockCost === replayed
  const made = tracked ? undefined : byId(after).get(keep.id)
  return {
    stockAfter,
    // The kept one is stored as finely as its moves say.
    stockBy: roundQty(stockAfter - keep.stock + roundedOff(drop, dropMoves)),
    costAfter: made && hasRecipe(made) ? recipeCost(made, after).cost : stockCost,
    tracked,
    keepAnchor,
    dropAnchor,
    anchor,
    moves,
    told,
    ofOpening: (keep.trackStock && drop.trackStock && areMissed && roundHalfUp(worthApart)) || undefined,
    /**
     * The moves alone lead to another cost, or will once something from before is changed or comes in late. So a last one tells it.
     * Beside an empty double, the goods go on as they were.
     */
    needsReset: tracked && (stockCost > 0 || replayed > 0) && !isEmptyDouble,
  }
}

/** What these moves will say beyond their documents once both products are one: it is in their sum, but not in the stock. */
function astrayIn(moves: readonly StockMove[], books: MergeBooks, { keep, drop }: Pair): Quantity {
  const ids = [...new Set(moves.flatMap((move) => documentOf(move) ?? NO_ROWS))]
  const gone = [drop.id, ...(drop.mergedIds ?? NO_ROWS)].map((id) => [id, keep.id] as const)
  const strays = strayStock({
    stockMoves: ids.flatMap((id) => movesByDocument(books.stockMoves).get(id) ?? NO_ROWS),
    invoices: books.invoices && recordsWith(ids, books.invoices),
    purchases: books.purchases && recordsWith(ids, books.purchases),
    mergedInto: new Map([...mergedInto(books.catalog), ...gone]),
  })
  return sumOf(strays, ({ productId, qty }) => (productId === keep.id ? qty : 0))
}

/**
 * Of goods that are there, or else of those that are missing. What was oversold of one product alone has come with the other, or is
 * yet to, and takes its cost with it.
 */
function weightedCost(keep: Product, keepQty: Quantity, drop: Product, dropQty: Quantity) {
  // Where only one is counted, all that is there or missing stands in the books at its cost.
  if (keep.trackStock !== drop.trackStock && keepQty + dropQty !== 0)
    return (keep.trackStock ? keep : drop).costPrice
  // One whose cost nobody knows has that of the other.
  const areApart = keepQty < 0 && dropQty < 0 && keep.costPrice > 0 && drop.costPrice > 0
  const [kept, dropped] = areApart ? [keepQty, dropQty] : [Math.max(0, keepQty), Math.max(0, dropQty)]
  const qty = roundQty(kept + dropped)
  if (qty !== 0) return roundUnitCost((kept * keep.costPrice + dropped * drop.costPrice) / qty, qty)
  // 0 is a cost that nobody knows.
  return keep.costPrice || (costedAlike(keep, drop) ? drop.costPrice : 0)
}

/** Says nothing of whether the merge is allowed: that is for `mergeProblem`. */
export function mergePreview(
  books: MergeBooks,
  keepId: RecordId,
  dropId: RecordId,
): MergePreview | undefined {
  const pair = pairOf(books, keepId, dropId)
  if (!pair) return undefined
  const { stockAfter, costAfter, tracked } = figures(books, pair, recipesAfter(books.catalog, pair).catalog)
  const { moves, invoices, purchases, recurring } = references(books, keepId, dropId).writes
  const { patches, menuRemove } = moduleRefs(books, keepId, dropId)
  return {
    ...pair,
    stockAfter,
    costAfter,
    trackStock: tracked,
    unitAfter: baseUnitOf({ ...pair.keep, ...filledFrom(pair) }),
    counts: {
      moves: moves.length,
      invoices: invoices.length,
      purchases: purchases.length,
      recurring: recurring.length,
      others: patches.length + (menuRemove ? 1 : 0),
    },
  }
}

export function planMerge(
  books: MergeBooks,
  keepId: RecordId,
  dropId: RecordId,
  context: PlanContext,
): MergePlan | undefined {
  const pair = pairOf(books, keepId, dropId)
  if (!pair) return undefined
  const { keep, drop } = pair
  const { handedOver = NO_ROWS, costsThen, costsBefore, apart, missedApart, uncounted } = context
  const { catalog } = recipesAfter(books.catalog, pair)
  const found = figures(books, pair, catalog)
  const { stockAfter, stockBy, costAfter, keepAnchor, dropAnchor } = found
  const documents = references(books, keepId, dropId)
  const isOwn = (moveId: RecordId) => !byId(handedOver).has(moveId)
  const moves = documents.writes.moves.filter(isOwn)
  const replayed = (product: Product, anchor: CostAnchor) =>
    averageCost(
      anchor,
      movesOf(product, books).filter(({ id }) => isOwn(id)),
    ).cost
  const asApart = (product: Product): Product => {
    const { costPrice } = byId(apart).get(product.id) ?? product
    return { ...product, costPrice }
  }
  // Two phones that merge the same products unseen by each other write the same moves.
  const mergeId = `${dropId}-into-${keepId}`
  const mergedIds = mergedIdsAfter(pair)
  const resetMoves = found.needsReset
    ? resetsFor(found, { productId: keepId, mergeId, mergedIds }, context)
    : []
  const told = toldMove(found, keep, context)
  const { keepBefore, keepSet, keepPatch } = changesOf(
    { keep: asApart(keep), drop },
    found,
    expiryOf(books, pair, { ...found, moves: found.moves.filter(({ id }) => isOwn(id)) }),
  )
  const merged = { ...keep, ...keepPatch }
  const { notes, ...modules } = moduleRefs(books, keepId, dropId, { merged })

  return {
    ...pair,
    ...documents.writes,
    ...modules,
    moves,
    keepPatch,
    stockBy,
    resetMoves,
    told,
    recipeCosts: costsOfDependents(
      catalog.map((product) => (product.id === keepId ? { ...product, ...keepPatch } : product)),
      [keepId],
    ),
    payload: {
      kind: 'product',
      product: asApart(drop),
      merge: {
        ...documents.notes,
        moves,
        ...notes,
        into: keepId,
        intoName: keep.name,
        mergedOn: context.today,
        mergedAt: context.nowIso,
        mergeId,
        isMarked: true,
        keepBefore,
        keepSet,
        keepAnchor,
        dropAnchor,
        keepReplayed: replayed(keep, keepAnchor),
        dropReplayed: replayed(drop, dropAnchor),
        resetMoves: [...resetMoves, told ?? NO_ROWS, missedApart ?? NO_ROWS].flat().map(({ id }) => id),
        ...(handedOver.length > 0 && { handedOver, costsThen, costsBefore }),
        ...uncounted,
      },
    },
    stockAfter,
    costAfter,
  }
}

/** The recipes to store a new cost for, once these products have changed. They themselves are left out. */
export function costsOfDependents(catalog: readonly Product[], changedIds: readonly RecordId[]) {
  return recipeDependents(catalog, changedIds).flatMap((product) => {
    const { cost, cycle } = recipeCost(product, catalog)
    const isUnchanged = cycle || cost === product.costPrice || changedIds.includes(product.id)
    return isUnchanged ? NO_ROWS : { id: product.id, costPrice: cost }
  })
}

/** Sells all there is and buys it back at its cost, last of all moves. The stock stays as it is. */
function resetsFor(
  { stockAfter, costAfter, moves, ofOpening }: ReturnType<typeof figures>,
  merge: Pick<StockMove, 'productId' | 'mergeId' | 'mergedIds'>,
  { today, nowIso }: PlanContext,
): StockMove[] {
  const common = { ...merge, date: lastDayOf(moves, today), note: 'دمج الأصناف' }
  return [
    withoutAbsent<StockMove>({
      ...common,
      id: `${merge.mergeId}-out`,
      qty: 0 - stockAfter,
      reason: 'sale',
      createdAt: nowIso,
      ofOpening,
    }),
    {
      ...common,
      id: `${merge.mergeId}-back`,
      qty: stockAfter,
      reason: 'purchase',
      unitCost: costAfter,
      createdAt: isoTime(Date.parse(nowIso) + 1),
    },
  ]
}

/** Right before them, so that whatever changes later of these goods has that cost as well. */
function toldMove(
  { told, moves }: ReturnType<typeof figures>,
  { id: productId, name: note }: Product,
  { today, nowIso }: PlanContext,
): StockMove | undefined {
  if (!told) return undefined
  const [date, createdAt] = [lastDayOf(moves, today), isoTime(Date.parse(nowIso) - 1)]
  return withoutAbsent({ ...told, productId, qty: 0, reason: 'adjust', date, createdAt, note })
}

const lastDayOf = (moves: readonly StockMove[], today: IsoDay): IsoDay =>
  moves.reduce((day, { date }) => laterDay(day, date), today)

function isBlank(value: unknown): boolean {
  if (value === undefined || value === null || value === '') return true
  if (Array.isArray(value)) return value.length === 0
  const { lines } = value as { readonly lines?: unknown }
  return Array.isArray(lines) && lines.length === 0
}

function filledFrom({ keep, drop }: Pair): Partial<Product> {
  const isAlike = countedAlike(keep, drop)
  const filled = MERGE_FILL_FIELDS.filter(
    (field) => isBlank(keep[field]) && !isBlank(drop[field]) && (isAlike || !IN_UNIT.includes(field)),
  )
  const isPriced = !isAlike || keep.salePrice !== 0
  const prices = isPriced ? NO_ROWS : MERGE_FILL_PRICES.filter((field) => !keep[field] && drop[field])
  return Object.fromEntries([...filled, ...prices].map((field) => [field, drop[field]]))
}

/** The earliest day of the batches that still hold stock, or that was typed for a product without any, unless only the other has goods. */
function expiryOf(
  { batches }: MergeBooks,
  { keep, drop }: Pair,
  { stockAfter: stock, tracked: trackStock, moves }: ReturnType<typeof figures>,
): IsoDay | undefined {
  const batched = batchesByProduct(batches)
  const own = [keep, drop].flatMap(({ id }) => batched.get(id) ?? NO_ROWS).sort(fefoOrder)
  const asOne = moves.map((move) => ({ ...move, productId: keep.id }))
  const ofBatches = earliestExpiry(holdingsOf({ id: keep.id, trackStock, stock }, own, asOne))
  const isEmpty = (product: Product) => product.trackStock && product.stock <= 0 && stock > 0
  const typed = [keep, drop].filter((product) => !batched.has(product.id) && !isEmpty(product))
  return [ofBatches, ...typed.map(({ expiresAt }) => expiresAt)].flatMap((day) => day || NO_ROWS).sort()[0]
}

/**
 * Its supplier's next list, or a scan, still calls the other product as before, and means the kept one. Where not all names find
 * room, none that the kept one has makes way, and no code.
 */
function namesAfter({ keep, drop }: Pair, placed: readonly (string | undefined)[], codes: readonly string[]) {
  const names = [...(keep.altNames ?? NO_ROWS)]
  const known = new Set([keep.name, ...placed, ...names].map((name = '') => searchKey(name)))
  for (const name of [drop.name, ...codes, ...(drop.altNames ?? NO_ROWS)]) {
    const key = searchKey(name)
    if (!known.has(key)) names.push(name)
    known.add(key)
  }
  const lasting = [...(keep.altNames ?? NO_ROWS), ...codes]
  const after = names.filter((name, at) => at < MAX_ALT_NAMES || lasting.includes(name))
  return after.length > (keep.altNames?.length ?? 0) ? cleanAltNames(after, after) : keep.altNames
}

/** What changes on the kept product, each field before and after. The stock is no part of the patch. */
function changesOf(pair: Pair, found: ReturnType<typeof figures>, expiresAt: IsoDay | undefined) {
  const { keep, drop } = pair
  const filled = filledFrom(pair)
  const { others, ...codes } = withPrinted(
    { ...keep, ...filled },
    printedIn(drop, keptUnitsInOne(keep, drop)),
  )
  const after: Partial<Product> = {
    stock: found.stockAfter,
    costPrice: found.costAfter,
    // Goods from a price list that nobody counts yet await their first bill by having none. What was counted once stays in the books.
    costAnchor: found.tracked || drop.costAnchor ? found.anchor : keep.costAnchor,
    trackStock: found.tracked,
    trackedByRun: found.tracked && !keep.trackStock ? drop.trackedByRun : keep.trackedByRun,
    mergedIds: mergedIdsAfter(pair),
    ...filled,
    ...codes,
    altNames: namesAfter(pair, barcodesOf(codes), others),
    mergedNames: [...(keep.mergedNames ?? NO_ROWS), drop.name, ...others, ...(drop.mergedNames ?? NO_ROWS)],
    expiresAt,
    usageCount: (keep.usageCount ?? 0) + (drop.usageCount ?? 0),
    ...(compareText(drop.lastUsedAt, keep.lastUsedAt) > 0 && { lastUsedAt: drop.lastUsedAt }),
    // Whatever is written since names the units of both, also goods of the other that come back.
    ...(compareText(drop.unitSince, keep.unitSince) > 0 && { unitSince: drop.unitSince }),
  }
  const changed = (Object.keys(after) as (keyof Product)[]).filter(
    (field) => !isSameStored(keep[field], after[field]),
  )
  const fieldsOf = (product: Partial<Product>, names: readonly (keyof Product)[]) =>
    Object.fromEntries(names.map((field) => [field, product[field] ?? null]))
  return {
    keepBefore: fieldsOf(keep, changed) as MergeRecord['keepBefore'],
    keepSet: fieldsOf(after, changed) as MergeRecord['keepSet'],
    keepPatch: Object.fromEntries(
      changed.flatMap((field) => (field === 'stock' ? NO_ROWS : [[field, after[field]]])),
    ) as Partial<Product>,
  }
}
