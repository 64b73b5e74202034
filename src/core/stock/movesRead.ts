/**
 * What a product's moves say once its packs turn out to hold more than had been said, or fewer. Most name their pack, and the replay
 * knows what it truly holds. Of the others he tells whether they had been pieces or packs, and they are written as if typed so.
 */
import { areWhole, isSameSize, type PackSize, packOfCode } from '@/core/catalogue/packs'
import { roundStock } from '@/core/catalogue/product'
import { addTo, byId, NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { exactQty, type Quantity, roundQty, type UnitName } from '@/core/values/units'
import { countThatFound, hadNotArrived, isCount } from './lateMoves'
import { gainsOf, inTheirPack, movesNow, unitsNow } from './recounts'
import {
  type CountedPack,
  countsAnew,
  hadPartIn,
  isFirstQuantity,
  isLookAtShelf,
  type ResizedPack,
  type ShelfCount,
  type StockMove,
  writtenAt,
} from './stockMove'
import { inTrueSizes } from './trueSizes'

type Whole = Pick<StockMove, 'packsNow' | 'arrivedThen'>

type Reading = {
  /** What the books hold by now. */
  readonly stock?: Quantity
  /** The pack that he had counted wherever nothing tells, and no pieces. */
  readonly countedAs?: UnitName
  /** What one of the first goods has cost, as the product says. */
  readonly firstCost?: MoneyAmount
  /** In what they were counted, where that is a pack by now. */
  readonly firstPack?: PackSize
  /** Whether a move stays as it was written, as those of a closed month do. */
  readonly isFixed?: (move: StockMove) => boolean
}

export type MovesRead = {
  /** What truly stands there, and how many pieces more that is than the books had said. */
  readonly stock: Quantity
  readonly growth: Quantity
  /** What came with their product, and how many more that is: no move tells of these. */
  readonly first: Quantity
  readonly ofFirst: Quantity
  /** The same moves, as they are to be written. */
  readonly moves: readonly StockMove[]
}

/** What stands somewhere by the books, and how many more pieces that truly is. */
type Held = { qty: Quantity; more: Quantity }

/** `whole` says what the packs hold, and `own` are all other moves of its product. */
export function movesRead(whole: Whole, own: readonly StockMove[], reading: Reading): MovesRead {
  const read = readAs(whole, own, reading)
  const { first } = read
  const pack = whole.packsNow?.find(({ was = 1 }) => was > 1 && first > 0 && areWhole(first, was))
  if (reading.countedAs || reading.firstPack || !pack) return read
  // Boxes may have come with the product, though their pieces were counted since: then fewer were lost, or found.
  const inPacks = readAs(whole, own, { ...reading, firstAs: pack })
  return foundIn(inPacks) < foundIn(read) ? inPacks : read
}

const foundIn = ({ moves }: MovesRead) =>
  sumOf(moves, (move) => (isLook(move) || isFirstTyped(move) ? Math.abs(move.qty) : 0))

function readAs(
  { packsNow = NO_ROWS, arrivedThen }: Whole,
  own: readonly StockMove[],
  {
    stock = 0,
    countedAs,
    firstAs,
    firstCost = 0,
    firstPack,
    isFixed = () => false,
  }: Reading & { readonly firstAs?: ResizedPack },
): MovesRead {
  // Where cartons are counted, what is missing of a whole one was taken out piece by piece.
  const piece = packsNow.find(({ per }) => per < 1)
  const pack = countedAs ? packOfCode(packsNow, { unit: countedAs }) : piece
  // What was counted in an older unit is of that one, which is a pack by now.
  const stored = own.map((move) => (isCount(move) ? inTheirPack(move, own) : move))
  const asStored = new Set(stored)
  const resizes = own.filter((move) => move.packsNow).sort(asTold)
  const line = movesNow(inTrueSizes(stored), stored)
    .filter(({ untoldSince }) => !untoldSince)
    .map((move) => (move.evensOut ? sizedSince(move, resizes) : move))
    .sort(asTold)
  const first = roundStock(stock - sumOf(line, ({ qty }) => qty))
  const packOfFirst = firstAs ?? pack
  const firstLikely = packOfFirst ? packsThere(first, packOfFirst) : NO_ROWS
  const firstTold = firstPack && [{ ...firstPack, count: first / firstPack.per }]
  const ofFirst = beyondIn(firstTold ?? firstLikely, packsNow)
  const timesAsDear = ofFirst === 0 ? 1 : first / (first + ofFirst)
  const shelf: Held = { qty: first, more: ofFirst }
  const batches = new Map<RecordId, Held>()
  /** By the product that they named before a merge: until then they stood elsewhere. */
  const apart = new Map<RecordId | undefined, Held>()
  // What an earlier correction has told stays.
  const toldUntil = resizes.map(writtenAt).at(-1) ?? ''
  const isLate = lateIn(line, arrivedThen)
  const merges = own.filter(({ mergeId }) => mergeId)
  const bills = line.filter((move) => move.purchaseId && asStored.has(move))
  const { read, madeUpFor, moreBy } = foundBefore(bills, stored, packsNow, isFixed)
  /** What the counts of a shelf have found more. After a merge it is another one. */
  const found = new Map<string, Quantity>()

  for (const move of line) {
    const { batchId, shelfCount, writeOff } = move
    const batch = (batchId && batches.get(batchId)) || { qty: 0, more: 0 }
    if (batchId) batches.set(batchId, batch)
    const part = apart.get(move.mergedFrom) ?? { qty: 0, more: 0 }
    apart.set(move.mergedFrom, part)
    const places = batchId ? [shelf, part, batch] : [shelf, part]
    for (const place of places) place.qty = exactQty(place.qty + move.qty)
    const emptied = places.find(({ qty }) => roundStock(qty) === 0)
    // It speaks of today's unit, and of no pack.
    const isUntold = asStored.has(move) && !move.pack
    const isOpen = isUntold && !isFixed(move)

    let now = move
    let counted: readonly CountedPack[] | undefined
    // Typed over first goods, it was of pieces where it takes off just what the packs never held, or no whole packs.
    const isJustMore = exactQty(move.qty - shelf.more) === 0
    const isInPieces = isFirstTyped(move) && (isJustMore || inWholePacks(move, pack) === move)
    if (isOpen && (isLook(move) || isInPieces)) {
      // He has seen what was truly there, whatever the books had said.
      const elsewhere = [...apart].flatMap(([mergedFrom, held]) =>
        isApart({ mergedFrom }, move, merges) ? held : NO_ROWS,
      )
      const there = shelf.qty - sumOf(elsewhere, ({ qty }) => qty)
      const countedIn = isInPieces ? piece : pack
      counted = shelfCount?.counted ?? (countedIn ? packsThere(there, countedIn, shelfCount) : NO_ROWS)
      const more = shelf.more - sumOf(elsewhere, (held) => held.more)
      const seen = withMore(move, beyondIn(counted, packsNow) - more)
      now = isInPieces ? asDear(seen, move, firstCost, timesAsDear) : withWorth(seen, move, firstCost)
    } else if (isOpen && writeOff && emptied) {
      // Nothing is left of what was thrown away to the last piece.
      now = withMore(move, -emptied.more)
    } else if (isUntold && mayBePacks(move) && writtenAt(move) > toldUntil) {
      now = inWholePacks(move, pack)
    }
    const back = move.unitsBack && byId(own).get(move.id)
    const beyond = back ? beyondBack(back, own, packsNow) : beyondOf(now, packsNow)
    const more = now.qty - move.qty + (isLate(move) ? 0 : beyond)
    for (const place of places) place.more = exactQty(place.more + more)
    if (isOpen && shelfCount) {
      const { at, shelf: counting, due, found: difference } = shelfCount
      addTo(found, counting, more)
      const dueNow = exactQty(due + (found.get(counting) ?? 0) - moreBy(at))
      const figures = { due: dueNow, found: exactQty(difference + more) }
      const sized = counted?.map((each) => ({ ...each, per: sizeNow(each, packsNow) }))
      const told = (shelfCount.counted ?? countedAs) && sized ? { counted: sized } : undefined
      now = { ...now, shelfCount: { ...shelfCount, ...figures, ...told } }
    }
    if (isUntold) read.set(move, now)
  }
  /** A pack of first goods has cost what it did. */
  function atFirstCost(move: StockMove): StockMove {
    const { pack } = inTheirPack(move, own)
    const units = unitsNow(move, own)
    const size = pack && { ...pack, per: pack.per * units }
    if (!firstCost || !size || !isFirstQuantity(move) || sizeNow(size, packsNow) === size.per) return move
    return { unitCost: firstCost * units, ...move }
  }
  return {
    stock: exactQty(shelf.qty + shelf.more),
    growth: shelf.more,
    first,
    ofFirst,
    moves: stored.map((move) => atFirstCost(withMore(read.get(move) ?? move, madeUpFor.get(move) ?? 0))),
  }
}

/** Bills whose goods a count had found before they came, in today's sizes. By as much as they change, the count `madeUpFor` them. */
function foundBefore(
  bills: readonly StockMove[],
  stored: readonly StockMove[],
  packsNow: readonly ResizedPack[],
  isFixed: (move: StockMove) => boolean,
) {
  const read = new Map<StockMove, StockMove>()
  const madeUpFor = new Map<StockMove, Quantity>()
  for (const bill of bills) {
    const count = countThatFound(bill, stored)
    if (!count || isFixed(bill) || isFixed(count)) continue
    const now = inSizeNow(bill, packsNow)
    addTo(madeUpFor, count, bill.qty - now.qty)
    read.set(bill, now)
  }
  const resized = [...read]
  /** How many pieces more the books had of them by then. */
  const moreBy = (at: IsoTime) =>
    sumOf(resized, ([bill, now]) => (writtenAt(bill) <= at ? now.qty - bill.qty : 0))
  return { read, madeUpFor, moreBy }
}

/** Whether these goods were another product's when somebody looked at the shelf, and are one with it only since. */
const isApart = (
  goods: Pick<StockMove, 'mergedFrom'>,
  look: StockMove,
  merges: readonly StockMove[],
): boolean =>
  goods.mergedFrom !== look.mergedFrom &&
  !merges.some((merge) => writtenAt(merge) <= writtenAt(look) && hadPartIn(merge, goods))

/** What the books had not heard of by then. Of two moves that cancel each other out, only one may have come later. */
function lateIn(line: readonly StockMove[], then: StockMove['arrivedThen']): (move: StockMove) => boolean {
  if (!then) return () => false
  const areChangesLate = line.some((move) => move.evensOut && hadNotArrived(then, move))
  return (move) => hadNotArrived(then, move) || (areChangesLate && move.evensOut === true)
}

/** The order in which the books heard of them. What a count had found was there by then. */
function asTold(a: StockMove, b: StockMove): number {
  const at = (move: StockMove) => move.shelfCount?.at ?? move.foundAt ?? writtenAt(move)
  return compareText(at(a), at(b)) || Number(isCount(a)) - Number(isCount(b))
}

const withMore = (move: StockMove, more: Quantity): StockMove =>
  exactQty(more) === 0 ? move : { ...move, qty: exactQty(move.qty + more) }

/** What came with its product brings as much more to the books as there was more of it, where no opening figure stands for that. */
function withWorth(
  now: StockMove,
  { qty, broughtIn, ofOpening }: StockMove,
  firstCost: MoneyAmount,
): StockMove {
  const more = now.qty - qty
  if (!broughtIn || more === 0) return now
  const { unitCost = firstCost } = now
  return {
    ...now,
    broughtIn: broughtIn + roundHalfUp(more * unitCost),
    ofOpening: ofOpening && ofOpening + roundHalfUp(more * (unitCost - firstCost)),
  }
}

/** What was typed over first goods is worth what these are: once their boxes hold fewer, a piece is so many `times` as dear. */
function asDear(now: StockMove, move: StockMove, firstCost: MoneyAmount, times: number): StockMove {
  const { unitCost, broughtIn, ofOpening = 0 } = move
  const worth = move.qty * firstCost + ofOpening
  const worthNow = (worth / move.qty) * now.qty * times
  return withoutAbsent({
    ...now,
    unitCost: unitCost && unitCost * times,
    broughtIn: broughtIn && broughtIn + roundHalfUp(worthNow - worth),
    ofOpening: roundHalfUp(worthNow - now.qty * firstCost) || undefined,
  })
}

const sizeNow = ({ unit, per }: PackSize, packsNow: readonly ResizedPack[]): Quantity => {
  const resized = packOfCode(packsNow, { unit })
  return resized?.was && isSameSize(resized.was, per) ? resized.per : per
}

/** As its bill would say it by now. */
function inSizeNow(move: StockMove, packsNow: readonly ResizedPack[]): StockMove {
  const { pack, qty, unitCost } = move
  if (!pack) return move
  const per = sizeNow(pack, packsNow)
  const times = per / pack.per
  return {
    ...move,
    qty: exactQty(qty * times),
    unitCost: unitCost && unitCost / times,
    pack: { ...pack, per },
  }
}

/** What tells counts of a change stays as it was written. This is what the shelf had gained or lost by it, as corrected until now. */
const sizedSince = (move: StockMove, resizes: readonly StockMove[]): StockMove =>
  resizes
    .filter((resize) => writtenAt(resize) > writtenAt(move))
    .reduce((sized, { packsNow = NO_ROWS }) => inSizeNow(sized, packsNow), move)

/** How many pieces more goods are that name their pack. */
const beyondOf = ({ pack, qty, foundAt, mergeId }: StockMove, packsNow: readonly ResizedPack[]): Quantity =>
  pack && !foundAt && !mergeId ? qty * (sizeNow(pack, packsNow) / pack.per - 1) : 0

/** The same for a box that came back as it was sold, when it was known already to hold more than its move says. */
function beyondBack(move: StockMove, own: readonly StockMove[], packsNow: readonly ResizedPack[]): Quantity {
  const { pack, qty } = inTheirPack(move, own)
  if (!pack) return 0
  const truly = qty + sumOf(gainsOf(move, own), ({ beyond }) => beyond)
  return beyondOf({ ...move, qty: truly, pack: { ...pack, per: (pack.per * truly) / qty } }, packsNow)
}

const beyondIn = (counted: readonly CountedPack[], packsNow: readonly ResizedPack[]): Quantity =>
  sumOf(counted, (pack) => pack.count * (sizeNow(pack, packsNow) - pack.per))

/**
 * The packs that somebody had there who typed as many pieces. Beside whole ones he counts the others singly. Otherwise these were taken
 * out of the last, as they are of an opened carton where cartons are counted.
 */
function packsThere(
  qty: Quantity,
  { unit, per, was = per }: ResizedPack,
  count?: ShelfCount,
): readonly CountedPack[] {
  if (qty <= 0) return NO_ROWS
  const packs = roundQty(qty / was)
  if (was > 1) return [{ unit, per: was, count: count ? Math.floor(packs) : Math.ceil(packs) }]
  const missing = Math.ceil(roundStock(qty)) - qty
  const taken = Math.round(missing / was)
  return taken > 0 && isSameSize(taken * was, missing) ? [{ unit, per: was, count: -taken }] : NO_ROWS
}

/** Goods that are as many pieces as whole packs hold had been those, where he says so. */
function inWholePacks(move: StockMove, pack: ResizedPack | undefined): StockMove {
  const { unit = '', was = 1 } = pack ?? {}
  return was > 1 && areWhole(move.qty, was) ? { ...move, pack: { unit, per: was } } : move
}

/** A quantity of the whole shelf, typed or counted. A count that agreed with the books had taken packs for what they did. */
const isLook = (move: StockMove) =>
  isCount(move) ? move.shelfCount.found !== 0 : isLookAtShelf(move) && !isOfGoods(move) && !move.mergeId

/** The first quantity of a product, or another that was typed over it by somebody who saw what was there. */
const isFirstTyped = (move: StockMove) =>
  move.broughtIn !== undefined && move.qty !== 0 && isLookAtShelf(move) && !isCount(move) && !move.mergeId

/** Bought, made or there from the first day, though its quantity was typed by hand. */
const isOfGoods = ({ boughtBy, productionId, broughtIn }: StockMove) =>
  Boolean(boughtBy ?? productionId) || broughtIn !== undefined

/** Whether goods may have been packs, though their move speaks of pieces. A recipe does for certain. */
const mayBePacks = (move: StockMove) =>
  (move.reason === 'purchase' || Boolean(move.writeOff) || (isOfGoods(move) && !isIngredient(move))) &&
  move.qty !== 0 &&
  !move.mergeId &&
  !countsAnew(move)

const isIngredient = ({ productionId, qty }: StockMove) => productionId !== undefined && qty < 0
