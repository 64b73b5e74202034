/**
 * Goods that were entered before anybody said what a pack of them holds. Nothing tells whether five of them are boxes or pieces, and
 * five pieces at the price of a box would be a loss with each box that is sold.
 */
import { baseUnitOf, cleanPacks, type PackSize, PIECE } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { packsInput } from '@/core/catalogue/productForm'
import type { ProductInput } from '@/core/catalogue/productInput'
import { NO_ROWS } from '@/core/records/lists'
import { parseMoney } from '@/core/values/money'
import { sameUnit, unitOf } from '@/core/values/units'
import type { ProductEdits } from './productForm'
import type { UnitAnswer } from './unitAnswer'

export type UnitInDoubt = {
  /** The product as if its unit had always named what it was counted in. */
  readonly known: Product | undefined
  readonly edits: ProductEdits
  /** What it may have been counted in, the smallest first. None where that is plain. */
  readonly units: readonly PackSize[]
  /** Once he has told. */
  readonly answer?: UnitAnswer
}

const isUnnamed = ({ unit }: Product) => !unit?.trim()

export function unitInDoubt(
  product: Product | undefined,
  edits: ProductEdits,
  decimals: number,
): UnitInDoubt {
  const units = product ? unitsInDoubt(product, edits, decimals) : NO_ROWS
  if (!product || units.length === 0)
    return { known: product && asSacks(product, edits, decimals), edits, units }
  const told = units.find(({ unit }) => unit === edits.countedBy)
  if (!told) return { known: product, edits, units }
  const [{ unit: small } = told] = units
  return {
    known: { ...product, unit: told.unit },
    edits: { ...edits, unit: small },
    units,
    answer: { small, large: told.unit, count: String(told.per) },
  }
}

/** Only as it gets its first packs. */
function unitsInDoubt(product: Product, edits: ProductEdits, decimals: number): readonly PackSize[] {
  const { stock, costPrice, salePrice, packs } = product
  const typed = cleanPacks(packsInput(edits.packs ?? NO_ROWS, decimals))
  const isKnown = stock !== 0 || costPrice > 0 || (salePrice > 0 && edits.salePrice === undefined)
  if (!typed || packs?.length || !isKnown || !isUnnamed(product)) return NO_ROWS
  return [{ unit: baseUnitOf(edits), per: 1 }, ...typed]
}

const SOME_PACK = 'عبوة'

/**
 * Goods without a unit are mostly said to come by the kilo because they always did, but not where one had cost more than a kilo
 * is sold for.
 */
function asSacks(product: Product, { unit = '', salePrice = '' }: ProductEdits, decimals: number): Product {
  const isMeasured = unitOf(unit) && !sameUnit(unit, PIECE)
  const price = parseMoney(salePrice, decimals)
  const isOfSack = isUnnamed(product) && isMeasured && price > 0 && price < product.costPrice
  return isOfSack ? { ...product, unit: SOME_PACK } : product
}

/** Whether the figures of a new product speak of a pack, though they stand for a single piece. */
export function speaksOfPack({ costPrice = 0, salePrice = 0, packs = NO_ROWS }: ProductInput): boolean {
  const isDearer =
    costPrice > salePrice || packs.some(({ price }) => price !== undefined && Number(price) <= salePrice)
  return packs.length > 0 && salePrice > 0 && isDearer
}
