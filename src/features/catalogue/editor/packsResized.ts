/**
 * Goods of which a pack turns out to hold more than was said, or fewer. Five boxes of 20 that are boxes of 24 are 120 pieces, unless
 * he had counted the pieces: only he can tell.
 */
import { baseUnitOf, isSameSize, type PackSize, packPrice } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { isPartRow, type PackRow, proposing } from '@/core/catalogue/productForm'
import { NO_ROWS } from '@/core/records/lists'
import { sinceEmptied } from '@/core/stock/emptied'
import { growthOf, namesOf, timesAsDear } from '@/core/stock/packsNow'
import { countsAnew, isByHand, type StockMove, writtenAt } from '@/core/stock/stockMove'
import { inTrueSizes } from '@/core/stock/trueSizes'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundTo, sumOf } from '@/core/values/numbers'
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
  readonly isAsked: boolean
  readonly size?: SizeInDoubt
  /** What he may have there, where papers don't tell: none where that is plain. */
  readonly goods: readonly GoodsThere[]
  /** What all of it is worth where he has packs there. */
  readonly worth?: MoneyAmount
  /** What the shelf holds, once he has told. Of opened cartons, that is plain. */
  readonly shelf?: Pick<Product, 'stock' | 'costPrice'>
  /** The pack that he had counted, and no pieces. */
  readonly countedAs?: UnitName
}

const PLAIN: PacksResized = { goods: NO_ROWS, isAsked: false }

/** `known` are all of the product's moves, in its unit of today. */
export function packsResized(
  product: Product | undefined,
  { packs, countedBy, heldThen, stock: typed = '' }: ProductEdits,
  known: readonly StockMove[],
  closedThrough?: IsoDay,
): PacksResized {
  if (!product?.trackStock || !packs || product.serialized) return PLAIN
  const moved = inTrueSizes(known)
  const since = sinceEmptied(product.stock, moved, closedThrough)
  // Whoever has counted the shelf has seen its packs.
  const countedAt = since.reduce(
    (at, move) => (move.shelfCount && writtenAt(move) > at ? writtenAt(move) : at),
    '',
  )
  const moves = countedAt ? since.filter((move) => writtenAt(move) > countedAt) : since
  const resized = packs.flatMap((row) => {
    const was = product.packs?.find(({ unit }) => unit === row.stored?.unit)?.per ?? 0
    const per = parseQty(row.per)
    if (was <= 1 || per <= 1 || per === was || isPartRow(row)) return NO_ROWS
    return {
      unit: row.unit.trim(),
      per,
      was,
      names: namesOf({ unit: row.stored?.unit ?? '', per: was }, product.packs, moved),
    }
  })
  const [first] = resized
  if (!first) return { ...PLAIN, shelf: shelfOpened(product, packs, moves) }

  const packsNow = resized.flatMap(({ names, per, was }) => names.map((unit) => ({ unit, per, was })))
  const inPieces = {
    unit: baseUnitOf(product),
    per: 1,
    count: roundQty(product.stock + growthOf(moves, packsNow)),
  }
  // Whatever was typed or counted by hand may have been packs as well.
  const inPacks = resized.map(({ unit, per, was, names }) => {
    const singly = sumOf(moves.filter(isBeside(names, was)), ({ qty }) => qty)
    const came = roundQty(product.stock - singly)
    // What else is missing was taken out of the last one, or counted beside whole ones.
    const packs = countedAt ? Math.floor(roundQty(came / was)) : Math.ceil(roundQty(came / was))
    const pieces = came + packs * (per - was) + singly
    const count = Math.ceil(roundQty(pieces / per))
    return { unit, per, count, taken: roundQty(count * per - pieces) }
  })
  const others = inPacks.filter((each) => piecesOf(each) > 0 && piecesOf(each) !== inPieces.count)
  const isInDoubt = product.stock > 0 && others.length > 0
  const wasMoved = moved.some(({ pack }) => pack && packsNow.some(({ unit }) => sameUnit(unit, pack.unit)))
  if (!isInDoubt && !wasMoved) return PLAIN

  const { names: _names, ...pack } = first
  const isOther = !isInDoubt && inPieces.count !== product.stock
  const size = { ...pack, stock: isOther ? inPieces.count : undefined, heldThen }
  if (!heldThen) return { ...PLAIN, size, isAsked: heldThen === undefined }
  // Whoever types how many there are now has told it, also where none of these is true.
  const isTyped = isInDoubt && typed.trim() !== ''
  const offered = isInDoubt ? [inPieces, ...others] : NO_ROWS
  const goods = isTyped && !countedBy ? NO_ROWS : offered
  const chosen =
    offered.find(({ unit }) => unit === countedBy) ??
    offered.find((each) => isTyped && piecesOf(each) === parseQty(typed))
  const told = chosen ?? (isInDoubt && !isTyped ? undefined : inPieces)
  const costOf = ({ unit }: GoodsThere) => {
    const { per = 1, was = per } = resized.find((each) => each.unit === unit) ?? {}
    return roundTo(product.costPrice * timesAsDear(product, packsNow, moved, per / was), 6)
  }
  const [packed] = others
  const worth = packed && costOf(packed) * piecesOf(packed)
  if (!told) return { size, goods, worth, isAsked: true }
  return {
    size,
    goods,
    worth,
    isAsked: false,
    shelf: { stock: (isTyped && parseQty(typed)) || piecesOf(told), costPrice: costOf(told) },
    countedAs: told.per > 1 ? told.unit : undefined,
  }
}

const isCalled = ({ unit }: PackSize, names: readonly UnitName[]) =>
  names.some((name) => sameUnit(name, unit))

/** Whether goods came or went beside a pack: in another, or piece by piece. These are as many, whatever it holds. */
const isBeside = (names: readonly UnitName[], per: Quantity) => (move: StockMove) => {
  const { pack, reason, qty, mergeId, writeOff } = move
  if (pack) return !isCalled(pack, names)
  // Older moves of a bill know no pack.
  const mayBePacks = reason === 'purchase' && qty % per === 0
  return !mayBePacks && !mergeId && !countsAnew(move) && (writeOff !== undefined || !isByHand(move))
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
    // Stock is shown to the thousandth, and that speck is no part of another carton.
    const cartons = Math.ceil(stock - sumOf(sold, ({ qty }) => qty) - 0.001)
    const taken = Math.round((cartons - stock) / before)
    const isWhole = taken > 0 && isSameSize(cartons - taken * before, stock)
    const left = stock + taken * (before - now)
    if (isWhole && left > 0 && roundQty(now / before) !== 1) return { stock: left, costPrice }
  }
  return undefined
}

/** A box that was only said wrongly goes on costing what it did, unless he types a price. */
export const packsAtTheirPrice = (rows: readonly PackRow[], product: Product, decimals: number) =>
  rows.map((row) => {
    const { stored } = row
    const isResized = stored && !stored.price && !isPartRow(row) && parseQty(row.per) !== stored.per
    return isResized ? proposing(row, packPrice(product, stored), decimals) : row
  })
