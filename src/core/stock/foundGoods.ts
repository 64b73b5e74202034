/**
 * Goods that were on the shelf when somebody counted it or typed what was there, though nobody had typed their bill yet. Once
 * that is in the books, the shelf stays as it was found.
 */
import type { Product } from '@/core/catalogue/product'
import type { Purchase, PurchaseItem } from '@/core/purchases/purchase'
import { NO_ROWS, perList, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay, type IsoTime, isoDay, isoTime, laterDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, roundHalfUp, roundTo, sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { anchorOf } from './costAnchor'
import {
  arrivedBy,
  type CountMove,
  correctedIn,
  countMoment,
  countThatFound,
  isCount,
  isOnShelfOf,
  shelfOf,
} from './lateMoves'
import { firstIdOf, isTypedFor } from './merge/mergedLine'
import { anchorApart, mergedBack, movesBeside } from './merge/shelvesApart'
import { recountsOf, typedCostFor, unitSinceOf, unitsNow } from './recounts'
import {
  type CountMoment,
  cameBy,
  firstMoveId,
  isLookAtShelf,
  isOfMerge,
  isToldCost,
  movesGoods,
  movesOfProduct,
  type StockMove,
  toldId,
  writtenAt,
} from './stockMove'
import {
  averageCost,
  type CostAnchor,
  type CostedMove,
  exceeds,
  hasOwnCost,
  inOrder,
  movesBefore,
  recountsAfter,
  unitsThen,
} from './valuation'

type Bill = Pick<Purchase, 'id' | 'date' | 'createdAt'>

type BilledGoods = {
  readonly product: Product
  readonly qty: Quantity
  readonly foundAt?: IsoTime
  /** Of devices: by when they had stood on the shelf, as far as their numbers tell, or `null` where others had. */
  readonly thereBy?: IsoTime | null
}

type Look = {
  readonly id: RecordId
  /** How many more there were than the books had, or how many had come with their product. */
  readonly qty: Quantity
  readonly unitCost: MoneyAmount
  readonly date: IsoDay
  readonly at: IsoTime
  /** These came with their product. */
  readonly isFirst: boolean
  /** Not typed by hand, which may tell of what came after a bill of the same day. */
  readonly isCount?: true
  /** How many more than the books had, whatever papers have made up for since. */
  readonly found?: Quantity
  /** Its figures stay as they are. What is learnt since goes into the books after it. */
  readonly isClosed?: true
  /** Where it is told again in the unit that came after: how it was told in each unit before. Nobody has looked again for that. */
  readonly toldBefore?: readonly Pick<Look, 'id' | 'at' | 'unitCost'>[]
}

/** How long after its goods a bill may come: one that was forgotten when the month was closed, or that the supplier had yet to write. */
export const ASKED_FOR_DAYS = 31

export type FoundGoods = Pick<Look, 'qty' | 'date' | 'at'> & {
  /**
   * They make up for most of what the bill brings: a few may have been lost or sold by then. Before the first look at the shelf, any
   * number may. Undefined where only he can know: others may have come since, in about the same number.
   */
  readonly isLikely: boolean | undefined
  /** The shelf was merged since, or is counted in another unit: what was said of these goods stays. */
  readonly isForGood?: true
}

/** By it, a count is known that only makes up for what a look has found. */
const SETTLING = '-found'

const settlingId = ({ id }: Pick<Look, 'id'>) => `${id}${SETTLING}`

/** Whether a count only makes up for what a look has found: nobody has looked at the shelf for it. */
export const onlyMakesUp = (count: Pick<StockMove, 'id'>) => firstMoveId(count).endsWith(SETTLING)

/** There may be several such counts: each that a closed period holds is followed by another. */
const makesUpFor = (look: Pick<Look, 'id'>, count: CountMove) =>
  firstMoveId(count).startsWith(settlingId(look))

const settlingOf = (look: Look, own: readonly StockMove[]) =>
  own.filter((move) => isCount(move) && makesUpFor(look, move))

/** When a count would have been made that makes up, in an open period or in another unit, for what was found before it. */
const rightAfter = (at: IsoTime, place = 0) => isoTime(Date.parse(at) + 1 + place)

function typedQuantities(product: Product, moves: readonly StockMove[]): readonly Look[] {
  const { id, createdAt } = product
  const anchor = anchorOf(product, moves)
  const costOf = costOfFirst(anchor, moves)
  const began = {
    id,
    qty: anchor.qty,
    unitCost: anchor.cost,
    date: isoDay(Date.parse(createdAt ?? '')),
    at: createdAt ?? '',
    isFirst: true,
  }
  const typed = moves.filter(
    (move) =>
      isLookAtShelf(move) && move.reason === 'adjust' && move.qty !== 0 && !move.boughtBy && !move.mergeId,
  )
  return [
    ...(createdAt && anchor.qty > 0 ? [began] : []),
    ...typed.map((move) => ({
      id: move.id,
      qty: move.qty,
      unitCost: move.unitCost ?? costOf(move),
      date: move.date,
      at: writtenAt(move),
      isFirst: move.broughtIn !== undefined,
    })),
  ]
}

/** What goods had cost that came without a cost of their own: as much as their product had begun with, before it was merged. */
function costOfFirst({ cost }: CostAnchor, own: readonly StockMove[]): (move: StockMove) => MoneyAmount {
  const merges = mergedBack(own)
  return (move) => anchorApart(firstIdOf(move), merges)?.cost ?? cost
}

/** A merge gives first goods whose cost nobody knew that of the others. */
const costByMerge = (own: readonly StockMove[]) =>
  own.find((move) => isOfMerge(move) && move.typedCost)?.typedCost

type Found = {
  /** As they were found, the oldest first. Those from before another unit are told once more in that one. */
  readonly looks: readonly Look[]
  /** What is left of one, once all is taken off that came late into the books. */
  readonly leftOf: (look: Look) => Quantity
}

function foundOn(product: Product, own: readonly StockMove[], others = own): Found {
  const shelf = shelfOf(product)
  const costOf = costOfFirst(anchorOf(product, own), own)
  const counts = correctedIn(others)
  const counted = counts
    .filter(({ count }) => !onlyMakesUp(count))
    .map(({ count, qty }): Look => {
      const { date, unitCost = costOf(count), shelfCount, broughtIn, ofFirst } = count
      const isFirst = broughtIn !== undefined || ofFirst === true
      // As a typed quantity does, a first count keeps what it has found, and so does one of a shelf that was merged or parted since. Others
      // make up for the bills.
      const isKept = isFirst || shelfCount.shelf !== shelf
      const at = isKept ? rightAfter(shelfCount.at) : shelfCount.at
      const { found } = shelfCount
      return { id: firstMoveId(count), qty, unitCost, date, at, isFirst, isCount: true, found }
    })
  const settling = counts.filter(({ count }) => onlyMakesUp(count))
  const leftOf = (look: Look) =>
    roundQty(look.qty + sumOf(settling, ({ count, qty }) => (makesUpFor(look, count) ? qty : 0)))
  let unitSince = ''
  let looks = sinceMerge([...counted, ...typedQuantities(product, own)].sort(byTime), own)
  for (const { id, recount } of recountsOf(product.id, own)) {
    const { at, units, mergedIds } = recount
    const ofUnitBefore = looks.filter((look) => look.at >= unitSince && look.at < at)
    const anew = ofUnitBefore.map((look, place) => ({
      ...look,
      id: `${id}-${place}`,
      qty: roundQty(leftOf(look) * units),
      unitCost: look.unitCost / units,
      // Between them stands what a bill tells of goods without a cost.
      at: rightAfter(at, place + 1),
      toldBefore: [...(look.toldBefore ?? NO_ROWS), look],
    }))
    // What was merged into it since had a unit of its own.
    if (shelfOf({ id: product.id, mergedIds }) === shelf) looks = [...looks, ...anew].sort(byTime)
    unitSince = at
  }
  return { looks, leftOf }
}

/** A merge gives all that is there a common cost. For a later bill to change it, its goods are told as if found right after. */
function sinceMerge(looks: readonly Look[], own: readonly StockMove[]): readonly Look[] {
  const merged = own.filter(({ mergeId }) => mergeId).sort((a, b) => compareText(a.createdAt, b.createdAt))
  const { createdAt: mergedAt = '' } = merged.at(-1) ?? {}
  const common = costByMerge(own)
  return looks.map((look, place) => {
    if (look.at > mergedAt) return look
    const unitCost = (look.isFirst && common) || look.unitCost
    return { ...look, unitCost, at: rightAfter(mergedAt, place), toldBefore: [look] }
  })
}

const byTime = (a: Look, b: Look) => compareText(a.at, b.at)

/** As it was told when somebody was there. */
const firstTold = (look: Look) => look.toldBefore?.[0] ?? look

/** What is left of each difference that somebody has found. The oldest come first. */
function looksAt(
  product: Product,
  own: readonly StockMove[],
  closedThrough: IsoDay = '',
  others = own,
): readonly Look[] {
  const unitSince = unitSinceOf(product.id, own) ?? ''
  const { looks, leftOf } = foundOn(product, own, others)
  const ofUnit = looks.filter(({ at }) => at >= unitSince)
  const ownCounts = own.filter(isCount)
  return ofUnit.map((look) => {
    const left = { ...look, qty: leftOf(look) }
    if (look.date > closedThrough) return left
    // The counts from then stay as they are: the next bill has one of its own.
    const settled = settlingOf(look, ownCounts).filter(({ date }) => date <= closedThrough).length
    const counts = settled + (look.isCount && !look.toldBefore ? 1 : 0)
    const at = counts > 0 ? rightAfter(look.at, counts - 1) : look.at
    return { ...left, at, isClosed: look.isCount }
  })
}

/** Whether the shelf agreed with the books, and no paper has changed that since. */
const hasAgreed = ({ found, qty }: Look) => found === 0 && qty === 0

type Told = {
  readonly own: readonly StockMove[]
  /** Without those of the bill. */
  readonly others: readonly StockMove[]
  /** He has said that they were there. It stands, whatever day the bill has by now, and whichever bill tells their cost. */
  readonly isSaid: boolean
}

/** Most bills whose goods a count has found are typed within a week. */
const isRecentCount = (look: Look, date: IsoDay) => look.isCount && date <= addDays(look.date, 7)

/**
 * Whether what was found beyond the books may still wait for this bill. It doesn't where it only made up for a shortage, or was taken
 * back since, nor once another bill has come. Soon after a count, only one tells that is at least as near to it, and has brought others.
 */
function awaitsBill(
  look: Look,
  { date, billed }: { readonly date: IsoDay; readonly billed: Quantity },
  looks: readonly Look[],
  bills: readonly StockMove[],
): boolean {
  const { at } = firstTold(look)
  const isOfOthers = ({ foundAt, qty }: StockMove) =>
    !foundAt && Math.abs(qty - look.qty) <= Math.abs(billed - look.qty)
  const isOver = (bill: StockMove) =>
    (bill.createdAt ?? '') > at && (!isRecentCount(look, date) || isOfOthers(bill))
  if (look.isFirst || look.qty <= 0 || bills.some(isOver)) return false
  const billedAt = bills.map(({ createdAt = '' }) => createdAt).filter((createdAt) => createdAt < at)
  const lastBilledAt = billedAt.sort().at(-1) ?? ''
  const since = looks.filter((each) => !each.isFirst && firstTold(each).at > lastBilledAt)
  return 2 * sumOf(since, ({ qty }) => qty) >= look.qty
}

/**
 * Goods without a cost wait for the bill that tells it, and a surplus for one that brings about as many: it must have come from
 * somewhere, and its bill may be written later.
 */
function foundUnbilled(
  { date, createdAt }: Bill,
  { product, qty: billed }: BilledGoods,
  { own, others, isSaid }: Told,
  closedThrough: IsoDay,
): FoundGoods | undefined {
  const isOlder = (at = '') => !createdAt || at < createdAt
  const bills = others.filter((move) => move.purchaseId && isOlder(move.createdAt))
  // No count from before its day can make up for the bill.
  const before = laterDay(closedThrough, addDays(date, -1))
  const looks = looksAt(product, own, before, others).filter(
    (look) => (look.isFirst || !isSaid) && isOlder(look.at) && !hasAgreed(look),
  )
  const isSame = ({ qty }: Look) => roundQty(qty - billed) === 0
  // A bill from before a count may be of what was there already.
  const isOfDay = (look: Look) =>
    date <= addDays(look.date, ASKED_FOR_DAYS) && (!look.isCount || date >= look.date)
  // A few were gone when they were counted, or other bills have brought the rest.
  const isAlike = (look: Look) =>
    isRecentCount(look, date) && look.qty >= 0.8 * billed && look.qty <= 10 * billed
  const awaiting = looks.filter((look) => isOfDay(look) && awaitsBill(look, { date, billed }, looks, bills))
  const surplus = awaiting.find(isSame) ?? awaiting.find(isAlike)
  const isKnown = isSaid || surplus !== undefined
  if (!isKnown && bills.length > 0) return undefined
  const { cost, onHand } = averageCost(anchorOf(product, own), others)
  // Whoever types a product with its goods and their cost mostly types their bill right after. Of devices, their numbers tell.
  const isJustTyped =
    !product.serialized && looks.some((look) => look.isFirst && isSame(look) && look.date === date)
  if (!isKnown && cost > 0 && !costByMerge(own) && !isJustTyped) return undefined
  // What a count had to make up for was sold without its bill. The first one after a bill has found its goods, and later ones others.
  const isUnbilled = (look: Look) => look.isCount && look.date >= date && 2 * look.qty >= billed
  const found =
    surplus ??
    looks.find((look) => isSame(look) && look.date >= date) ??
    looks.find(isUnbilled) ??
    looks.find(isSame) ??
    looks.at(-1)
  const isTheirs = (look: Look): boolean | undefined => {
    // A shelf from which most are gone is filled anew, often with as many.
    if (!isOfDay(look) || 2 * onHand < billed) return false
    if (isSame(look)) return true
    // A small part of what was found is more often new.
    return look === surplus && 2 * billed >= look.qty ? undefined : false
  }
  const isLikely = found !== undefined && (isUnbilled(found) || isTheirs(found))
  // A count that may still change makes up for it itself.
  const counted =
    found?.isCount && looksAt(product, own, closedThrough, others).find(({ id }) => id === found.id)
  return found && { qty: found.qty, date: found.date, at: counted ? counted.at : found.at, isLikely }
}

/**
 * The look that bears what this change takes back: whoever deletes a paper and types it anew has found nothing else on the shelf. What
 * a late bill has brought explains no sale, nor the other way round.
 */
function lookTakenBack(
  looks: readonly Look[],
  { gain, isBill }: { readonly gain: Quantity; readonly isBill: boolean },
  own: readonly StockMove[],
): Look | undefined {
  const told = own.filter(
    ({ foundAt, evensOut, purchaseId }) => foundAt && (evensOut || Boolean(purchaseId) === isBill),
  )
  // Of the two moves that tell a change, he had known the one from then.
  const toldSince = ({ at }: Look) =>
    sumOf(told, (move) => (move.foundAt === at && writtenAt(move) > at ? move.qty : 0))
  return looks.find((look) => -2 * (toldSince(look) / gain) >= 1)
}

/**
 * When the goods of a bill may have been found before it was typed, unless `foundAt` tells it. A surplus asks for a bill sooner than
 * what came with its product on the same day.
 */
export function foundBefore(
  bill: Bill,
  goods: BilledGoods,
  moves: Rows<StockMove>,
  today: IsoDay,
  closedThrough: IsoDay = '',
): FoundGoods | undefined {
  const { id, date, createdAt } = bill
  const { product, qty: billed, foundAt, thereBy } = goods
  if (!product.trackStock || thereBy === null) return undefined
  const own = movesOfProduct(product.id, moves)
  const unitSince = unitSinceOf(product.id, moves) ?? ''
  const known = own.find((move) => move.purchaseId === id && move.foundAt && move.foundAt === foundAt)
  const count = known && countThatFound(known, own)
  const isForGood = count && (count.shelfCount.at < unitSince || count.shelfCount.shelf !== shelfOf(product))
  // What he has said stands, whatever else was found since.
  const isOpen = count !== undefined && count.shelfCount.found > 0 && count.date > closedThrough
  if (count && (isForGood || thereBy || isOpen || count.date >= date)) {
    // A count that only makes up for what was found may be of the day of the bill.
    const { date } = typedFor(count, product, own) ?? count
    const { at } = count.shelfCount
    return { qty: billed, date, at, isLikely: true, ...(isForGood && { isForGood }) }
  }
  const others = own.some(({ purchaseId }) => purchaseId === id)
    ? own.filter(({ purchaseId }) => purchaseId !== id)
    : own
  const looked = looksAt(product, own, closedThrough, others).filter(
    (look) => (!createdAt || look.at < createdAt) && !hasAgreed(look),
  )
  // Where the first quantity was put right to none, nothing had been there.
  const first = looked.filter(({ isFirst }) => isFirst)
  const isNone = first.length > 1 && roundQty(sumOf(first, ({ qty }) => qty)) === 0
  const earlier = isNone ? looked.filter(({ isFirst }) => !isFirst) : looked
  // Devices are known whatever day is on their bill, and however many others were found with them.
  if (thereBy !== undefined) {
    const found = earlier.findLast((look) => firstTold(look).at <= thereBy) ?? earlier[0]
    return found && { qty: found.qty, date: found.date, at: found.at, isLikely: true }
  }
  // A bill that is typed on its own day mostly brings more than was there. Of one that is typed later, only he knows.
  const typedOn = createdAt ? isoDay(Date.parse(createdAt)) : today
  const foundAfter = date < typedOn ? addDays(date, -1) : date
  // But whoever has just typed a product with its goods may type their bill next, which is of just as many.
  const isSince = ({ isFirst, isCount, date: day, qty }: Look) =>
    isFirst && !isCount ? day > foundAfter || (day === date && roundQty(qty - billed) === 0) : day >= date
  // A forgotten bill from before can only be dated after it.
  const isLastOfClosed = (look: Look, at: number, all: readonly Look[]) =>
    look.isClosed && !all[at + 1] && date <= addDays(look.date, ASKED_FOR_DAYS)
  const looks = earlier.filter((look, at, all) => isSince(look) || isLastOfClosed(look, at, all))
  // On the day of the bill, a first look tells less than any later one: nobody knew how many there should be.
  const likely = looks
    .filter(({ isFirst, date: day }) => !isFirst || day !== date)
    // What a later day has found may have come after this bill.
    .sort((a, b) => compareText(a.date, b.date) || Number(a.isFirst) - Number(b.isFirst) || b.qty - a.qty)
  // The first look was at the whole shelf: any bill from before may be in it, whatever others have brought.
  const isWhole = ({ isFirst, date: day }: Look) => isFirst && day > date
  const isEnough = (look: Look) => isWhole(look) || 2 * look.qty >= billed
  // A surplus that bills have used up may have been of this one. And however little a count has found, a forgotten sale may hide it.
  const isInDoubt = ({ isFirst, isCount, found = 0, qty, date: day }: Look) =>
    (isFirst && day === date) || (day > foundAfter && (found > 0 || (isCount && qty !== 0)))
  const said = looks.find(({ at }) => at === foundAt)
  const isSaid = known !== undefined && own.some(isToldCost)
  const unbilled = said ? undefined : foundUnbilled(bill, goods, { own, others, isSaid }, closedThrough)
  if (unbilled && unbilled.isLikely !== false) return unbilled
  const enough = likely.filter(isEnough)
  const found =
    said ??
    lookTakenBack(enough, { gain: billed, isBill: true }, others) ??
    enough[0] ??
    likely.find(({ qty }) => qty > 0) ??
    looks.findLast(isInDoubt)
  if (!found) return unbilled
  const { isFirst, isCount, isClosed, qty, date: day, at } = found
  // What was typed by hand on the day of the bill may have been right. What a later count found was there.
  const isSure = day > date || (isCount === true && !isFirst && !isClosed)
  return { qty, date: day, at, isLikely: isEnough(found) && isSure }
}

export type Difference = {
  /** How many more the shelf has by a paper. */
  readonly gain: Quantity
  /** The paper was only typed now, or the goods were only added to it. */
  readonly isNew?: boolean
  /** As of today: it tells of now, unless somebody has missed as much on the shelf before. */
  readonly isOfNow?: boolean
  /**
   * An offer that is a sale now, a sale of which some comes back, or the paper that is put right: whoever looked before those were written
   * can't have found it.
   */
  readonly follows?: readonly Pick<Bill, 'date' | 'createdAt'>[]
  /** These are not there any more: only a look that has missed them all tells when they had gone. */
  readonly isGone?: boolean
}

/** By the books, what was typed late has moved when it was typed, unless a look at the shelf had found it. */
export function whenMoved(move: StockMove): Pick<Bill, 'date' | 'createdAt'> {
  const createdAt = writtenAt(move)
  return { date: move.foundAt ? move.date : laterDay(move.date, isoDay(Date.parse(createdAt))), createdAt }
}

/** The last change of a paper, where this one takes it back. It does so for the shelf as well, whatever was said of it. */
export function changeTakenBack(
  product: Product,
  paper: StockMove,
  gain: Quantity,
  own: readonly StockMove[],
): StockMove | undefined {
  const told = own.filter(({ evensOut, createdAt }) => evensOut && createdAt === paper.createdAt)
  const last = told.sort((a, b) => compareText(writtenAt(a), writtenAt(b))).at(-1)
  if (!last || roundQty(last.qty * unitsNow(last, own)) !== -gain) return undefined
  const looks = looksAt(product, own)
  if (looks.some((look) => firstTold(look).at > writtenAt(last))) return undefined
  const toldAgain = looks.find(({ toldBefore }) => toldBefore?.some(({ at }) => at === last.foundAt))
  return { ...last, foundAt: toldAgain?.at ?? last.foundAt }
}

/** What was put right of an earlier day or paper, unless somebody said that a look at the shelf had found it. */
const changedLate = perList((own: readonly StockMove[]) =>
  own.filter((move) => {
    const writtenOn = isoDay(Date.parse(writtenAt(move)))
    return !move.foundAt && (move.evensOut || isBillOfBefore(move, writtenAt(move)) || move.date < writtenOn)
  }),
)

/** Also one that was typed anew since: it is as old as the deleted one, for which it stands. */
const isBillOfBefore = ({ purchaseId, createdAt = '' }: StockMove, at: IsoTime) =>
  purchaseId !== undefined && createdAt < at

/** How many more goods the books have by what was put right since a look, of the time before it. */
function gainedSince(look: Look, own: readonly StockMove[]): Quantity {
  const { at } = firstTold(look)
  const isOfBefore = (move: StockMove) => move.evensOut || move.date < look.date || isBillOfBefore(move, at)
  const changed = changedLate(own).filter((move) => writtenAt(move) > at && isOfBefore(move))
  return sumOf(changed, (move) => move.qty * unitsNow(move, own))
}

/**
 * When somebody has looked at the shelf since what a change of an older paper tells the books now. He may have found it already: that
 * goods were sold or billed twice, or not at all. Or they have moved since, and he writes it there: only he knows.
 */
export function foundAlready(
  product: Product,
  paper: StockMove,
  { gain, isNew, isOfNow, follows, isGone }: Difference,
  own: readonly StockMove[],
  closedThrough?: IsoDay,
): IsoTime | undefined {
  // A forgotten paper from a closed month can only be dated after it.
  const firstOpen = closedThrough ? addDays(closedThrough, 1) : ''
  const isMost = (qty: Quantity) => 2 * (qty / gain) >= 1
  const isAll = (qty: Quantity) => !exceeds(-gain, -qty)
  const isLate = paper.date < isoDay(Date.parse(paper.createdAt ?? ''))
  const isSold = paper.invoiceId !== undefined
  const isMade = paper.productionId !== undefined && gain > 0
  // Goods mostly move after their quantity was typed that day. But whoever has made some may type them before he writes the run. Of
  // others, and of what came with its product, it has to be just as many.
  const mayHold = (look: Look) =>
    isMade && firstTold(look).id !== product.id
      ? isMost(look.qty)
      : !isSold && roundQty(look.qty - gain) === 0
  const isOnDay = (look: Look) =>
    isNew && paper.date === look.date && (look.isCount || (isLate && !look.isFirst) || mayHold(look))
  const isBefore = (look: Look) =>
    paper.date < look.date || (look.isClosed && paper.date <= firstOpen) || isOnDay(look)
  const isKnownThen = (look: Look) => writtenAt(paper) < firstTold(look).at
  const isSince = (look: Look) =>
    !follows?.every(({ date, createdAt = '' }) => date >= look.date && createdAt >= firstTold(look).at)
  // Where a count agreed with the books, only a slip that these held by then may have hidden what was missing. Not where it had hidden
  // just another slip, which has been put right since.
  const tells = (look: Look) =>
    !hasAgreed(look) || (gain > 0 && isKnownThen(look) && !isMost(0 - gainedSince(look, own)))
  const looks = looksAt(product, own, closedThrough).filter(tells)
  const since = looks.filter((look) => isSince(look) && (isBefore(look) || isKnownThen(look)))
  // What somebody has found again since was there after all.
  const leftSince = ({ at }: Look) => roundQty(sumOf(looks, (look) => (look.at < at ? 0 : look.qty)))
  if (isGone) return since.find((look) => isAll(look.qty) && isAll(leftSince(look)))?.at
  // What is sold now was on no paper before.
  const older = isOfNow ? NO_ROWS : since
  // A first quantity that was typed is all that was there, whatever the books had. A paper that only changes may have been in it.
  const found =
    lookTakenBack(older, { gain, isBill: paper.purchaseId !== undefined }, own) ??
    since.find((look) => isMost(look.qty) && isMost(leftSince(look))) ??
    since.find((look) => (isNew || look.isCount || !look.isFirst) && (!isOfNow || isKnownThen(look)))
  return found?.at
}

/** The count that is missing where a quantity was typed: it moves nothing by itself. */
export function settlingCount(
  product: Product,
  move: StockMove,
  moves: Rows<StockMove>,
  closedThrough: IsoDay = '',
): CountMove | undefined {
  const own = movesOfProduct(product.id, moves)
  const { foundAt } = move
  if (!foundAt || countThatFound(move, own)) return undefined
  const { looks } = foundOn(product, own)
  const isAfter = (look: Look) =>
    look.at < foundAt && foundAt <= rightAfter(look.at, settlingOf(look, own).length)
  const found = looks.find(({ at }) => at === foundAt) ?? looks.find(isAfter)
  if (!found) return undefined
  // A closed period stays as it is.
  const date = laterDay(found.date, move.date)
  let { id } = found
  while (own.some((each) => firstMoveId(each) === settlingId({ id }))) id = settlingId({ id })
  // What was found beyond the books has its cost there, as first goods have.
  const isFirst = found.isFirst || (found.date <= closedThrough && found.qty > 0)
  const count = countBeside(product, { ...found, id, date, isFirst }, arrivedBy(foundAt, moves), own)
  // Goods without a cost go at that of their bill, which may stand after them.
  if (!found.isFirst || !found.unitCost || recountsAfter(move, own).length === 0) return count
  // The bill is costed in the unit of its day. So are the goods that it tells of, which were there before any was sold.
  const came = firstTold(found)
  const cameAt = own.find((each) => firstMoveId(each) === came.id)?.createdAt ?? came.at
  return { ...count, createdAt: rightAfter(cameAt), writtenAt: count.createdAt }
}

/**
 * For a quantity that was typed: what was missing then, a phone without a line may have sold, even one of which these books have
 * never heard.
 */
export function countOfTyped(
  product: Product,
  move: StockMove,
  isOffline: boolean,
  moves: Rows<StockMove>,
): CountMove {
  const known = [...(moves ?? NO_ROWS), move]
  const moment = countMoment(known, isOffline, writtenAt(move))
  const typed = { ...move, isFirst: move.broughtIn !== undefined }
  return countBeside(product, typed, moment, [...movesOfProduct(product.id, moves), move])
}

/** It corrects nothing of what is known by now. */
function countBeside(
  product: Product,
  { id, date, movedOn, isFirst }: Pick<Look, 'id' | 'date' | 'isFirst'> & Pick<StockMove, 'movedOn'>,
  moment: CountMoment,
  own: readonly StockMove[],
): CountMove {
  const { at } = moment
  const approved = own.find((move) => firstMoveId(move) === id && cameBy(move) > at)
  const count = (due: Quantity): CountMove =>
    withoutAbsent({
      id: settlingId({ id }),
      productId: product.id,
      qty: 0,
      date,
      // What it gives back stands where that was taken: first goods at their start.
      movedOn,
      // Its goods leave the shelf once they have come: a count may be approved long after it was made.
      createdAt: approved?.createdAt ?? at,
      reason: 'count',
      ofFirst: isFirst || undefined,
      shelfCount: { ...moment, shelf: shelfOf(product), place: Date.parse(at), due, found: 0 },
    })
  // It follows the counts from before.
  const draft = count(0)
  const corrected = correctedIn([...own, draft]).find((each) => each.count === draft)
  return count(0 - (corrected?.qty ?? 0))
}

const typedFor = (count: CountMove, product: Product, productMoves: readonly StockMove[]) =>
  foundOn(product, productMoves).looks.find((look) => makesUpFor(look, count))

/** Whether what a count takes off again had been found beyond the books at a known cost. That was a profit until then. */
export function wasProfit(count: CountMove, product: Product, moves: Rows<StockMove>): boolean {
  const look = typedFor(count, product, movesOfProduct(product.id, moves))
  return look !== undefined && !look.isFirst && firstTold(look).unitCost > 0
}

/** The count that has found what this one makes up for, and all others that do so beside it. */
export function countedWith(
  count: CountMove,
  product: Product,
  moves: Rows<StockMove>,
): readonly CountMove[] {
  const own = movesOfProduct(product.id, moves)
  const look = typedFor(count, product, own)
  if (!look?.isCount) return NO_ROWS
  const isBeside = (move: CountMove) => makesUpFor(look, move) && firstMoveId(move) !== firstMoveId(count)
  return own.filter(isCount).filter((move) => firstMoveId(move) === look.id || isBeside(move))
}

/** Whether a bill has brought goods that were typed before it: those of this move, or what came with the product. */
export function haveBill(product: Product, moves: Rows<StockMove>, moveId?: RecordId): boolean {
  const own = movesOfProduct(product.id, moves)
  return own.some((move) => {
    const count = move.purchaseId && countThatFound(move, own)
    const look = count && typedFor(count, product, own)
    return look && (moveId ? firstTold(look).id === moveId : look.isFirst)
  })
}

/** Those of one product, which may be a part of another by now. */
type FirstGoods = CostAnchor &
  Pick<StockMove, 'mergedFrom'> & {
    /** How many there were before all that moved on their shelf. */
    readonly begunWith: Quantity
    readonly moved: readonly StockMove[]
  }

/** What a look has found, by the products with which it came. */
function goodsOf(look: Look, product: Product, own: readonly StockMove[]): readonly FirstGoods[] {
  const { id, mergedIds = NO_ROWS } = product
  const moved = own.filter(movesGoods)
  const merges = mergedBack(own)
  const apart = [undefined, ...mergedIds].flatMap((mergedFrom): readonly FirstGoods[] => {
    const begun = anchorApart(mergedFrom ?? id, merges)
    if (!begun) return NO_ROWS
    return [{ ...begun, mergedFrom, begunWith: begun.qty, moved: movesBeside({ mergedFrom }, moved) }]
  })
  if (look.id === id && roundQty(sumOf(apart, ({ qty }) => qty) - look.qty) === 0) return apart
  const came = own.find((move) => firstMoveId(move) === firstTold(look).id)
  const shelf = came && apart.find(({ mergedFrom }) => mergedFrom === came.mergedFrom)
  const cost = firstTold(look).unitCost && look.unitCost
  const begunWith = anchorOf(product, own).qty
  return [{ begunWith, moved, ...shelf, mergedFrom: came?.mergedFrom, qty: look.qty, cost }]
}

/** Which part of so many of them these moves have left on their shelf. Goods go, and come back, as they are mixed there. */
function partLeft(
  taken: Quantity,
  { begunWith, qty: found }: FirstGoods,
  look: Look,
  moves: readonly CostedMove[],
): number {
  const { id } = firstTold(look)
  let [part, onHand] = [1, begunWith]
  for (const move of inOrder(moves)) {
    const { qty, reason, mergeId } = move
    const isMixed = (qty < 0 || reason === 'return') && !hasOwnCost(move) && !mergeId
    // What only made up for a shortage had gone by then. The others are taken first.
    if (firstMoveId(move) === id) part = onHand < 0 ? clamp(((1 + onHand / qty) * found) / taken, 0, 1) : 1
    else if (isMixed && onHand > 0) part = clamp(part * (1 + qty / onHand), 0, 1)
    // A merge sells all there is and buys it back, together with what the other had.
    onHand = mergeId ? Math.max(0, qty) : roundQty(onHand + qty)
  }
  return part
}

/** What a bill has told that they had cost. Before it did nobody knew, unless it is the bill of what had been counted. */
function costTold(goods: FirstGoods, count: CountMove, own: readonly StockMove[]): MoneyAmount {
  // A merge of goods without a cost leaves no moves, and the next bill tells it of all.
  const isMerged = own.some(({ mergeId }) => mergeId)
  const before = new Set(movesBefore(count, own).map(({ id }) => id))
  const told = own.filter(
    (move) =>
      isToldCost(move) &&
      (cameBy(move) < count.shelfCount.at || before.has(move.id)) &&
      (!isMerged || isTypedFor(move, goods, own)),
  )
  // What was told may have come back from the trash in another unit. Its bill speaks of its own.
  const bill = own.find((move) => move.reason === 'purchase' && told.some(({ id }) => id === toldId(move)))
  return typedCostFor(count, bill && { ...bill, typedCost: bill.unitCost }, own)
}

/**
 * What a count takes off the shelf again for a bill are the goods that had come with their product. They go at the cost at which
 * they had come, so that the bill's own stays. Those that were gone by then, and what the bill has brought beyond them, go at its
 * cost: what their sales lack of it is an expense. Nothing where that stands after the count: only all moves tell then what was taken.
 */
export function costOfSettled(
  count: CountMove,
  qty: Quantity,
  product: Product,
  moves: Rows<StockMove>,
): Pick<StockMove, 'unitCost' | 'leftUncosted'> | undefined {
  const own = movesOfProduct(product.id, moves)
  const typed = typedFor(count, product, own)
  const units = unitsThen(count, own)
  const earlier = movesBefore(count, own)
  const shelf = averageCost(anchorOf(product, own), earlier)
  const [cost, onHand] = [shelf.cost / units, shelf.onHand * units]
  if (roundQty(onHand + qty) < 0) return undefined
  const brought = own.filter(
    (move) => move.reason === 'purchase' && countThatFound(move, own)?.id === count.id,
  )
  // A cost that somebody has typed since was that of all that was there, also of these.
  const typedSince = earlier
    .filter((move) => move.typedCost !== undefined && !isToldCost(move))
    .map((move) => ({ ...move, typedCost: typedCostFor(count, move, own) }))
  const others = averageCost({ qty: 0, cost }, [...brought, ...typedSince])
  // They may have come with another product, which was one with this for a while.
  if (!typed || qty >= 0)
    return { unitCost: isOnShelfOf(product, count) ? (count.unitCost ?? cost) : others.cost }
  // Of two products that are one by now, the bill is of the one that had about as many.
  const isNearer = (a: FirstGoods, b: FirstGoods) => Math.abs(a.qty + qty) - Math.abs(b.qty + qty)
  let [left, worth, leftUncosted] = [-qty, 0, 0]
  for (const goods of goodsOf(typed, product, own).toSorted(isNearer)) {
    const first = clamp(goods.qty, 0, left)
    if (first === 0) continue
    const there = first * partLeft(first, goods, typed, movesBefore(count, goods.moved))
    const costThen = goods.cost || costTold(goods, count, own)
    worth += there * (costThen || costByMerge(own) || 0) + (first - there) * others.cost
    leftUncosted += (first - there) * (others.cost - costThen)
    left -= first
  }
  return {
    unitCost: roundTo((worth + left * (typed.isFirst ? others.cost : cost)) / -qty, 6),
    // What was missing beyond a surplus is no less a loss.
    leftUncosted: roundHalfUp(leftUncosted + (typed.isFirst ? 0 : left * cost)) || undefined,
  }
}

/** The count that has found them, and will make up for them, is of the unit from then. */
export function foundInOldUnitProblem(items: readonly PurchaseItem[], moves: Rows<StockMove>): string | null {
  const retyped = items.find(({ productId = '', foundAt, addedAt = '' }) => {
    const unitSince = unitSinceOf(productId, moves)
    return foundAt && unitSince && foundAt < unitSince && addedAt >= unitSince
  })
  return retyped
    ? `تغيّرت وحدة «${retyped.name}» بعد هذه الفاتورة. اكتب كميته وسعره فيها بالوحدة القديمة كما كانا.`
    : null
}
