/** What he had typed before he told what the goods were counted in. Mostly it spoke of that, and one piece costs less. */
import { priceOfOne } from '@/core/catalogue/anotherUnit'
import type { PackSize, ProductPack } from '@/core/catalogue/packs'
import { COST_SHARE, isOfPiece, mayCost, piecesFor } from '@/core/catalogue/pieceOrPack'
import { type Product, roundStock } from '@/core/catalogue/product'
import { type PackRow, proposing } from '@/core/catalogue/productForm'
import { NO_ROWS } from '@/core/records/lists'
import {
  type MoneyAmount,
  parseMoney,
  parseUnitCost,
  toDecimalString,
  unitCostText,
} from '@/core/values/money'
import { isPositive, roundHalfUp, timesApart } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import type { Quantity } from '@/core/values/units'
import { PRICES, type PriceField, type ProductEdits, packsTyped } from './productForm'

export type Goods = Pick<
  Product,
  'unit' | 'stock' | 'costPrice' | 'salePrice' | 'wholesalePrice' | 'packs' | 'serialized'
> & { readonly trackStock?: boolean }

export const amountTyped = (field: PriceField, text = '', decimals: number): MoneyAmount =>
  field === 'costPrice' ? parseUnitCost(text, decimals) : parseMoney(text, decimals)

/** A price as he had typed it before he told, or else as it is stored. What he has emptied since says nothing. */
export const priceBefore = (field: PriceField, goods: Goods, typed: ProductEdits, decimals: number) =>
  amountTyped(field, typed[field] === '' ? '' : typed.typedBefore?.[field], decimals) || (goods[field] ?? 0)

const packPriceTyped = ({ packs }: ProductEdits, unit: string, decimals: number) =>
  parseMoney(packs?.find((row) => row.unit.trim() === unit)?.price, decimals)

/** Whether that had been the price of a pack: what he types for one piece since is a part of it. */
export const wasOfPack = (price: MoneyAmount, per: number, typed: string | undefined, decimals: number) => {
  const since = parseMoney(typed, decimals)
  return since > 0 && timesApart(since * per, price) < timesApart(since, price)
}

/** How many pieces he had typed the price of, or the cost where there is no price, as far as other figures tell. */
export function piecesPriced(
  product: Goods,
  typed: ProductEdits,
  { unit, per }: ProductPack,
  decimals: number,
): number | undefined {
  const price = priceBefore('salePrice', product, typed, decimals)
  const ofPack = packPriceTyped(typed, unit, decimals)
  const typedCost = priceBefore('costPrice', product, typed, decimals)
  if (price <= 0) return ofPack > 0 || typedCost <= 0 ? per : undefined
  if (per === 1) return undefined
  if (wasOfPack(price, per, typed.salePrice, decimals)) return per
  if (ofPack > 0) return piecesFor(price, { per, price: ofPack })
  return isOfPiece(price, { per, price: typedCost }) ? 1 : undefined
}

/** How many pieces each figure is for that he was asked of. */
export type PiecesTold = Readonly<Partial<Record<PriceField | 'stock', number>>>

type Told = ProductPack & {
  readonly priced: number
  readonly pieces: PiecesTold
  /** The stored cost is that of one of what he counted: a bill has told it. */
  readonly isBilled: boolean
  /** For any of which a figure may be. */
  readonly units: readonly PackSize[]
}

/** Of how many pieces a figure speaks. */
type PiecesOf = (figure: MoneyAmount, isCost?: boolean, ofPacks?: readonly ProductPack[]) => number

function piecesNearest(figure: MoneyAmount, ofOne: MoneyAmount, sizes: readonly number[]) {
  const timesOff = (pieces: number) => timesApart(figure, ofOne * pieces)
  return sizes.reduce((best, size) => (timesOff(size) <= timesOff(best) ? size : best), 1)
}

export function inPieces(typed: ProductEdits, told: Told, product: Goods, decimals: number) {
  const { unit, per, priced, pieces, isBilled, units } = told
  const price = priceBefore('salePrice', product, typed, decimals)
  const packPrice = (price * per) / priced
  const ofPack = packPriceTyped(typed, unit, decimals)
  const soldFor = price / priced || ofPack / per
  const typedCost = priceBefore('costPrice', product, typed, decimals) / priced
  const ofOne = soldFor || typedCost
  const costOfOne = soldFor * COST_SHARE || typedCost
  // Who had counted and priced cartons mostly typed their wholesale price, too.
  const fitsPack = (figure: MoneyAmount) =>
    per > 1 && per === priced && figure <= ofOne * per && figure > (ofOne * per) / 2
  // Whatever else he had typed was of one piece, of what he counted or of what he priced: it is nearest to that.
  const piecesOf: PiecesOf = (figure, isCost, ofPacks = NO_ROWS) => {
    if (!isCost && fitsPack(figure)) return per
    const sizes = [...ofPacks.map((pack) => pack.per), per, priced]
    return piecesNearest(figure, isCost ? costOfOne : ofOne, sizes)
  }
  const ofOnePack = (figure: MoneyAmount, pieces = piecesOf(figure)) => (figure * per) / pieces
  // It mostly was for what he had priced, also where it is nearer to another: a pair may cost less than half its price.
  const isCostInDoubt = (cost: MoneyAmount) =>
    piecesOf(cost, true, units) !== priced && mayCost(cost, ofOne * priced)
  const { costPrice, salePrice, wholesalePrice } = product
  // He may have said it of one that he had typed over the stored cost.
  const costTold = typed.typedBefore?.costPrice ? undefined : pieces.costPrice
  return {
    fitsPack,
    isCostInDoubt,
    /** As the books know them: for one pack. */
    pricesBefore: {
      costPrice: isBilled ? costPrice : ofOnePack(costPrice, costTold ?? piecesOf(costPrice, true)),
      salePrice: price === salePrice ? packPrice : ofOnePack(salePrice),
      wholesalePrice: wholesalePrice && ofOnePack(wholesalePrice),
    },
    edits: {
      ...figuresOfOne(typed, told.pieces, piecesOf, decimals),
      ...stockInPieces(typed, told, product),
      packs: packsProposed(typed, told, { salePrice, packPrice, piecesOf }, decimals),
    },
  }
}

/** Whether a price or cost that he types once he has told is that of one piece, as far as what is known by then tells. */
export function isPlainlyOfOne(
  field: PriceField,
  typed: ProductEdits,
  { fitsPack, pricesBefore, edits }: ReturnType<typeof inPieces>,
  per: number,
  decimals: number,
): boolean {
  const packs = packsTyped(typed, decimals)
  const ofOthers = ([field, 'salePrice', 'costPrice'] as const).map(
    (each) => amountTyped(each, edits[each], decimals) || (pricesBefore[each] ?? 0) / per,
  )
  const ofOne = [...ofOthers, ...packs.map(({ price = 0, per }) => price / per)].find(isPositive)
  if (ofOne === undefined) return false
  const figure = amountTyped(field, typed[field], decimals)
  const isFirst = !isPositive(ofOthers[0])
  // The first of its kind may be that of a pack as well.
  if (isFirst && fitsPack(figure)) return false
  const likely = isFirst && field === 'costPrice' ? ofOne * COST_SHARE : ofOne
  const sizes = packs.map((pack) => pack.per)
  return piecesNearest(figure, likely, sizes) === 1
}

function figuresOfOne(
  { typedBefore = {}, ...since }: ProductEdits,
  told: PiecesTold,
  piecesOf: PiecesOf,
  decimals: number,
): ProductEdits {
  const anew = PRICES.flatMap((field) => {
    const text = typedBefore[field]
    if (!text || since[field] !== undefined) return NO_ROWS
    const isCost = field === 'costPrice'
    const figure = amountTyped(field, text, decimals)
    // A carton's cost stands on its bill, also where he sells and counts by the piece.
    const pieces = told[field] ?? piecesOf(figure, isCost, isCost ? packsTyped(since, decimals) : NO_ROWS)
    if (pieces === 1) return [[field, text] as const]
    // Nobody pays a part of a coin, but a cost may have one.
    const ofOne = isCost
      ? unitCostText(figure / pieces, decimals)
      : toDecimalString(priceOfOne(figure, pieces, decimals), decimals)
    return [[field, ofOne] as const]
  })
  return Object.fromEntries(anew)
}

const QUANTITIES = ['stock', 'lowStockAt'] as const

/** Whether a quantity is nearer to as many packs as there are than to the pieces in them. Where there are none, it may be either. */
export const mayBeInPacks = (typed: Quantity, pieces: Quantity, per: number): boolean =>
  per > 1 && (pieces <= 0 || typed ** 2 * per < pieces ** 2)

function stockInPieces(
  { typedBefore = {}, ...since }: ProductEdits,
  { per: counted, pieces }: Told,
  { stock }: Goods,
): ProductEdits {
  const typed = parseQty(typedBefore.stock)
  // Nearer to as many pieces as the packs hold than to the packs, it is those, of which some are gone.
  const per = pieces.stock ?? (mayBeInPacks(typed, stock * counted, counted) ? counted : 1)
  const anew = QUANTITIES.flatMap((field) => {
    const [text, isTyped] = [typedBefore[field], since[field] !== undefined]
    // Nobody waits for more cartons than he has.
    const isOfPieces = field === 'lowStockAt' && parseQty(text) > (typed || stock)
    return text && !isTyped && !isOfPieces
      ? [[field, String(roundStock(parseQty(text) * per))] as const]
      : NO_ROWS
  })
  return Object.fromEntries(anew)
}

type Prices = {
  readonly salePrice: MoneyAmount
  readonly packPrice: MoneyAmount
  readonly piecesOf: PiecesOf
}

/**
 * The pack goes on costing what it did. That of a strip follows from the box: seven times the rounded price of one pill would be a
 * little off.
 */
function packsProposed(
  { packs, salePrice: since }: ProductEdits,
  { per, priced }: Told,
  { salePrice, packPrice, piecesOf }: Prices,
  decimals: number,
): readonly PackRow[] | undefined {
  const isOfOne = priced === 1
  const proposed = isOfOne ? salePrice : packPrice
  const follows = isOfOne && piecesOf(salePrice) === 1
  if (Math.max(per, priced) === 1 || proposed <= 0 || follows) return packs
  return packs?.map((row) => {
    const size = parseQty(row.per)
    const followsPiece = (isOfOne || since !== undefined) && size !== per && size !== priced
    if (size <= 1 || followsPiece) return row
    return proposing(row, roundHalfUp((proposed * size) / per), decimals)
  })
}
