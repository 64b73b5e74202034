/**
 * Goods that were entered before anybody said what a pack of them holds. Nothing tells whether five of them are boxes or pieces, and
 * five pieces at the price of a box would be a loss with each box that is sold. He is asked the same of each figure that he types
 * himself, whenever he types it.
 */
import { firstQtyNow } from '@/core/accounting/firstGoods'
import { unitsInOne } from '@/core/catalogue/anotherUnit'
import { baseUnitOf, PIECE, SOME_PACK } from '@/core/catalogue/packs'
import { isFarBelowCost, type PricedPack, speaksOfPack } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import { type PackRow, packsInput } from '@/core/catalogue/productForm'
import { NO_ROWS } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import { inShelfOrder, type StockMove } from '@/core/stock/stockMove'
import { type MoneyAmount, parseMoney, parseUnitCost } from '@/core/values/money'
import { isFarMore } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { type Quantity, sameUnit, type UnitName, unitOf } from '@/core/values/units'
import type { GoodsThere } from './packsResized'
import {
  amountTyped,
  type Goods,
  inPieces,
  isPlainlyOfOne,
  mayBeInPacks,
  type PiecesTold,
  piecesPriced,
  priceBefore,
} from './piecesTold'
import { PRICES, type PriceField, type ProductEdits, packsTyped } from './productForm'

export type UnitInDoubt = {
  /** The product as if its unit had always named what it was counted in. */
  readonly known: Product | undefined
  readonly edits: ProductEdits
  /** Only then may it have been counted in something else than it said. */
  readonly isOfFirstPacks: boolean
  /** What there may be, in each unit that it may have been counted in, the smallest first. None of new goods that nobody has counted. */
  readonly goods: readonly GoodsThere[]
  readonly isAsked: boolean
  /** Where that is a quantity that he has typed, and not what was there. */
  readonly typedCount?: TypedCount
  /** How many pieces one of the stored product was, once he has told. */
  readonly unitsInOne?: number
  /** The prices that may be those of a piece or of a pack. */
  readonly prices: readonly PriceInDoubt[]
  /** Where he had priced something else than he counted: that pack, or the one of which he had priced a piece. */
  readonly pricedPack?: PricedPack
}

type TypedCount = {
  readonly count: Quantity
  /** For which of them, once he has said so. */
  readonly of?: UnitName
}

export type PriceInDoubt = {
  readonly field: PriceField
  readonly amount: MoneyAmount
  readonly units: readonly UnitName[]
  /** Which of them it is, once he has said so. */
  readonly of?: UnitName
}

/** How many single pieces were sold that the books take for such packs. */
export type PiecesSold = (pack: PricedPack) => Quantity

const isUnnamed = ({ unit }: Goods) => !unit?.trim()

export function unitInDoubt(
  product: Product | undefined,
  typed: ProductEdits,
  decimals: number,
  seesCost: boolean,
  moves: readonly StockMove[],
  piecesSold: PiecesSold,
): UnitInDoubt {
  const { typedBefore = {}, typedFor = {} } = typed
  const isOfSacks = product && typed.isOfSacks && isMeasuredNow(product, typed)
  const edits = {
    ...(isOfSacks && product.unit && { unit: product.unit }),
    ...typedBefore,
    ...typed,
  }
  const before = product ?? NEW
  const stored = isUnknown(before) ? undefined : product
  // What he is asked must not tell him a cost that he may not see.
  const seen = product && !seesCost ? { ...product, costPrice: 0 } : before
  // Once he has answered, what he types is of the goods that he is shown.
  const units =
    !edits.countedBy && wereOpened(product, edits, moves)
      ? NO_ROWS
      : unitsInDoubt(seen, edits, decimals, piecesSold)
  const known = isOfSacks ? { ...product, unit: SOME_PACK } : product
  const named = (name: UnitName | undefined) => units.find(({ unit }) => unit === name)
  // Of new goods, each figure is asked of by itself.
  const told = named(edits.countedBy ?? typedFor.stock) ?? (stored ? undefined : units[0])
  const isOfFirstPacks = units.length > 0
  if (!told) return { known, edits, isOfFirstPacks, goods: units, isAsked: isOfFirstPacks, prices: NO_ROWS }

  const { unit: large, per } = told
  const small = unitFrom(before, edits)
  const typedCount = countTyped(before, typed, told, units)
  const isCountAsked = typedCount !== undefined && !typedCount.of

  const salePrice = priceBefore('salePrice', before, typed, decimals)
  const first = salePrice > 0 ? 'salePrice' : 'costPrice'
  // Of goods that were sold out, he was asked of the prices alone, unless these tell by themselves.
  const wasCounted =
    !stored || stored.stock > 0 || isFarBelowCost(seen) || (typedBefore.stock && !typedFor.stock)
  const evident = wasCounted || typedBefore[first] ? piecesPriced(seen, typed, told, decimals) : per
  const answers = Object.entries(typedFor).map(([field, unit]) => [field, named(unit)?.per])
  const pieces: PiecesTold = {
    // Who had counted pieces mostly had priced one, too.
    ...(evident === undefined && per === 1 && salePrice > 0 && { salePrice: 1 }),
    ...withoutAbsent(Object.fromEntries(answers)),
  }
  const pricedFor = pieces[first] ?? evident
  const priced = pricedFor ?? 1
  const isBilled = isCostBilled(moves)
  const ofOne = inPieces(typed, { ...told, priced, pieces, isBilled, units }, before, decimals)
  // What he types from now on is asked of in its turn, unless the others tell that it is of one piece.
  const isAnew = (field: PriceField) =>
    Boolean(typed[field]) && !isPlainlyOfOne(field, edits, ofOne, per, decimals)
  // What stood beside the price follows its answer, but for a cost that may be of either. Stored pieces that have a price keep theirs.
  const isCostLeft =
    typed.costPrice === undefined &&
    !pieces.costPrice &&
    Boolean(typedBefore.costPrice ?? (Math.max(per, priced) > 1 && !isBilled)) &&
    ofOne.isCostInDoubt(priceBefore('costPrice', seen, typed, decimals))
  const isOpen = (field: PriceField) => isAnew(field) || (field === 'costPrice' && isCostLeft)
  const asked = pricedFor ? PRICES.find((field) => !isCountAsked && isOpen(field)) : first
  const isShown = (field: PriceField) => field === asked || (pieces[field] && typed[field] === undefined)
  const size = priced === 1 ? per : priced
  return {
    // One that only gets its name is the same unit.
    known: stored ? { ...stored, ...ofOne.pricesBefore, unit: per > 1 ? large : stored.unit } : product,
    edits: withCodePriced(
      { ...edits, ...ofOne.edits, unit: small },
      typed.barcode === undefined ? (typedBefore.barcode ?? product?.barcode) : undefined,
      units.find((each) => each.per === priced && priced > 1),
    ),
    isOfFirstPacks,
    goods: typedCount ? units.map((each) => ({ ...each, ...typedCount })) : stored ? units : NO_ROWS,
    isAsked: isCountAsked || asked !== undefined,
    typedCount,
    unitsInOne: stored && per,
    prices: PRICES.filter(isShown).map((field) => ({
      field,
      amount: amountTyped(field, edits[field], decimals) || (before[field] ?? 0),
      units: units.map(({ unit }) => unit),
      of: field === asked ? undefined : units.find((each) => each.per === pieces[field])?.unit,
    })),
    pricedPack: !pricedFor || priced === per ? undefined : { per: size, price: (salePrice * size) / priced },
  }
}

/** Whether a bill has told what one of them cost, and nobody has typed another cost since. */
function isCostBilled(moves: readonly StockMove[]): boolean {
  const costed = moves.filter(({ purchaseId, typedCost }) => purchaseId ?? typedCost)
  return costed.sort(inShelfOrder).at(-1)?.purchaseId !== undefined
}

/**
 * Ten jerrycans were entered as ten litres, and three litres sold: the books' seven are neither. Whoever then types the 197 litres that
 * there are has told all of it.
 */
function wereOpened(
  product: Product | undefined,
  { stock, packs }: ProductEdits,
  moves: readonly StockMove[],
): boolean {
  if (!product?.trackStock || isUnnamed(product) || !stock?.trim()) return false
  const first = firstQtyNow(product, moves)
  const gone = first - product.stock
  const off = (each: Quantity) => Math.abs(parseQty(stock) - each)
  const sizes = packsInput(packs ?? NO_ROWS, 0).map(({ per }) => Number(per))
  return gone > 0 && sizes.some((per) => per > 1 && off(first * per - gone) < off(product.stock * per))
}

/** A quantity that he types may be that of packs, unless it is near to the pieces that were there. */
function countTyped(
  { stock }: Goods,
  { typedBefore = {}, typedFor = {}, countedBy, ...since }: ProductEdits,
  { per, count: there }: GoodsThere,
  units: readonly GoodsThere[],
): TypedCount | undefined {
  const count = parseQty(since.stock ?? typedBefore.stock)
  const isAnew = since.stock !== undefined && units.some((pack) => mayBeInPacks(count, stock * per, pack.per))
  if (there === 0 || count === 0 || (!isAnew && !typedFor.stock && countedBy)) return undefined
  return { count, of: isAnew ? undefined : units.find(({ unit }) => unit === typedFor.stock)?.unit }
}

/** Whatever he had priced is what he scans: its barcode goes with the price, to the pack or to one piece. */
function withCodePriced(
  edits: ProductEdits,
  barcode: string | undefined,
  pack: Pick<GoodsThere, 'unit'> | undefined,
): ProductEdits {
  if (!barcode) return edits
  const isOn = (row: PackRow) => row.unit.trim() === pack?.unit && !row.barcode.trim()
  if (!edits.packs?.some(isOn)) return { ...edits, barcode }
  return { ...edits, barcode: '', packs: edits.packs.map((row) => (isOn(row) ? { ...row, barcode } : row)) }
}

/** Of a new product, all that is known is what he types. */
const NEW: Goods = { stock: 0, costPrice: 0, salePrice: 0 }

/** So it is with one that was stored by its name alone. */
const isUnknown = ({ stock, costPrice, salePrice }: Goods) =>
  [stock, costPrice, salePrice].every((figure) => !figure)

/** Only as it gets its first packs. */
function unitsInDoubt(
  product: Goods,
  edits: ProductEdits,
  decimals: number,
  piecesSold: PiecesSold,
): readonly GoodsThere[] {
  const { costPrice } = product
  const unit = unitFrom(product, edits)
  const packs = packsTyped({ ...edits, unit }, decimals).filter(({ per }) => per > 1)
  const isFirst = packs.length > 0 && !product.packs?.length
  const isNumbered = edits.serialized || product.serialized

  const salePrice = edits.salePrice === undefined ? product.salePrice : parseMoney(edits.salePrice, decimals)
  // A quantity that isn't followed says nothing.
  const isCounted = edits.trackStock ?? product.trackStock ?? true
  const [stock, typedStock] = isCounted ? [product.stock, edits.stock] : [0]
  // An empty shelf holds what he types.
  const count = Math.max(0, stock) || parseQty(typedStock)
  const isPriceStored = salePrice > 0 && edits.salePrice === undefined
  const isTold = edits.typedBefore !== undefined
  // A price or cost may be that of the pack, unless that has a price of its own.
  const isPriced = salePrice > 0 || costPrice > 0 || parseUnitCost(edits.costPrice ?? '', decimals) > 0
  const isOfEither = isPriced && packs.every(({ price }) => price === undefined)
  const isNewInDoubt = isUnknown(product) && (count > 0 || isOfEither || isTold)
  const isKnown = stock !== 0 || costPrice > 0 || isPriceStored || isNewInDoubt

  const mayBeOfPack = count > 0 || isTold || isOfEither || speaksOfPack({ costPrice, salePrice, packs })
  // Who opens his cartons is asked how many pieces they hold.
  const isOpened = unitOf(product.unit) === null && !sameUnit(product.unit, unit)
  const isInDoubt = isUnnamed(product) || (mayBeOfPack && !isOpened)
  // Pieces were sold out of cartons that a bill calls pieces: unless their sales tell, neither answer is true of both, and that bill has
  // to be put right.
  const areTold = () => packs.some(({ per }) => piecesSold({ per, price: product.salePrice * per }) > 0)
  const isOfBoth = stock < 0 && isFarBelowCost(product) && !areTold()
  if (!isFirst || isNumbered || !isKnown || !isInDoubt || isOfBoth) return NO_ROWS
  return [{ unit, per: 1 }, ...packs].map((each) => ({ ...each, count }))
}

const unitFrom = ({ unit: before }: Goods, { unit = before }: ProductEdits) => baseUnitOf({ unit })

const isMeasuredNow = (product: Goods, { unit = product.unit ?? '' }: ProductEdits) =>
  (isUnnamed(product) || (sameUnit(unit, product.unit ?? '') && !product.packs?.length)) &&
  Boolean(unitOf(unit)) &&
  !sameUnit(unit, PIECE)

/**
 * Whether goods that come by the kilo had been sacks. Mostly those without a unit are only given a name, but not where one had cost far
 * more than a kilo is sold for, or where there are many times as many. Those that had been kilos already may have become more, unless
 * all of them are worth the same. Only where all `cameAtOnce`, and are still there, is each of them a sack.
 */
export function mayBeOfSacks(
  product: Product | undefined,
  edits: ProductEdits,
  decimals: number,
  { seesCost, cameAtOnce }: { readonly seesCost: boolean; readonly cameAtOnce: boolean },
): boolean {
  const { salePrice, stock = '', costPrice = '', isOfSacks } = edits
  if (!product || isOfSacks || !isMeasuredNow(product, edits)) return false
  const count = parseQty(stock)
  const price = salePrice === undefined ? product.salePrice : parseMoney(salePrice, decimals)
  const isCheaper = seesCost && isFarMore(product.costPrice, price)
  const isMore = isFarMore(count, product.stock)
  if (isUnnamed(product)) return isCheaper || isMore
  const cost = parseUnitCost(costPrice, decimals)
  return (
    cameAtOnce &&
    isMore &&
    (isCheaper || unitsInOne(product, { stock: count, costPrice: cost }) !== undefined)
  )
}
