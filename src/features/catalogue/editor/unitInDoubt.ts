/**
 * Goods that were entered before anybody said what a pack of them holds. Nothing tells whether five of them are boxes or pieces, and
 * five pieces at the price of a box would be a loss with each box that is sold. Of a new product, he is asked the same of what he has
 * just typed.
 */
import { baseUnitOf, PIECE } from '@/core/catalogue/packs'
import { type PricedPack, speaksOfPack } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import type { PackRow } from '@/core/catalogue/productForm'
import { NO_ROWS } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import { type MoneyAmount, parseMoney } from '@/core/values/money'
import { isFarMore } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { sameUnit, type UnitName, unitOf } from '@/core/values/units'
import type { GoodsThere } from './packsResized'
import { costTyped, type Goods, inPieces, piecesPriced, priceTyped } from './piecesTold'
import { type ProductEdits, packsTyped } from './productForm'
import type { UnitAnswer } from './unitAnswer'

export type UnitInDoubt = {
  /** The product as if its unit had always named what it was counted in. */
  readonly known: Product | undefined
  readonly edits: ProductEdits
  /** What it may have been counted in, the smallest first. None where that is plain. */
  readonly units: readonly GoodsThere[]
  readonly isAsked: boolean
  /** Once he has told of a stored product. */
  readonly answer?: UnitAnswer
  /** The price that he had typed, where it may be that of a piece or that of the pack. */
  readonly price?: PriceInDoubt
  /** Where he had priced something else than he counted: that pack, or the one of which he had priced a piece. */
  readonly pricedPack?: PricedPack
}

export type PriceInDoubt = {
  readonly amount: MoneyAmount
  /** Of goods without a price, it is their cost. */
  readonly isCost: boolean
  readonly units: readonly UnitName[]
  /** Which of them it is, once he has said so. */
  readonly of?: UnitName
}

const isUnnamed = ({ unit }: Goods) => !unit?.trim()

export function unitInDoubt(
  product: Product | undefined,
  typed: ProductEdits,
  decimals: number,
  seesCost: boolean,
): UnitInDoubt {
  const edits = { ...typed.typedBefore, ...typed }
  const before = product ?? NEW
  // What he is asked must not tell him a cost that he may not see.
  const seen = product && !seesCost ? { ...product, costPrice: 0 } : before
  const units = unitsInDoubt(seen, edits, decimals)
  const isOfSacks = product && edits.isOfSacks && isMeasuredNow(product, edits)
  const known = isOfSacks ? { ...product, unit: SOME_PACK } : product
  const told = units.find(({ unit }) => unit === edits.countedBy)
  if (!told) return { known, edits, units, isAsked: units.length > 0 }
  const { unit: large, per } = told
  const small = unitFrom(before, edits)
  // Without goods, he was asked of the price alone.
  const isRetyped = product && Boolean(typed.typedBefore?.salePrice)
  const evident = told.count > 0 || isRetyped ? piecesPriced(seen, typed, told, decimals) : per
  // Who had counted pieces mostly had priced one, too.
  const pricedBy = typed.pricedBy ?? (per === 1 ? small : undefined)
  const of = units.find(({ unit }) => unit === pricedBy)
  const salePrice = priceTyped(before, typed, decimals)
  const price =
    evident === undefined
      ? {
          amount: salePrice || costTyped(before, typed, decimals),
          isCost: salePrice === 0,
          units: units.map(({ unit }) => unit),
          of: of?.unit,
        }
      : undefined
  const priced = evident ?? of?.per
  if (priced === undefined) return { known, edits, units, isAsked: true, price }
  const pieces = inPieces(typed, { ...told, priced }, before, decimals)
  const size = priced === 1 ? per : priced
  return {
    // One that only gets its name is the same unit.
    known: product && { ...product, ...pieces.pricesBefore, unit: per > 1 ? large : product.unit },
    edits: withCodePriced(
      { ...edits, ...pieces.edits, unit: small },
      typed.barcode === undefined ? (typed.typedBefore?.barcode ?? product?.barcode) : undefined,
      units.find((each) => each.per === priced && priced > 1),
    ),
    units,
    isAsked: false,
    answer: product && { small, large, count: String(per) },
    price,
    pricedPack: priced === per ? undefined : { per: size, price: (salePrice * size) / priced },
  }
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

/** Only as it gets its first packs. */
function unitsInDoubt(product: Goods, edits: ProductEdits, decimals: number): readonly GoodsThere[] {
  const { costPrice } = product
  const unit = unitFrom(product, edits)
  const packs = packsTyped({ ...edits, unit }, decimals).filter(({ per }) => per > 1)
  const isFirst = packs.length > 0 && !product.packs?.length
  const isNumbered = edits.serialized || product.serialized

  const salePrice = edits.salePrice === undefined ? product.salePrice : parseMoney(edits.salePrice, decimals)
  // A quantity that isn't followed says nothing.
  const isCounted = edits.trackStock ?? product.trackStock ?? true
  const [stock, typedStock] = isCounted ? [product.stock, (edits.typedBefore ?? edits).stock] : [0]
  // An empty shelf holds what he types.
  const count = Math.max(0, stock) || parseQty(typedStock)
  const isPriced = salePrice > 0 && edits.salePrice === undefined
  const isTold = edits.countedBy !== undefined
  // A price may be that of the pack, unless that has one of its own.
  const isOfEither = salePrice > 0 && packs.every(({ price }) => price === undefined)
  const isNewInDoubt = product === NEW && (count > 0 || isOfEither || isTold)
  const isKnown = stock !== 0 || costPrice > 0 || isPriced || isNewInDoubt

  const mayBeOfPack = count > 0 || isTold || isOfEither || speaksOfPack({ costPrice, salePrice, packs })
  // Who opens his cartons is asked how many pieces they hold.
  const isOpened = unitOf(product.unit) === null && !sameUnit(product.unit, unit)
  const isInDoubt = isUnnamed(product) || (mayBeOfPack && !isOpened)
  // Pieces were sold out of cartons that a bill calls pieces: neither answer is true of both, and that bill has to be put right.
  const isOfBoth = stock < 0 && isFarMore(costPrice, product.salePrice)
  if (!isFirst || isNumbered || !isKnown || !isInDoubt || isOfBoth) return NO_ROWS
  return [{ unit, per: 1 }, ...packs].map((each) => ({ ...each, count }))
}

const unitFrom = ({ unit: before }: Goods, { unit = before }: ProductEdits) => baseUnitOf({ unit })

/** The figures that stand there as he tells it first are kept as he typed them. */
export function toldUnit(edits: ProductEdits, countedBy: UnitName): ProductEdits {
  if (edits.typedBefore) return { ...edits, countedBy }
  const { salePrice, wholesalePrice, costPrice, stock, lowStockAt, barcode, ...others } = edits
  const typedBefore = withoutAbsent({ salePrice, wholesalePrice, costPrice, stock, lowStockAt, barcode })
  return { ...others, countedBy, typedBefore }
}

const SOME_PACK = 'عبوة'

const isMeasuredNow = (product: Goods, { unit = '' }: ProductEdits) =>
  isUnnamed(product) && Boolean(unitOf(unit)) && !sameUnit(unit, PIECE)

/**
 * Whether goods without a unit that come by the kilo from now on had been sacks. Mostly they are only given a name, but not where one
 * had cost far more than a kilo is sold for, or where there are many times as many.
 */
export function mayBeOfSacks(
  product: Product | undefined,
  edits: ProductEdits,
  decimals: number,
  seesCost: boolean,
): boolean {
  const { salePrice = '', stock = '', isOfSacks } = edits
  if (!product || isOfSacks || !isMeasuredNow(product, edits)) return false
  const price = parseMoney(salePrice, decimals)
  const isCheaper = seesCost && isFarMore(product.costPrice, price)
  return isCheaper || isFarMore(parseQty(stock), product.stock)
}
