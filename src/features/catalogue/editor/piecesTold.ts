/** What he had typed before he told what the goods were counted in. Mostly it spoke of that, and one piece costs less. */
import { priceOfOne } from '@/core/catalogue/anotherUnit'
import type { ProductPack } from '@/core/catalogue/packs'
import { isOfPiece, piecesFor } from '@/core/catalogue/pieceOrPack'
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
import { roundHalfUp, timesApart } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { type ProductEdits, packsTyped } from './productForm'

export type Goods = Pick<
  Product,
  'unit' | 'stock' | 'costPrice' | 'salePrice' | 'wholesalePrice' | 'packs' | 'serialized'
> & { readonly trackStock?: boolean }

export const priceTyped = ({ salePrice }: Goods, { typedBefore = {} }: ProductEdits, decimals: number) =>
  parseMoney(typedBefore.salePrice, decimals) || salePrice

const packPriceTyped = ({ packs }: ProductEdits, unit: string, decimals: number) =>
  parseMoney(packs?.find((row) => row.unit.trim() === unit)?.price, decimals)

export const costTyped = ({ costPrice }: Goods, { typedBefore = {} }: ProductEdits, decimals: number) =>
  parseUnitCost(typedBefore.costPrice ?? '', decimals) || costPrice

/** How many pieces he had typed the price of, or the cost where there is no price, as far as other figures tell. */
export function piecesPriced(
  product: Goods,
  typed: ProductEdits,
  { unit, per }: ProductPack,
  decimals: number,
): number | undefined {
  const price = priceTyped(product, typed, decimals)
  const ofPack = packPriceTyped(typed, unit, decimals)
  const typedCost = costTyped(product, typed, decimals)
  if (price <= 0) return ofPack > 0 || typedCost <= 0 ? per : undefined
  if (per === 1) return undefined
  const amount = (text: string | undefined) => parseMoney(text, decimals)
  const told = amount(typed.salePrice) * per || ofPack
  if (told > 0) return piecesFor(price, { per, price: told })
  return isOfPiece(price, { per, price: amount(typed.costPrice) * per || typedCost }) ? 1 : undefined
}

type Told = ProductPack & { readonly priced: number }

/** Of how many pieces a figure speaks. */
type PiecesOf = (figure: MoneyAmount, isCost?: boolean, ofPacks?: readonly ProductPack[]) => number

export function inPieces(typed: ProductEdits, told: Told, product: Goods, decimals: number) {
  const { unit, per, priced } = told
  const price = priceTyped(product, typed, decimals)
  const packPrice = (price * per) / priced
  const ofPack = packPriceTyped(typed, unit, decimals)
  const ofOne = price / priced || ofPack / per || costTyped(product, typed, decimals) / priced
  // Whatever else he had typed was of one piece, of what he counted or of what he priced: it is nearest to that.
  const piecesOf: PiecesOf = (figure, isCost = false, ofPacks = NO_ROWS) => {
    const timesOff = (pieces: number) => {
      const times = timesApart(figure, ofOne * pieces)
      // Hardly anything costs more than it sells for.
      return isCost && figure > ofOne * pieces ? times ** 2 : times
    }
    const sizes = [...ofPacks.map((pack) => pack.per), per, priced]
    return sizes.reduce((best, size) => (timesOff(size) <= timesOff(best) ? size : best), 1)
  }
  const ofOnePack: PiecesOf = (figure, isCost) => (figure * per) / piecesOf(figure, isCost)
  const { costPrice, salePrice, wholesalePrice } = product
  return {
    /** As the books know them: for one pack. */
    pricesBefore: {
      costPrice: ofOnePack(costPrice, true),
      salePrice: price === salePrice ? packPrice : ofOnePack(salePrice),
      wholesalePrice: wholesalePrice && ofOnePack(wholesalePrice),
    },
    edits: {
      ...figuresOfOne(typed, piecesOf, decimals),
      ...stockInPieces(typed, per, product),
      packs: packsProposed(typed, told, { salePrice, packPrice, piecesOf }, decimals),
    },
  }
}

const FIGURES = ['salePrice', 'wholesalePrice', 'costPrice'] as const

function figuresOfOne(
  { typedBefore = {}, ...since }: ProductEdits,
  piecesOf: PiecesOf,
  decimals: number,
): ProductEdits {
  const anew = FIGURES.flatMap((field) => {
    const text = typedBefore[field]
    if (!text || since[field] !== undefined) return NO_ROWS
    const isCost = field === 'costPrice'
    const figure = isCost ? parseUnitCost(text, decimals) : parseMoney(text, decimals)
    // A carton's cost stands on its bill, also where he sells and counts by the piece.
    const pieces = piecesOf(figure, isCost, isCost ? packsTyped(since, decimals) : NO_ROWS)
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

function stockInPieces(
  { typedBefore = {}, ...since }: ProductEdits,
  per: number,
  { stock }: Goods,
): ProductEdits {
  const typed = parseQty(typedBefore.stock)
  // Nearer to as many pieces as the packs hold than to the packs, it is those, of which some are gone.
  const isInPacks = stock <= 0 || typed ** 2 < stock ** 2 * per
  if (!isInPacks) return {}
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
