/**
 * Goods of which a pack turns out to hold more than was said, or fewer. Five boxes of 20 that are boxes of 24 are 120 pieces, unless
 * he had counted the pieces: only he can tell.
 */
import { baseUnitOf, isSameSize, type PackSize, packPrice } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { isPartRow, type PackRow, proposing } from '@/core/catalogue/productForm'
import { NO_ROWS } from '@/core/records/lists'
import { growthOf, namesOf, shelfResized, timesAsDear } from '@/core/stock/packsNow'
import { type StockMove, writtenAt } from '@/core/stock/stockMove'
import { sumOf } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { type Quantity, roundQty, sameUnit, type UnitName } from '@/core/values/units'
import type { ProductEdits } from './productForm'

/** What may stand on the shelf: so many of a pack, of which each holds `per`. */
export type GoodsThere = PackSize & {
  readonly count: Quantity
  /** How many pieces were taken out of them. */
  readonly taken?: Quantity
}

export const piecesOf = ({ count, per, taken = 0 }: GoodsThere): Quantity => roundQty(count * per - taken)

/** A pack may have held as many all the time, though its bills say otherwise, or only does from now on. */
export type SizeInDoubt = PackSize & {
  readonly was: Quantity
  /** How many pieces there are in the first case, where it is not as many as the books hold. */
  readonly stock?: Quantity
  /** What he has told. */
  readonly heldThen?: boolean
}

type PacksResized = {
  /** None where that is plain. */
  readonly goods: readonly GoodsThere[]
  readonly isAsked: boolean
  readonly size?: SizeInDoubt
  /** What the shelf holds, once he has told that its packs have always been of that size. Of opened cartons, that is plain. */
  readonly shelf?: Pick<Product, 'stock' | 'costPrice'>
}

const PLAIN: PacksResized = { goods: NO_ROWS, isAsked: false }

/** `moved` are all of the product's moves, in its unit of today. */
export function packsResized(
  product: Product | undefined,
  { packs, countedBy, heldThen }: ProductEdits,
  moved: readonly StockMove[],
): PacksResized {
  if (!product?.trackStock || !packs || product.serialized) return PLAIN
  // Whoever has counted the shelf has seen its packs.
  const countedAt = moved.reduce(
    (at, move) => (move.shelfCount && writtenAt(move) > at ? writtenAt(move) : at),
    '',
  )
  const moves = countedAt ? moved.filter((move) => writtenAt(move) > countedAt) : moved
  const resized = packs.flatMap((row) => {
    const before = product.packs?.find(({ unit }) => unit === row.stored?.unit)?.per ?? 0
    const per = parseQty(row.per)
    if (before <= 1 || per <= 1 || per === before || isPartRow(row)) return NO_ROWS
    const names = namesOf({ unit: row.stored?.unit ?? '', per: before }, product.packs, moved)
    return { unit: row.unit.trim(), per, was: before, names }
  })
  if (resized.length === 0) return { ...PLAIN, shelf: shelfOpened(product, packs, moves) }

  const packsNow = resized.flatMap(({ names, per, was }) => names.map((unit) => ({ unit, per, was })))
  const shelfWith = (growth: Quantity) => shelfResized(product, growth, timesAsDear(product, packsNow, moved))
  const inDoubt = resized.find(({ names, was }) =>
    moved.some(({ pack }) => pack && isCalled(pack, names) && isSameSize(pack.per, was)),
  )
  const inPacks = resized.flatMap(({ unit, per, was, names }) => {
    const singly = sumOf(moves.filter(isBeside(names, was)), ({ qty }) => qty)
    const came = roundQty(product.stock - singly)
    // What else is missing was taken out of the last one.
    const pieces = came + Math.ceil(roundQty(came / was)) * (per - was) + singly
    const count = Math.ceil(roundQty(pieces / per))
    const pack = { unit, per, count, taken: roundQty(count * per - pieces) }
    return product.stock > 0 && came > 0 && pieces > 0 ? pack : NO_ROWS
  })
  const goods =
    inPacks.length > 0 ? [{ unit: baseUnitOf(product), per: 1, count: product.stock }, ...inPacks] : NO_ROWS
  const told = goods.find(({ unit }) => unit === countedBy)
  if (told && told.per > 1)
    return { goods, isAsked: false, shelf: shelfWith(roundQty(piecesOf(told) - product.stock)) }

  // Of as many pieces as the books hold, or of none that he could count, the size is still in doubt.
  const growth = product.stock > 0 ? 0 : growthOf(moves, packsNow)
  const isSizeAsked = told || (goods.length === 0 && (product.stock > 0 || growth !== 0))
  if (!inDoubt || !isSizeAsked) return { goods, isAsked: goods.length > 0 && !told }
  const { names: _names, ...pack } = inDoubt
  const stock = growth === 0 ? undefined : roundQty(product.stock + growth)
  return {
    goods,
    isAsked: heldThen === undefined,
    size: { ...pack, stock, heldThen },
    shelf: heldThen ? shelfWith(growth) : undefined,
  }
}

const isCalled = ({ unit }: PackSize, names: readonly UnitName[]) =>
  names.some((name) => sameUnit(name, unit))

/** Whether goods came or went beside a pack: in another, or piece by piece. These are as many, whatever it holds. */
const isBeside =
  (names: readonly UnitName[], per: Quantity) =>
  ({ pack, reason, qty, mergeId }: StockMove) => {
    if (pack) return !isCalled(pack, names)
    if (mergeId) return false
    return reason === 'sale' || reason === 'return' || (reason === 'purchase' && qty % per !== 0)
  }

/** Where cartons are counted, as many cans are missing from opened ones as before, however many they turn out to hold. */
function shelfOpened(
  { stock, costPrice, packs }: Product,
  rows: readonly PackRow[],
  moves: readonly StockMove[],
): PacksResized['shelf'] {
  for (const row of rows.filter(isPartRow)) {
    const before = packs?.find(({ unit }) => unit === row.stored?.unit)?.per ?? 1
    const now = 1 / parseQty(row.per)
    const names = namesOf({ unit: row.stored?.unit ?? '', per: before }, packs, moves)
    const sold = moves.filter(({ pack }) => pack && isCalled(pack, names))
    const cartons = Math.ceil(roundQty(stock - sumOf(sold, ({ qty }) => qty)))
    const taken = Math.round((cartons - stock) / before)
    const isWhole = taken > 0 && isSameSize(cartons - taken * before, stock)
    const left = cartons - taken * now
    if (isWhole && left > 0 && roundQty(now / before) !== 1)
      return shelfResized({ stock, costPrice }, left - stock)
  }
  return undefined
}

/** A box that was only said wrongly goes on costing what it did, unless he types a price. */
export const packsAtTheirPrice = (rows: readonly PackRow[], product: Product, decimals: number) =>
  rows.map((row) => {
    const isSame = !row.stored || row.stored.price || parseQty(row.per) === row.stored.per || isPartRow(row)
    return isSame || !row.stored ? row : proposing(row, packPrice(product, row.stored), decimals)
  })
