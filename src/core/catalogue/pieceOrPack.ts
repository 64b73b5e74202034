/**
 * Whether a figure speaks of one piece or of a pack. People type the price of a carton for a can, or count boxes and call them pieces.
 * Nothing says so but how near it comes to what is known of the goods.
 */
import { NO_ROWS } from '@/core/records/lists'
import type { MoneyAmount } from '@/core/values/money'
import { areFarApart, isFarMore, isPositive, timesApart } from '@/core/values/numbers'
import { sameUnit, unitOf } from '@/core/values/units'
import { baseUnitOf, isSameSize, type PackSize, PIECE, type ProductPack, packCost, packPrice } from './packs'
import type { Product } from './product'
import type { ProductInput } from './productInput'

/** What a pack sells for. Any other price of the same goods is nearer to that, or to what one piece costs. */
export type PricedPack = Required<Pick<ProductPack, 'per' | 'price'>>

/** Whether a price is nearer to that of one piece than to the pack's. */
export const isOfPiece = (price: MoneyAmount, pack: PricedPack): boolean =>
  price ** 2 * pack.per < pack.price ** 2

/** From so many pieces on, the price of a pack and that of one piece are hardly taken for each other. */
const TOLD_APART = 4

export const isPlainlyOfPiece = (price: MoneyAmount, pack: PricedPack): boolean =>
  pack.per >= TOLD_APART && price > 0 && isOfPiece(price, pack)

/** How many pieces a price is for: one, or all that the pack holds. */
export const piecesFor = (price: MoneyAmount, pack: PricedPack): number =>
  isOfPiece(price, pack) ? 1 : pack.per

/** Whether goods that were counted in a pack had been called pieces. What takes one of them had meant a piece. */
export const wereCalledPieces = (
  product: Pick<Product, 'unit'>,
  pack: Pick<PackSize, 'per'> | undefined,
): boolean => pack !== undefined && sameUnit(baseUnitOf(product), PIECE)

/** So many times as much, or as little, one may have cost on another day. */
const DAYS_APART = 2

/**
 * What a price is once the goods are counted in another pack, or in single units. One that was typed before its pack was chosen
 * may be that pack's already: so it is where it comes nearer to the price that is `known` of it. One that `isStored` may be of another
 * day, and has to come nearer still.
 */
export function priceInPack(
  price: MoneyAmount,
  from: PackSize | undefined,
  to: PackSize | undefined,
  known?: MoneyAmount,
  isStored = false,
): MoneyAmount {
  const [held, holds] = [from?.per ?? 1, to?.per ?? 1]
  const turned = (price * holds) / held
  if (!isPositive(known)) return turned
  // The prices of a small pack and its unit lie closer together than those of two days.
  const nearer = Math.min(DAYS_APART, Math.sqrt(timesApart(held, holds)))
  return timesApart(price, known) * (isStored ? nearer : Math.sqrt(nearer)) < timesApart(turned, known)
    ? price
    : turned
}

/** Of what they sell for, most goods cost about so much. */
export const COST_SHARE = 0.7

/** Whether what sells for this price may cost so much. Little sells far below its cost, or for more than three times that. */
export const mayCost = (cost: MoneyAmount, price: MoneyAmount): boolean =>
  cost > price * 0.3 && cost < price * 1.2

/**
 * The goods at the price of what they were counted in, of which one is so many units. Boxes that cost more than they sell for had been
 * priced by the metre already, unless that cost was too high: what is `typed` for one unit tells.
 */
export function pricedAsCounted(product: Product, units: number, typed?: MoneyAmount): Product {
  const { salePrice, wholesalePrice } = product
  const costPrice = Math.min(product.costPrice, typed ? typed * units : Infinity)
  const likely = costPrice / units / COST_SHARE
  const isOfUnit =
    salePrice > 0 &&
    salePrice < costPrice &&
    priceInPack(salePrice, { unit: '', per: units }, undefined, likely) === salePrice
  if (!isOfUnit) return product
  return {
    ...product,
    salePrice: salePrice * units,
    wholesalePrice: wholesalePrice && wholesalePrice * units,
  }
}

/**
 * Whether a figure may have been typed wrongly in place of the other: they are far apart, or just as far as one of these goods' packs is
 * from a piece.
 */
export const mayBeSlip = (one: number, other = 0, packs: Product['packs'] = NO_ROWS): boolean =>
  areFarApart(one, other) || packs.some(({ per }) => isSameSize(timesApart(one, other), timesApart(per, 1)))

type Priced = Pick<Product, 'unit' | 'packs' | 'costPrice' | 'salePrice'>

/** Whether one is sold for a small part of what it costs, as where the one is a kilo and the other a sack. */
export const isFarBelowCost = ({ costPrice = 0, salePrice = 0 }: Figures): boolean =>
  isFarMore(costPrice, salePrice)

/** What one of these has cost, or is likely to cost where no bill has told yet, or one that took a pack for a piece. */
export const likelyCost = (product: Priced, pack?: PackSize): MoneyAmount =>
  (!isFarBelowCost(product) && packCost(product, pack)) || packPrice(product, pack) * COST_SHARE

/** The unit for which he has typed the price of one `pack`, as far as what is `known` of the product's prices can tell. */
export function unitPriced(
  price: MoneyAmount,
  pack: PackSize | undefined,
  product: Priced,
  known: typeof likelyCost = likelyCost,
): PackSize | undefined {
  const timesOff = (of?: PackSize) => timesApart(price, known(product, of))
  const off = timesOff(pack)
  if (!Number.isFinite(off)) return undefined
  // The further it is from what one of these costs, the further it may be from what the other does.
  const within = Math.cbrt(off / DAYS_APART)
  const units = [{ unit: baseUnitOf(product), per: 1 }, ...(product.packs ?? NO_ROWS)]
  return units.sort((a, b) => timesOff(a) - timesOff(b)).find((unit) => timesOff(unit) < within)
}

/**
 * Whether a price is that of one of today's units, and not of one that was counted before, which is so many `units`. What one sells
 * for tells it better than its cost, which follows a bill that took one for the other.
 */
export function isOfUnitNow(price: MoneyAmount, units: number, product: Priced | undefined): boolean {
  if (!product) return false
  const known = isPositive(product.salePrice) ? packPrice : likelyCost
  return unitPriced(price, { unit: '', per: units }, product, known)?.per === 1
}

type Figures = Pick<ProductInput, 'salePrice' | 'costPrice' | 'wholesalePrice' | 'packs'>

/** Whether the figures speak of a pack, though they stand for a single piece. */
export function speaksOfPack({
  costPrice = 0,
  salePrice = 0,
  wholesalePrice = 0,
  packs = NO_ROWS,
}: Figures): boolean {
  const larger = packs.filter(({ per }) => Number(per) > 1)
  if (larger.length === 0 || salePrice <= 0) return false
  const isPackPrice = larger.some(({ per, price }) => {
    const [size, own] = [Number(per), price === undefined ? Infinity : Number(price)]
    return own <= salePrice || (costPrice > 0 && size >= TOLD_APART && salePrice >= costPrice * size)
  })
  return costPrice > salePrice || wholesalePrice > salePrice || isPackPrice
}

/** Whether it has the prices of a carton, where the other has those of a piece. What they have cost tells it first. */
export const isFarDearer = (product: Product, other: Product): boolean =>
  areFarApart(product.costPrice, other.costPrice)
    ? product.costPrice > other.costPrice
    : isFarMore(product.salePrice, other.salePrice)

/** No further apart, two prices are one that was rounded. */
const ROUNDED_BY = 1.02

/** By so much its figures have to be nearer to those of a pack than to those of a piece, unless both are just the pack's. */
const FAR_NEARER = 3

/** How many times as much, or as little, it costs and sells for as one such pack of the other, or as one piece. */
const timesOff = ({ costPrice, salePrice }: Product, other: Product, pack?: ProductPack): readonly number[] =>
  [[costPrice, packCost(other, pack)] as const, [salePrice, packPrice(other, pack)] as const].flatMap(
    (pair) => (pair.every(isPositive) ? timesApart(...pair) : NO_ROWS),
  )

/**
 * In which pack of the `other` goods a product seems to be counted, though its unit says nothing of it. Whoever has named its packs
 * knows what a piece is.
 */
export function packMeant(product: Product, other: Product): ProductPack | undefined {
  const isNamed = product.unit && !sameUnit(product.unit, baseUnitOf(other))
  if (isNamed || product.packs?.length) return undefined
  const off = (pack?: ProductPack) => timesOff(product, other, pack).reduce((all, times) => all * times, 1)
  const [nearest] = (other.packs ?? NO_ROWS).filter(({ per }) => per > 1).sort((a, b) => off(a) - off(b))
  if (!nearest) return undefined
  const figures = timesOff(product, other, nearest)
  const areIts = figures.length === 2 && figures.every((times) => times <= ROUNDED_BY)
  return off(nearest) * (areIts ? 1 : FAR_NEARER) < off() ? nearest : undefined
}

/**
 * Whether one of these may be a pack of the other goods, though no such pack is named, or some of its figures are those of a piece.
 * What is called a kilo may be a sack. Of two cartons, nothing tells.
 */
export function mayBePack(product: Product, other: Product): boolean {
  const unit = baseUnitOf(product)
  const isOfPieces = sameUnit(unit, baseUnitOf(other)) && unitOf(unit) !== null
  return isOfPieces && !product.packs?.length && isFarDearer(product, other)
}
