/** Creating and editing a product of the catalogue. */

import { haveArrived, refuseUntilMovesArrive } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { switchOnModule } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { nextMoveId } from '@/books/stock/acrossPhones'
import { moveByHand, postFound, putCountBeside } from '@/books/stock/adjustments'
import { datedShelf } from '@/books/stock/batches'
import { syncExpiry } from '@/books/stock/expiry'
import { forgetFirstBill } from '@/books/stock/firstBills'
import { asFirstGoods, enterFirstGoods, hasHadGoods, worthOf } from '@/books/stock/firstGoods'
import { postMoves } from '@/books/stock/postMoves'
import { refreshRecipeCosts } from '@/books/stock/recipeCosts'
import { postAmongOthers } from '@/books/stock/soldCosts'
import {
  anchorAfter,
  atCostNow,
  costSaidWrong,
  costShelvesByRecipe,
  typedCostOf,
} from '@/books/stock/typedCost'
import { typedStepOf } from '@/books/stock/typedQuantity'
import { costBaked, passFirstCostsOn } from '@/books/stock/uncountedGoods'
import { goodsUnfollowed } from '@/core/accounting/firstGoods'
import { priceSnapshot } from '@/core/activity/snapshots'
import { countedIn, ownRecounted } from '@/core/catalogue/anotherUnit'
import { baseUnitOf, type PackSize, packCountedBefore, withPacksFollowing } from '@/core/catalogue/packs'
import { type PricedPack, wereCalledPieces } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import { buildProduct, type ProductInput, productLimitProblem } from '@/core/catalogue/productInput'
import { recipeCost, recipeProblem } from '@/core/catalogue/recipeCost'
import { isMadeToOrder } from '@/core/catalogue/recipes'
import type { Category } from '@/core/expenses/category'
import { NO_ROWS, perRecord, recordsWith } from '@/core/records/lists'
import { cleanName, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { unchangedFields } from '@/core/records/unchanged'
import { anchorOf } from '@/core/stock/costAnchor'
import { unitSinceOf } from '@/core/stock/recounts'
import { movesOfProduct } from '@/core/stock/stockMove'
import { hasModule } from '@/core/trade/modules'
import { normalizeArabic } from '@/core/values/arabicText'
import { isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { refuseIf } from '@/core/values/refusal'
import { type Quantity, roundQty, sameUnit, type UnitName } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { exactStockOf } from '@/store/views/kept/products'
import { batchMerge, batchPut, batchPutKeeping } from '@/store/writes/batch'
import { addToStock } from '@/store/writes/fieldValues'
import { requireUid } from '@/store/writes/paths'
import {
  asRecount,
  batchesAfter,
  packTyped,
  putEditedPacks,
  recountElsewhere,
  refuseUntilNamesArrive,
  soldAs,
  unitsTyped,
} from './anotherUnit'
import { putPiecesSold } from './piecesSold'
import { resizePacks } from './resizePacks'

export type PlannedProduct = { readonly id: RecordId; readonly write: (writes: WriteBatch) => void }

type SavingOptions = {
  /** Puts it into the category of this name, which is made where there is none. */
  readonly categoryName?: string
  /** The expense or the bill with which goods were bought that are more now. */
  readonly boughtBy?: RecordId
  /** What one of these has cost by that. It is shared out with the cost of those that were there. */
  readonly boughtAt?: MoneyAmount
  /** The quantity typed last was wrong: goods that are fewer now were never there, and more first ones had been all along. */
  readonly isMistyped?: boolean
  /** The cost with which the product began, or with which it became more, was wrong, and so is that of its sales since. */
  readonly isCostMistyped?: boolean
  /** How many of the unit that is typed one of the old was. Whatever else is typed speaks of goods counted so. */
  readonly unitsInOne?: number
  /** What its goods were counted in until now, though its unit said otherwise or nothing, and how many of the typed unit that holds. */
  readonly countedBy?: PackSize
  /** Where its prices, and those on lists, had not been for what its goods were counted in, but for this pack or for one piece. */
  readonly pricedPack?: PricedPack
  /** How many pieces more the same goods are, since their packs hold more than had been said, or fewer. */
  readonly growth?: Quantity
  /** Beside that: the pack that somebody had counted there, and no pieces. */
  readonly countedAs?: UnitName
}

/** Beside the moves, all that speaks of a pack. */
const TELLING_OF_PACKS = ['batches', 'invoices', 'siteIssues', 'purchases', 'purchaseReturns'] as const

type PlanOptions = SavingOptions & {
  /** What was counted in packs had been called a piece. */
  readonly wasPiece?: boolean
  /** Another cost is that of now, also on the first day: what was sold keeps its own. */
  readonly isNewPrice?: boolean
  /** No other product changes with this one. */
  readonly isAlone?: boolean
}

/** `stockNote` says why the stock of a stored product changed. */
export async function saveProduct(
  input: ProductInput,
  stockNote?: string,
  { categoryName = '', unitsInOne, countedBy, pricedPack, growth, countedAs, ...goods }: SavingOptions = {},
): Promise<RecordId> {
  // In turns of their own: they may be hundreds, and the till goes on selling.
  if (input.id && pricedPack && pricedPack.per === unitsInOne)
    await putPiecesSold(input.id, pricedPack, baseUnitOf(input))
  return inTurn(async () => {
    // A price below 0 may be a discount that is sold like goods. An import tells of both before it begins.
    refuseIf((input.costPrice ?? 0) < 0 ? 'سعر التكلفة لا يكون بالسالب.' : null)
    // What is saved in two steps would be refused after the first.
    refuseIf(productLimitProblem(input))
    await passFirstCostsOn()
    const category = categoryNamed(categoryName)
    let typed = category ? { ...input, categoryId: category.id } : input
    async function save(options: PlanOptions, given = typed): Promise<RecordId> {
      const { id, write } = await plannedProduct(given, stockNote, { ...options, isAlone: true })
      await together((writes) => {
        write(writes)
        category?.write(writes)
      })
      return id
    }
    async function saveCostFirst(options: PlanOptions, given = typed): Promise<RecordId> {
      const { stock, ...others } = given
      if (!given.id || !options.isCostMistyped || stock === undefined) return save(options, given)
      // First what they had cost, and how many there were as if he typed that the next minute: beside goods that have come since,
      // these keep the cost at which they are put right.
      await save(options, others)
      await laterMoment()
      return save({ ...goods, isCostMistyped: false }, { id: given.id, name: given.name, stock })
    }
    const before = storedRow('catalog', typed.id ?? '')
    const pack = before && !countedBy && growth === undefined ? packTyped(before, typed) : undefined
    const wasPiece = before && wereCalledPieces(before, countedBy ?? pack)
    if (before && (countedBy ?? growth ?? pack) !== undefined) {
      refuseUntilMovesArrive(...TELLING_OF_PACKS)
      refuseUntilNamesArrive()
      await assertPeriodOpen(isoDay())
      if (growth !== undefined) {
        await resizePacks(before, typed.packs, { growth, countedAs, note: stockNote })
      } else {
        // The unit gets its true name first, so that papers from before go on speaking of it.
        const first = countedBy ? { unit: countedBy.unit } : withoutAbsent({ packs: typed.packs })
        const same = { unitsInOne: pack?.per ?? 1, pricedPack: pack, wasPiece }
        await save(same, { id: before.id, name: before.name, ...first })
      }
      await laterMoment()
      if (countedBy) typed = { ...typed, unit: baseUnitOf(typed) }
    }
    const stored = storedRow('catalog', typed.id ?? '')
    let options: PlanOptions = { ...goods, pricedPack }
    const units = countedBy?.per ?? unitsInOne ?? (stored && unitsTyped(stored, typed))
    if (units && stored && typed.unit !== undefined && !sameUnit(stored.unit, typed.unit)) {
      refuseUntilMovesArrive('batches')
      if (typed.stock !== undefined || typed.costPrice !== undefined) await assertPeriodOpen(isoDay())
      const { isMistyped } = goods
      const sold = countedBy && soldAs(stored, typed, countedBy)
      const isCostMistyped = goods.isCostMistyped || sold === 'packs'
      if (isMistyped || isCostMistyped) {
        refuseUntilNamesArrive()
        // What had been typed wrongly is put right in the unit in which it was.
        const { id, name } = stored
        const { stock, costPrice, ...named } = typed
        const putRight = {
          stock: isMistyped && stock !== undefined ? stock / units : undefined,
          costPrice: isCostMistyped && costPrice !== undefined ? costPrice * units : undefined,
        }
        await saveCostFirst({ ...goods, isCostMistyped }, withoutAbsent({ id, name, ...putRight }))
        await laterMoment()
        typed = { ...named, ...(!isMistyped && { stock }), ...(!isCostMistyped && { costPrice }) }
      }
      // Then the same goods, in a batch that leaves the books whole, and whatever differs from them, as if it was typed the next
      // minute. A code that is given to a pack here would be lost with it if the packs were typed without that one.
      const { packs: _packs, ...others } = typed
      await offerPacks(await save({ unitsInOne: units, pricedPack, wasPiece }, others))
      await laterMoment()
      typed = withOldCode(typed, stored, units)
      options = { ...goods, isMistyped: false, isCostMistyped: false, isNewPrice: sold === 'pieces' }
    }
    return saveCostFirst(options)
  })
}

/** The old unit is a pack from now on. Whoever typed that himself has not seen the barcode on it, which it keeps. */
export function withOldCode(typed: ProductInput, { barcode }: Product, units: number): ProductInput {
  const { packs = NO_ROWS } = typed
  const old = packs.find(({ per }) => roundQty(Number(per) / units) === 1)
  if (!old || !barcode || [typed, ...packs].some((each) => each.barcode === barcode)) return typed
  // Where the pack has another, this one is on the piece.
  if (old.barcode) return { barcode, ...typed }
  return { ...typed, packs: packs.map((pack) => (pack === old ? { barcode, ...pack } : pack)) }
}

/** Goods that are counted in another unit go on being bought and sold in the old one, which is a pack of theirs now. */
async function offerPacks(productId: RecordId): Promise<void> {
  if (storedRow('catalog', productId)?.packs) await switchOnModule('packs')
}

/** The average goes through the moves by their time, and a typed cost stands a little before the goods typed with it. */
export const laterMoment = () => new Promise((resolve) => setTimeout(resolve, 5))

/** The one that the business has, however its name was typed, or a new one, which `write` makes. */
export function categoryNamed(typed = '') {
  const name = cleanName(typed)
  if (!name) return undefined
  const key = normalizeArabic(name)
  const found = getData().categories?.find(
    (each) => each.kind === 'product' && normalizeArabic(each.name) === key,
  )
  const category: Category = found ?? { id: newId(), name, kind: 'product' }
  return {
    id: category.id,
    write(writes: WriteBatch) {
      if (!storedRow('categories', category.id)) batchPut(writes, 'categories', category)
    },
  }
}

/** For an operation that has more to write. */
export async function plannedProduct(
  input: ProductInput,
  note?: string,
  options: PlanOptions = {},
): Promise<PlannedProduct> {
  requireUid()
  refuseIf(productLimitProblem(input))
  const id = input.id || newId()
  if (input.trackStock) await beginAtNone(id)
  const stored = storedRow('catalog', id)
  return stored ? plannedEdit(stored, input, note, options) : plannedNew(id, input)
}

/** Goods that nobody has followed yet may stand below zero since an older import. Their shelf begins at nothing. */
async function beginAtNone(productId: RecordId): Promise<void> {
  const { trackStock, costAnchor, stock = 0 } = storedRow('catalog', productId) ?? {}
  const { stockMoves } = getData()
  if (stock >= 0 || trackStock || costAnchor || !haveArrived('stockMoves')) return
  if (movesOfProduct(productId, stockMoves).length > 0) return
  await together((writes) => batchMerge(writes, 'catalog', productId, { stock: addToStock(-stock) }))
}

function builtFrom(input: ProductInput, id: RecordId, stored?: Product): Product {
  const { catalog } = getData()
  const product = buildProduct(input, { id, stored, catalog, now: isoTime() })
  // A direction mark alone looks like a name to the forms.
  refuseIf(product.name || stored?.name === '' ? null : 'اكتب اسم الصنف.')
  if (product.recipe) refuseIf(recipeProblem(id, product.recipe, catalog) ?? numberedProblem(product, stored))
  return product
}

/** A sale names no device that a recipe takes, whose number would stay for sale. What took one before goes on doing so. */
function numberedProblem(product: Product, stored: Product | undefined): string | null {
  const { catalog, settings } = getData()
  if (!settings || !hasModule(settings, 'serials')) return null
  const takenWith = (sold?: Product): readonly RecordId[] =>
    sold && isMadeToOrder(sold) ? recipeCost(sold, catalog).uses.map(({ productId }) => productId) : NO_ROWS
  const before = takenWith(stored)
  const added = takenWith(product).filter((id) => !before.includes(id))
  const numbered = recordsWith(added, catalog).find(({ serialized }) => serialized)
  return numbered
    ? `لأجهزة «${numbered.name}» أرقام، والبيع لا يسأل عن رقم ما في المكونات. بِعها في سطر وحدها.`
    : null
}

async function plannedNew(id: RecordId, input: ProductInput): Promise<PlannedProduct> {
  const typed = builtFrom(input, id)
  const built = typed.stock > 0 ? atCostNow(typed) : typed
  // One that another phone has deleted meanwhile is made anew under its id, and has its moves already.
  const costAnchor = built.trackStock ? anchorOf(built, getData().stockMoves) : undefined
  const product = withoutAbsent({ ...built, costAnchor, unitSince: unitSinceOf(id, getData().stockMoves) })
  if (worthOf(product) !== 0) await assertPeriodOpen(isoDay())
  const dated = datedShelf(input, product, NO_ROWS)
  return {
    id,
    write(writes) {
      batchPut(writes, 'catalog', product)
      if (dated) batchPut(writes, 'batches', dated)
      enterFirstGoods(writes, product, input.imported)
    },
  }
}

/** The stock of a stored product changes by a move, like all stock. */
async function plannedEdit(
  stored: Product,
  given: ProductInput,
  note: string | undefined,
  { isCostMistyped, isNewPrice, isAlone, unitsInOne, pricedPack, wasPiece, ...goods }: PlanOptions,
): Promise<PlannedProduct> {
  const { id } = stored
  const isSameShelf = unitsInOne !== undefined
  const { boughtAt } = goods
  // There is none to share it out with.
  const isCostOfAll = boughtAt && (!stored.costPrice || !hasHadGoods(stored))
  const typed = isSameShelf
    ? {
        ...given,
        ...countedIn({ ...stored, stock: exactStockOf(stored) }, unitsInOne),
        trackStock: stored.trackStock,
      }
    : { ...given, ...(isCostOfAll && { costPrice: boughtAt }) }
  const { stockNow, step, date, isOfFirst, costThen, isBeforeCost } = typedStepOf(stored, typed, goods)
  const input = costThen === undefined ? typed : { ...typed, costPrice: costThen }
  // In another unit, each pack costs what it did.
  const priced = isSameShelf
    ? stored
    : withPacksFollowing(stored, input.salePrice, getData().settings?.decimals ?? 3)
  const built = builtFrom(input, id, priced)
  const isFound = step !== 0 && !isSameShelf && stockNow + step > 0
  const isFollowedAgain = built.trackStock && !stored.trackStock && typed.stock !== undefined
  // What was bought or sold meanwhile is in the books, and not on the shelf, also where its cost is only told later. While the goods
  // have none, the books keep what they have.
  const hasAll = haveArrived('stockMoves', 'purchases', 'invoices')
  const unfollowed = hasAll && step === 0 && isFollowedAgain ? goodsUnfollowed(id, getData()) : undefined
  const isFoundSame = unfollowed !== undefined && (built.costPrice > 0 || unfollowed === 0)
  const isLookedAt = step !== 0 || isFoundSame
  if (isLookedAt && built.trackStock) await assertPeriodOpen(date)

  const before = { ...stored, stock: stockNow }
  const after = { ...built, stock: roundQty(stockNow + step) }
  const isSameUnit = sameUnit(stored.unit, built.unit)
  const units = unitsInOne ?? 1
  const isRecounted = units !== 1
  // Boxes that were entered as pieces leave the unit as it is, and all that the product itself says of it.
  const isInOtherUnit = isRecounted && !isSameUnit
  const changesOthers = isRecounted || pricedPack !== undefined
  if (changesOthers) refuseUntilNamesArrive()
  // Beside another quantity or unit, a cost is that of other goods, or of a part of them.
  const isOfSameGoods = step === 0 && isSameUnit
  const said = isCostMistyped && isOfSameGoods ? costSaidWrong(stored, built, isAlone) : undefined
  const typedProduct = {
    ...built,
    costPrice: said?.first?.costPrice ?? built.costPrice,
    costAnchor: said?.first?.costAnchor ?? anchorAfter(stored, built, isSameShelf || isNewPrice),
  }
  const batchesNow = batchesAfter(before, after, unitsInOne)
  // A batch of all that is on the shelf would take it from those that are still to come.
  const dated = haveArrived('batches')
    ? datedShelf(input, { ...typedProduct, stock: after.stock }, batchesNow)
    : undefined
  // Its batches tell its expiry day, whatever a list says.
  const hasOtherDays = !dated && batchesNow.length > 0
  const product = hasOtherDays ? { ...typedProduct, expiresAt: stored.expiresAt } : typedProduct
  const batches = dated ? [dated] : batchesNow

  const typedMove = moveByHand({
    // Two phones that tell unseen by each other that its pieces had been packs, or that it had begun with another quantity, write the
    // same move, and it counts once.
    id:
      (isSameShelf && !isInOtherUnit && nextMoveId(`${id}-packs`)) ||
      (isOfFirst && nextMoveId(`${id}-slip`)) ||
      undefined,
    productId: id,
    qty: step,
    date,
    reason: 'adjust',
    note,
    // The same save may have changed the cost, and the store shows the old one until it is done.
    unitCost: boughtAt ?? (isBeforeCost ? stored : product).costPrice,
    imported: input.imported,
    boughtBy: goods.boughtBy,
    isFoundSame: isFoundSame || undefined,
  })
  // In another unit the goods cost what they did, and so do those that are followed again.
  const hasOwnCost = isSameShelf || costThen !== undefined
  const typing = { stored, product, stockNow, move: typedMove, isBeforeCost, isFollowedAgain }
  const cost = hasOwnCost ? undefined : typedCostOf(typing, said, isAlone)
  if (cost?.isBooked) await assertPeriodOpen(isoDay())
  // Boxes that were entered as pieces are still boxes.
  const was = isInOtherUnit ? baseUnitOf(stored) : packCountedBefore(built, units)?.unit
  const packPrice = isInOtherUnit && pricedPack?.per === units ? pricedPack.price : undefined
  const move = isSameShelf
    ? asRecount(typedMove, stored, units, { was, packPrice })
    : (cost?.move ?? typedMove)
  return {
    id,
    write(writes) {
      const edited = {
        ...product,
        ...(isInOtherUnit && ownRecounted(built, stored, units, given.barcode)),
        ...(move.recount && { unitSince: move.recount.at }),
        // From now on, he tells himself what is left.
        ...(product.trackStock !== stored.trackStock && { trackedByRun: undefined }),
      }
      batchPutKeeping(writes, 'catalog', edited, ['stock', ...unchangedFields(stored, edited)])
      for (const batch of batches) {
        if (batch !== storedRow('batches', batch.id)) batchPut(writes, 'batches', batch)
      }
      // In another unit each pack has another size, and is the same.
      if (!isInOtherUnit) putEditedPacks(writes, stored, edited)
      if (changesOthers) recountElsewhere(writes, edited, units, { pricedPack, wasPiece })
      // Papers from before go on speaking of the old unit, also where nothing is left.
      const isStepped = isRecounted || (product.trackStock && isLookedAt)
      // Typed with more goods, a cost is theirs, and not that of what was missing.
      const said = { isMistyped: isOfFirst, edited: product }
      const change = { written: isStepped ? [asFirstGoods(writes, move, said)] : NO_ROWS, edited: product }
      if (isStepped && (cost || isSameShelf)) postMoves(writes, change)
      else if (isStepped && boughtAt) postAmongOthers(writes, change)
      else if (isStepped) postFound(writes, change)
      else if (step !== 0) batchMerge(writes, 'catalog', id, { stock: addToStock(step) })
      // More are mostly what has come since, and that goes on top of whatever the books have. A slip was no look at the shelf.
      const isLook = step < 0 && !isOfFirst && !isSameShelf && !input.imported
      if (isStepped && isLook) putCountBeside(writes, product, move.id)
      cost?.write(writes)
      if (!product.trackStock) forgetFirstBill(writes, id)
      if (product.trackStock !== stored.trackStock) afterwards(writes, () => syncExpiry([id]))
      passCostOn(writes, stored, product)
      if (isFound) afterwards(writes, () => costShelvesByRecipe([id]))
      afterwards(writes, () => auditPrices(stored, product))
    },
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
  if (changes.size === 0) {
    afterwards(writes, () => refreshRecipeCosts(changes))
    afterwards(writes, costBaked)
  }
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
