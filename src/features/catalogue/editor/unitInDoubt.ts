/**
 * Goods that were entered before anybody said what a pack of them holds. Nothing tells whether five of them are boxes or pieces, and
 * five pieces at the price of a box would be a loss with each box that is sold.
 */
import { baseUnitOf, cleanPacks, PIECE, type ProductPack } from '@/core/catalogue/packs'
import { type Product, roundStock } from '@/core/catalogue/product'
import { type PackRow, packsInput } from '@/core/catalogue/productForm'
import type { ProductInput } from '@/core/catalogue/productInput'
import { NO_ROWS } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import { type MoneyAmount, parseMoney, toDecimalString, unitCostText } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { sameUnit, type UnitName, unitOf } from '@/core/values/units'
import type { ProductEdits } from './productForm'
import type { UnitAnswer } from './unitAnswer'

type UnitInDoubt = {
  /** The product as if its unit had always named what it was counted in. */
  readonly known: Product | undefined
  readonly edits: ProductEdits
  /** What it may have been counted in, the smallest first. None where that is plain. */
  readonly units: readonly ProductPack[]
  /** Once he has told. */
  readonly answer?: UnitAnswer
}

const isUnnamed = ({ unit }: Product) => !unit?.trim()

export function unitInDoubt(
  product: Product | undefined,
  typed: ProductEdits,
  decimals: number,
): UnitInDoubt {
  const edits = { ...typed.typedBefore, ...typed }
  const units = product ? unitsInDoubt(product, edits, decimals) : NO_ROWS
  const known =
    product && edits.isOfSacks && isUnnamed(product) && unitOf(edits.unit ?? '')
      ? { ...product, unit: SOME_PACK }
      : product
  const told = units.find(({ unit }) => unit === edits.countedBy)
  if (!product || !told) return { known, edits, units }
  const { unit: large, per } = told
  const { salePrice, wholesalePrice } = product
  const prices = {
    salePrice: packPriceOf(product, salePrice, per),
    wholesalePrice: wholesalePrice && packPriceOf(product, wholesalePrice, per),
  }
  const small = unitFrom(product, edits)
  return {
    known: { ...product, ...prices, unit: large },
    edits: { ...edits, ...inPieces(typed, told, product, decimals), unit: small },
    units,
    answer: { small, large, count: String(per) },
  }
}

/** Whether a figure is nearer to that of one piece than to the pack's. */
const isOfPiece = (figure: MoneyAmount, ofPack: MoneyAmount, per: number) => figure ** 2 * per < ofPack ** 2

/** One that is far below what the pack had cost is that of a piece already. */
const packPriceOf = ({ costPrice }: Product, price: MoneyAmount, per: number): MoneyAmount =>
  isOfPiece(price, costPrice, per) ? price * per : price

/** Only as it gets its first packs. */
function unitsInDoubt(product: Product, edits: ProductEdits, decimals: number): readonly ProductPack[] {
  const { stock, costPrice } = product
  const packs = cleanPacks(packsInput(edits.packs ?? NO_ROWS, decimals))
  const salePrice = edits.salePrice === undefined ? product.salePrice : parseMoney(edits.salePrice, decimals)
  const isKnown = stock !== 0 || costPrice > 0 || (salePrice > 0 && edits.salePrice === undefined)
  if (!packs || product.packs?.length || !isKnown) return NO_ROWS
  // Who had named a piece or a kilo may have thought of what he sells from now on.
  const mayBeMisnamed = unitOf(product.unit) !== null
  const isTold = edits.countedBy !== undefined
  const isMisnamed = mayBeMisnamed && (isTold || speaksOfPack({ costPrice, salePrice, packs }))
  // Whatever stands on a shelf is called that, a whole box too.
  const isAnyPiece = sameUnit(product.unit, PIECE) && stock > 0 && !product.serialized
  return isUnnamed(product) || isMisnamed || isAnyPiece
    ? [{ unit: unitFrom(product, edits), per: 1 }, ...packs]
    : NO_ROWS
}

const unitFrom = ({ unit: before }: Product, { unit = before }: ProductEdits) => baseUnitOf({ unit })

const FIGURES = ['salePrice', 'wholesalePrice', 'costPrice'] as const

/** What he had typed before he told what the goods were counted in: mostly it spoke of that, too. */
function inPieces(
  { typedBefore = {}, ...since }: ProductEdits,
  { unit: countedBy, per }: ProductPack,
  product: Product,
  decimals: number,
): ProductEdits {
  const anew = FIGURES.flatMap((field) => {
    const typed = typedBefore[field]
    if (!typed || since[field] !== undefined) return NO_ROWS
    const [figure, before] = [parseMoney(typed, decimals), product[field] || product.costPrice]
    return [[field, isOfPiece(figure, before, per) ? typed : unitCostText(figure / per, decimals)] as const]
  })
  // The pack goes on costing what it did.
  const typedPrice = parseMoney(typedBefore.salePrice, decimals)
  const isPackPrice = typedPrice > 0 && !isOfPiece(typedPrice, product.costPrice, per)
  const price = isPackPrice ? typedPrice : packPriceOf(product, product.salePrice, per)
  // That of a strip follows from the box: seven times the rounded price of one pill would be a little off.
  const hasPiecePrice = per === 1 || since.salePrice !== undefined || (typedPrice > 0 && !isPackPrice)
  const priced = (row: PackRow): PackRow => {
    const isPriced = row.price || parseQty(row.per) <= 1
    if (isPriced || (hasPiecePrice && row.unit.trim() !== countedBy)) return row
    return { ...row, price: toDecimalString(roundHalfUp((price * parseQty(row.per)) / per), decimals) }
  }
  const stock = parseQty(typedBefore.stock)
  // Nearly as many pieces as the packs hold are those, of which a few are gone.
  const isInPacks = product.stock <= 0 || stock < 0.75 * product.stock * per
  const isStockTold = since.stock === undefined && typedBefore.stock && isInPacks
  return {
    ...Object.fromEntries(anew),
    ...(isStockTold && { stock: String(roundStock(stock * per)) }),
    packs: since.packs?.map(priced),
  }
}

/** The packs as he has typed them: a price that only follows his answer goes on following it. */
export function typedPacks(
  rows: readonly PackRow[],
  shown: readonly PackRow[],
  typedBefore: readonly PackRow[] = NO_ROWS,
): readonly PackRow[] {
  const rowIn = (packs: readonly PackRow[], { key }: PackRow) => packs.find((pack) => pack.key === key)
  return rows.map((row) => {
    const before = rowIn(typedBefore, row)
    return before && row.price === rowIn(shown, row)?.price ? { ...row, price: before.price } : row
  })
}

/** The figures that stand there as he tells it first are kept as he typed them. */
export function toldUnit(edits: ProductEdits, countedBy: UnitName): ProductEdits {
  if (edits.typedBefore) return { ...edits, countedBy }
  const { salePrice, wholesalePrice, costPrice, stock, ...others } = edits
  return { ...others, countedBy, typedBefore: withoutAbsent({ salePrice, wholesalePrice, costPrice, stock }) }
}

const SOME_PACK = 'عبوة'

/** From so many times as much on, a figure speaks of another unit. */
const FAR_OFF = 3

/**
 * Whether goods without a unit that come by the kilo from now on had been sacks. Mostly they are only given a name, but not where one
 * had cost far more than a kilo is sold for, or where there are many times as many.
 */
export function mayBeOfSacks(product: Product | undefined, edits: ProductEdits, decimals: number): boolean {
  const { unit = '', salePrice = '', stock = '', isOfSacks } = edits
  if (!product || isOfSacks || !isUnnamed(product) || !unitOf(unit) || sameUnit(unit, PIECE)) return false
  const price = parseMoney(salePrice, decimals)
  const isCheaper = price > 0 && price * FAR_OFF <= product.costPrice
  return isCheaper || (product.stock > 0 && parseQty(stock) >= product.stock * FAR_OFF)
}

type Figures = Pick<ProductInput, 'salePrice' | 'costPrice' | 'packs'>

/** From so many pieces on, hardly anybody sells one for what the whole pack costs. */
const LARGE_PACK = 4

/** Whether the figures speak of a pack, though they stand for a single piece. */
export function speaksOfPack({ costPrice = 0, salePrice = 0, packs = NO_ROWS }: Figures): boolean {
  if (packs.length === 0 || salePrice <= 0) return false
  const isPackPrice = packs.some(({ per, price }) => {
    const [size, own] = [Number(per), price === undefined ? Infinity : Number(price)]
    return own <= salePrice || (costPrice > 0 && size >= LARGE_PACK && salePrice >= costPrice * size)
  })
  return costPrice > salePrice || isPackPrice
}

/** Whether one is sold for a small part of what it costs, as where the one is a kilo and the other a sack. */
export const isFarBelowCost = ({ costPrice = 0, salePrice = 0 }: Figures): boolean =>
  salePrice > 0 && costPrice >= salePrice * FAR_OFF
