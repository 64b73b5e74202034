/**
 * Goods that are counted in another unit from now on: of flour by the sack, which is flour by the kilo, a recipe takes more,
 * and each costs less. What names no quantity in the product's own unit stays, as the price of a pack.
 */
import type { Books } from '@/core/books'
import { byId, NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { type MoneyAmount, quantise, roundShare, SCALE } from '@/core/values/money'
import { roundTo } from '@/core/values/numbers'
import {
  convert,
  exactQty,
  type Quantity,
  roundQty,
  sameUnit,
  type UnitName,
  unitOf,
} from '@/core/values/units'
import { dishesTaking } from './dishesTaking'
import {
  barcodesOf,
  baseUnitOf,
  type PackInput,
  type PackSize,
  PIECE,
  type ProductPack,
  packOfCode,
  packPrice,
  packsByCode,
} from './packs'
import { type PricedPack, piecesFor } from './pieceOrPack'
import type { PriceList } from './priceLists'
import { packSizeIn, printedIn, withPrinted } from './printedCodes'
import { cleanAltNames, type Product, roundStock } from './product'
import { cleanRecipe, extraOf, yieldsOf } from './recipes'

export type Shelf = Pick<Product, 'stock' | 'costPrice'>

type Naming = 'catalog' | 'modifierGroups' | 'priceLists' | 'recurring'

export type Recounted = { readonly coll: Naming; readonly id: RecordId; readonly fields: object }

/** The last digit to which each is typed and shown. */
const [STOCK_STEP, COST_STEP] = [0.001, 1]

/** That of a quantity which is kept as it is. */
const QTY_STEP = 0.000001

/** How far the worth of a shelf may be off where the cost of a smaller unit is typed without its last digits. */
const ROUNDED_OFF = 0.01

export const isNearly = (figure: number, expected: number) =>
  Math.abs(figure - expected) <= expected * ROUNDED_OFF

/**
 * How many of the new unit one of the old was, if the shelf is worth the same: 30 boxes at 12 are 90 strips at 4. Taken for 60
 * strips that were found, they would be a profit.
 */
export function unitsInOne(before: Shelf, after: Shelf): number | undefined {
  const [was, is] = [before.stock * before.costPrice, after.stock * after.costPrice]
  if (was <= 0 || !isNearly(is, was)) return undefined
  const isSmaller = after.stock > before.stock
  const [small, large] = isSmaller ? [after, before] : [before, after]
  // Both figures are rounded, and a larger unit mostly holds a whole number.
  const size =
    wholeRatio(small.stock, large.stock, STOCK_STEP) ??
    wholeRatio(large.costPrice, small.costPrice, COST_STEP) ??
    small.stock / large.stock
  // Nearly as many as before are the same under another word.
  if (isNearly(size, 1)) return 1
  return isSmaller ? size : 1 / size
}

/**
 * How many of one piece the same goods are, where the figures after are those of single pieces, and the ones before had been those of
 * a pack: five at 46 are 200 at 1.15.
 */
export function piecesInOne(
  before: Shelf & { readonly packs?: readonly PackInput[] },
  after: Shelf,
): number | undefined {
  const units = unitsInOne(before, after)
  return before.packs?.some(({ per }) => Number(per) === units) ? units : undefined
}

function wholeRatio(many: number, few: number, step: number): number | undefined {
  const whole = Math.round(many / few)
  return whole > 1 && Math.abs(few * whole - many) <= (whole * step) / 2 ? whole : undefined
}

/** As many of the new unit. What was rounded off by a larger one is whole again: 8.333 dozens are 100 pieces. */
function inUnits(qty: Quantity, units: number, step = QTY_STEP): Quantity {
  const exact = roundQty(qty * units)
  const whole = Math.round(exact)
  return Math.abs(exact - whole) <= (units * step) / 2 ? whole : exact
}

/** The same goods in another unit, of which one of the old was so many. */
export const countedIn = ({ stock, costPrice }: Shelf, units: number): Shelf => ({
  stock: inUnits(stock, units, STOCK_STEP),
  costPrice: roundTo(costPrice / units, 6),
})

/** One piece of a cheap carton may cost less than the currency's smallest amount, and is not given away for that. */
export function priceOfOne(price: MoneyAmount, units: number, decimals: number): MoneyAmount {
  const exact = quantise(price / units, decimals)
  return price > 0 ? Math.max(exact, SCALE / 10 ** decimals) : exact
}

/** The one that is the unit from now on, of which one of the old was so many. */
const packCountedIn = (packs: readonly ProductPack[] | undefined, units: number) =>
  packs?.find(({ per }) => roundQty(per * units) === 1)

/** What one of the new unit sells for, unless somebody says otherwise. */
export function pricesIn(
  product: Product,
  unitsInOne: number,
  decimals: number,
): Pick<Product, 'salePrice' | 'wholesalePrice'> {
  const { salePrice, wholesalePrice } = product
  if (unitsInOne === 1) return { salePrice, wholesalePrice }
  const ofOne = (price: MoneyAmount) => priceOfOne(price, unitsInOne, decimals)
  // A carton may have had a price of its own, and so may the piece that was the unit before.
  const packs = [...(product.packs ?? NO_ROWS), ...packsByCode(product)]
  return {
    salePrice: packCountedIn(packs, unitsInOne)?.price ?? ofOne(salePrice),
    wholesalePrice: wholesalePrice && ofOne(wholesalePrice),
  }
}

const ANY_OTHER = 'غيرها'

/**
 * Of goods that come in two of these, the one named later mostly holds the other. A piece may be a rail, and a metre is that of a roll
 * of carpet, which is several metres wide.
 */
// biome-ignore format: from the smallest measure to the largest wrapping
const SIZES = [
  'غرام', 'مل', 'سم', 'متر مربع', 'متر', 'متر طولي', PIECE, 'متر مكعب', ANY_OTHER,
  'شريط', 'لفة', 'علبة', 'باكيت', 'دزينة', 'ربطة', 'طقم', 'كيس', 'شوال', 'كرتونة', 'صندوق', 'طن',
]

/** A kilo or a litre may be more than a piece, or less. */
function sizeOf(unit: UnitName): number {
  const size = SIZES.findIndex((each) => sameUnit(each, unit))
  return size < 0 ? SIZES.indexOf(unitOf(unit) ? PIECE : ANY_OTHER) : size
}

/** Whether one of these is mostly a part of the other, as a strip is of a box, and a piece of whatever may hold some. */
export function isMostlyPart(part: UnitName, whole: UnitName): boolean {
  const [small, large, ofOthers] = [sizeOf(part), sizeOf(whole), SIZES.indexOf(ANY_OTHER)]
  // A dozen is one of whatever it counts.
  const mayBePart = sameUnit(part, PIECE) || (small > ofOthers && !unitOf(part))
  return large > ofOthers && small < large && mayBePart
}

/** How many of one unit there are in the other: whoever types another unit for his goods is asked. */
export type UnitQuestion = {
  readonly small: UnitName
  readonly large: UnitName
  /** The answer, where it is plain from what else is typed. */
  readonly count?: number
  /** What it mostly is. That is no answer by itself: somebody may only put a wrong name right. */
  readonly usual?: number
}

/** Whether anything speaks of a quantity of it. */
const isInUse = ({ stock, costPrice, salePrice, barcode, packs = NO_ROWS }: Product) =>
  [stock, costPrice, salePrice, barcode, packs.length].some(Boolean)

/** A carton may. A word that nobody knows may be a crate, but where no stock is kept it is rather an hour or a visit. */
function mayHoldPieces(unit: UnitName, { trackStock }: Product): boolean {
  const [size, ofOthers] = [sizeOf(unit), SIZES.indexOf(ANY_OTHER)]
  return !unitOf(unit) && (size > ofOthers || (trackStock && size === ofOthers))
}

/**
 * Whether it is plain that goods were counted in their old unit: cartons are opened that come by the piece or by the box from now on,
 * and whoever has named a pack knows what it holds. Kilos that are called buckets may have been buckets all along.
 */
export function wereOfOldUnit(product: Product, typedUnit: UnitName): boolean {
  const [before, unit] = [baseUnitOf(product), baseUnitOf({ unit: typedUnit })]
  const isPart = !mayHoldPieces(unit, product) || isMostlyPart(unit, before)
  return (isPart && mayHoldPieces(before, product)) || packOfCode(product.packs, { unit }) !== undefined
}

/**
 * Goods without a unit are counted by the piece. Where they are said to come by the kilo or the metre, they always did, and only
 * what may hold pieces is another unit.
 */
export function unitQuestion(product: Product, typedUnit: UnitName, typed: Shelf): UnitQuestion | undefined {
  const [before, unit] = [baseUnitOf(product), baseUnitOf({ unit: typedUnit })]
  if (!isInUse(product) || sameUnit(before, unit)) return undefined
  const pack = packOfCode(product.packs, { unit })
  const usual = convert(1, before, unit) ?? (pack && 1 / pack.per)
  const told = unitsInOne(product, typed)
  // As many as before is what it says until other figures are typed.
  const plain = told === 1 ? undefined : told
  const units = plain ?? usual
  const isOther = (product.unit?.trim() && typedUnit.trim()) || units
  if (!isOther && ![before, unit].some((each) => mayHoldPieces(each, product))) return undefined
  const isSmaller = units ? units > 1 : sizeOf(before) >= sizeOf(unit)
  const [small, large] = isSmaller ? [unit, before] : [before, unit]
  const inLarge = (each: number | undefined) => each && roundStock(isSmaller ? each : 1 / each)
  return withoutAbsent({ small, large, count: inLarge(plain), usual: inLarge(usual) })
}

/**
 * Its own packs, codes, limit and recipe in the new unit, unless they were typed with it. The barcode of a carton that is counted in
 * pieces from now on is that of a pack. `typedCode` is said to be that of the new unit.
 */
export function ownRecounted(
  product: Product,
  stored: Product,
  times: number,
  typedCode?: string,
): Pick<Product, 'lowStockAt' | 'recipe' | 'barcode' | 'packs' | 'packCodes' | 'altNames' | 'mergedNames'> {
  const { packs, lowStockAt, recipe, barcode, altNames = NO_ROWS, mergedNames = NO_ROWS } = product
  const isSameRecipe = recipe && isEqual(recipe, stored.recipe)
  const recounted = packs?.flatMap((pack) => {
    if (!stored.packs?.some((before) => isEqual(before, pack))) return pack
    const anew = { ...pack, per: packSizeIn(pack.per, times) }
    if (anew.per === 1) return NO_ROWS
    // It costs what it did, also where that had followed from the price of the old unit.
    const price = packPrice(stored, pack)
    return price === packPrice(product, anew) ? anew : { ...anew, price }
  })
  const isTyped = typedCode !== undefined || barcode !== stored.barcode
  const open = { ...product, packs: recounted, barcode: isTyped ? barcode : undefined, altNames: undefined }
  const { others, ...codes } = withPrinted(open, printedIn(stored, times))
  const names = [...altNames.filter((name) => !barcodesOf(codes).includes(name)), ...others]
  return {
    ...withoutAbsent({
      recipe: isSameRecipe
        ? cleanRecipe({ ...recipe, yields: inUnits(yieldsOf(recipe), times), extra: extraOf(recipe) / times })
        : recipe,
      lowStockAt: lowStockAt && lowStockAt === stored.lowStockAt ? inUnits(lowStockAt, times) : lowStockAt,
    }),
    ...codes,
    ...(others.length > 0 && { mergedNames: [...new Set([...mergedNames, ...others])] }),
    altNames: cleanAltNames(names, names),
  }
}

export type Recounting = {
  readonly times: number
  /** Where prices had not been for the old unit, but for this or for one piece. */
  readonly pricedPack?: PricedPack
  /** The old unit had said a piece, though boxes were counted: a recipe that takes one of them had meant a piece. */
  readonly wasPiece?: boolean
  readonly decimals?: number
  /** Those that the product has from now on. */
  readonly packsAfter?: Product['packs']
  /** What whoever buys by a list has paid for one of the old unit, or for a pack. */
  readonly paidOn: (list: PriceList, pack?: PackSize) => MoneyAmount
}

/** How many of the new unit a price was for. */
const unitsPriced = (price: MoneyAmount, { times, pricedPack }: Recounting): number =>
  pricedPack ? piecesFor(price, pricedPack) : times

/**
 * The lists that price the product by the unit, or by what is the unit from now on. Whoever buys by them pays for each unit and pack
 * what he did: the list says so itself of all that doesn't follow from the new unit, where he can see and change it.
 */
function listsIn(
  priceLists: readonly PriceList[],
  product: Product,
  recounting: Recounting,
): readonly Recounted[] {
  const { decimals = 3, packsAfter = NO_ROWS, paidOn } = recounting
  const { id: productId } = product
  const unitNow = packCountedIn(product.packs, recounting.times)
  const priced = priceLists.flatMap((list) => {
    const price = list.prices?.[productId]
    if (!price && !(unitNow && list.packPrices?.[productId]?.[unitNow.unit])) return NO_ROWS
    const times = unitsPriced(paidOn(list), recounting)
    const anew = unitNow ? paidOn(list, unitNow) : priceOfOne(paidOn(list), times, decimals)
    const packs = packsAfter.map(({ unit, per }) => {
      const before = roundQty(per / times)
      const paid = paidOn(list, before === 1 ? undefined : { unit, per: before })
      return { unit, paid, follows: before !== 1 && paid === roundShare(anew * per, decimals) }
    })
    return { list, anew, packs }
  })
  // The price that one list names for a pack comes before what follows from the unit on another.
  const named = new Set(
    priced.flatMap(({ packs }) => packs.flatMap((pack) => (pack.follows ? NO_ROWS : pack.unit))),
  )
  return priced.map(({ list: { id, prices, packPrices }, anew, packs }) => {
    const paid = packs.flatMap((pack) =>
      pack.paid && named.has(pack.unit) ? [[pack.unit, pack.paid]] : NO_ROWS,
    )
    const ofPacks = { ...packPrices?.[productId], ...Object.fromEntries(paid) }
    return {
      coll: 'priceLists',
      id,
      fields: {
        prices: { ...prices, [productId]: anew },
        ...(paid.length > 0 && { packPrices: { ...packPrices, [productId]: ofPacks } }),
      },
    }
  })
}

/** What other records say of the product, in its new unit. */
export function recountedIn(
  books: Pick<Books, Naming>,
  productId: RecordId,
  recounting: Recounting,
): readonly Recounted[] {
  const { priceLists, recurring } = books
  const { times, wasPiece } = recounting
  const product = byId(books.catalog).get(productId)
  const isOwn = (line: { readonly productId?: RecordId }) => line.productId === productId
  // Of a roll, a banner takes so little that six decimals would change it.
  const more = (qty: Quantity, units = times) => (units < 1 ? exactQty(qty * units) : inUnits(qty, units))
  const taken = (qty: Quantity) => (wasPiece && Number.isInteger(qty) ? qty : more(qty))
  return [
    ...dishesTaking(books, productId, taken),
    ...(product ? listsIn(priceLists ?? NO_ROWS, product, recounting) : NO_ROWS),
    ...(recurring ?? NO_ROWS).flatMap(({ id, lines: all }): readonly Recounted[] => {
      if (!all.some(isOwn)) return NO_ROWS
      const lines = all.map((line) => {
        if (!isOwn(line)) return line
        const { qty, unitPrice, costAtSale } = line
        // Whoever pays 3 for two goes on paying that, so their number follows the price.
        const units = unitsPriced(unitPrice, recounting)
        const prices = { unitPrice: unitPrice / units, ...(costAtSale && { costAtSale: costAtSale / units }) }
        return { ...line, qty: more(qty, units), ...prices }
      })
      return [{ coll: 'recurring', id, fields: { lines } }]
    }),
  ]
}
