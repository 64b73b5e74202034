/**
 * Goods of which a pack turns out to hold more than was said, or fewer. Five boxes of 20 that are boxes of 24 are 120 pieces, unless
 * he had counted the pieces: only he can tell.
 */
import { baseUnitOf, cleanPacks, type PackSize, packOfCode } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { packsInput } from '@/core/catalogue/productForm'
import { NO_ROWS, rememberLast } from '@/core/records/lists'
import { type CorrectedShelf, shelfCorrected } from '@/core/stock/packsCorrected'
import { packsNowOf } from '@/core/stock/packsNow'
import { movesNow } from '@/core/stock/recounts'
import type { ResizedPack, StockMove } from '@/core/stock/stockMove'
import type { MoneyAmount } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'
import { type Quantity, roundQty } from '@/core/values/units'
import type { ProductEdits } from './productForm'

/** What may stand on the shelf: so many of a pack, of which each holds `per`. */
export type GoodsThere = PackSize & {
  readonly count: Quantity
  /** How many pieces were taken out of them. */
  readonly taken?: Quantity
}

export const piecesOf = ({ count, per, taken = 0 }: GoodsThere): Quantity => roundQty(count * per - taken)

/** So many pieces as packs, of which one may be open. */
export function goodsIn({ unit, per }: PackSize, pieces: Quantity): GoodsThere {
  const count = per > 1 ? Math.ceil(roundQty(pieces / per)) : pieces
  return { unit, per, count, taken: roundQty(count * per - pieces) }
}

/** A pack may have held as many all the time, though its bills say otherwise, or only does from now on. */
export type SizeInDoubt = PackSize & {
  readonly was: Quantity
  /** How many pieces there are in the first case, where it is not as many as the books hold. */
  readonly stock?: Quantity
  /** What he has told. */
  readonly heldThen?: boolean
}

type PacksResized = {
  readonly isAsked: boolean
  readonly size?: SizeInDoubt
  /** What he may have there, where papers don't tell: none where that is plain. */
  readonly goods: readonly GoodsThere[]
  /** What all of it is worth where he has packs there. */
  readonly worth?: MoneyAmount
  /** What the shelf holds, once he has told. Of opened cartons, that is plain. */
  readonly shelf?: CorrectedShelf & {
    /** How many pieces one turned out to be of those that he had counted. */
    readonly timesMore: number
  }
  /** Beside that: what the carton holds more of, or less. */
  readonly part?: ResizedPack
}

const PLAIN: PacksResized = { goods: NO_ROWS, isAsked: false }

/**
 * What the shelf is where he had counted pieces, and where any of the resized packs. Worked out once for the `sizes` as they are typed:
 * the form asks with every letter, also of a price.
 */
const shelvesRead = rememberLast((product: Product, sizes: string, own: readonly StockMove[]) => {
  const packs: readonly PackSize[] = JSON.parse(sizes)
  const known = movesNow(own, own)
  const packsNow = packsNowOf(product, { packs }, known)
  if (packsNow.length === 0) return undefined
  const readAs = ({ unit, per, was = per }: ResizedPack) => {
    const shelf = shelfCorrected(product, own, packsNow, per > 1 ? unit : undefined, Date.now())
    return { ...shelf, ...goodsIn({ unit, per }, shelf.stock), timesMore: per / was }
  }
  const resized = packsNow.filter(({ unit, per }) => per > 1 && packs.some((pack) => pack.unit === unit))
  const inPieces = readAs({ unit: baseUnitOf(product), per: 1 })
  const wasMoved = known.some(({ pack }) => pack && packOfCode(packsNow, { unit: pack.unit }))
  return {
    first: resized[0],
    part: packsNow[0],
    inPieces,
    inPacks: resized.map(readAs),
    // Packs that came with the product may have been counted in pieces since: there are as many, and they cost something else.
    wereThere: wasMoved || inPieces.ofFirst !== 0,
  }
})

/** `own` are all of the product's moves. */
export function packsResized(
  product: Product | undefined,
  { packs: rows, countedBy, heldThen, stock: typed = '' }: ProductEdits,
  own: readonly StockMove[],
): PacksResized {
  if (!product?.trackStock || !rows || product.serialized) return PLAIN
  const { stock: held } = product
  const packs = cleanPacks(packsInput(rows, 0), baseUnitOf(product)) ?? NO_ROWS
  const read = shelvesRead(product, JSON.stringify(packs.map(({ unit, per }) => ({ unit, per }))), own)
  if (!read) return PLAIN
  const { first, part, inPieces, inPacks, wereThere } = read
  // Of opened cartons, all is plain.
  if (!first) return { ...PLAIN, part, shelf: inPieces.growth === 0 ? undefined : inPieces }

  // Whatever was typed or counted by hand may have been packs as well.
  const all = [inPieces, ...inPacks.filter(({ stock }) => stock !== inPieces.stock)]
  // What was sold out still is. Of the rest there may be fewer than none: some sell goods before their bill is typed.
  const isSoldOut = held === 0 && all.some(({ stock }) => stock === 0)
  const possible = isSoldOut ? all.filter(({ stock }) => stock >= 0) : all
  const isInDoubt = possible.length > 1
  const plain = possible[0] ?? inPieces
  const { unit, per, was = per } = first
  if (!isInDoubt && !wereThere && plain.growth === 0) return PLAIN

  const size = {
    unit,
    per,
    was,
    stock: isInDoubt || plain.stock === held ? undefined : plain.stock,
    heldThen,
  }
  if (!heldThen) return { ...PLAIN, size, isAsked: heldThen === undefined }
  const goods = isInDoubt ? possible : NO_ROWS
  const packed = possible.find(({ per }) => per > 1)
  const worth = packed && packed.costPrice * packed.stock
  // Whoever types how many there are need not choose: that holds, and the likeliest is what comes nearest.
  const off = ({ stock }: typeof inPieces) => Math.abs(stock - parseQty(typed))
  const nearest = typed.trim() ? [...goods].sort((a, b) => off(a) - off(b))[0] : undefined
  const shelf = isInDoubt ? (goods.find((each) => each.unit === countedBy) ?? nearest) : plain
  return { size, goods, worth, isAsked: !shelf, shelf }
}
