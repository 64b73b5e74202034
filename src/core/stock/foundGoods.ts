/**
 * Goods that were on the shelf when somebody counted it or typed what was there, though nobody had typed their bill yet. Once
 * that is in the books, the shelf stays as it was found.
 */
import type { Product } from '@/core/catalogue/product'
import type { Purchase, PurchaseItem } from '@/core/purchases/purchase'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay, type IsoTime, isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { anchorOf } from './costAnchor'
import { arrivedBy, type CountMove, correctedIn, countMoment, countThatFound, shelfOf } from './lateMoves'
import { movesNow, recountsOf, unitSinceOf, unitsNow } from './recounts'
import {
  type CountMoment,
  isLookAtShelf,
  isToldCost,
  movesOfProduct,
  SETTLED,
  type StockMove,
  writtenAt,
} from './stockMove'
import { averageCost, costAfter, movesBefore } from './valuation'

type Bill = Pick<Purchase, 'id' | 'date' | 'createdAt'>

type BilledGoods = {
  readonly product: Product
  readonly qty: Quantity
  readonly foundAt?: IsoTime
  /** Of devices: whether they stand on the shelf, or others do, as far as their numbers tell. */
  readonly isOnShelf?: boolean
}

type Look = {
  /** How many more there were than the books had, or how many had come with their product. */
  readonly qty: Quantity
  readonly date: IsoDay
  readonly at: IsoTime
  /** These came with their product. */
  readonly isFirst: boolean
  /** Not typed by hand, which may tell of what came after a bill of the same day. */
  readonly isCount?: true
  /** Its figures stay as they are. What is learnt since goes into the books after it. */
  readonly isClosed?: true
  /** When the goods were found, where these are the figures of a later change of their unit. Nobody has looked again for it. */
  readonly foundOn?: IsoDay
}

/** How long a bill is taken for one that was forgotten when the month was closed. */
const ASKED_FOR_DAYS = 31

export type FoundGoods = Pick<Look, 'qty' | 'date' | 'at'> & {
  /** They make up for most of what the bill brings: a few may have been lost or sold by then. */
  readonly isLikely: boolean
  /** The shelf was merged since, or is counted in another unit: what was said of these goods stays. */
  readonly isForGood?: true
}

/** A quantity that was typed, and no count: a move of its own tells how many of these goods a bill has brought. */
type Typed = Look & { readonly id: RecordId; readonly unitCost: MoneyAmount }

const settlingId = ({ id }: Pick<Typed, 'id'>) => `${id}-found`

/** What had come with a product whose unit was changed since: as much of today's as no bill had told by then. */
function begunAnew(began: Typed, moves: readonly StockMove[]): readonly Typed[] {
  const recounts = recountsOf(began.id, moves)
  const recount = recounts.at(-1)
  if (!recount) return NO_ROWS
  const units = unitsNow({ productId: began.id, createdAt: began.at }, moves)
  const before = [began, ...recounts.slice(0, -1)]
  const settled = moves.filter(({ id }) => before.some((told) => id.startsWith(settlingId(told))))
  return [
    {
      ...began,
      id: recount.id,
      qty: roundQty(began.qty * units + sumOf(movesNow(settled, moves), ({ qty }) => qty)),
      unitCost: began.unitCost / units,
      date: recount.date,
      at: rightAfter(recount.recount.at),
      foundOn: began.date,
    },
  ]
}

function typedQuantities(product: Product, moves: readonly StockMove[]): readonly Typed[] {
  const { id, createdAt, mergedIds } = product
  const { qty, cost } = anchorOf(product, moves)
  const began = {
    id,
    qty,
    unitCost: cost,
    date: isoDay(Date.parse(createdAt ?? '')),
    at: createdAt ?? '',
    isFirst: true,
  }
  const typed = moves.filter(
    (move) =>
      isLookAtShelf(move) && move.reason === 'adjust' && move.qty !== 0 && !move.boughtBy && !move.mergeId,
  )
  return [
    ...(createdAt && qty > 0 && !mergedIds ? [began, ...begunAnew(began, moves)] : []),
    ...typed.map((move) => ({
      id: move.id,
      qty: move.qty,
      unitCost: move.unitCost ?? cost,
      date: move.date,
      at: writtenAt(move),
      isFirst: move.broughtIn !== undefined,
    })),
  ]
}

/** When a count would have been made that makes up, in an open period or in another unit, for what was found before it. */
const rightAfter = (at: IsoTime) => isoTime(Date.parse(at) + 1)

/** What is left of each difference that somebody has found, once all is taken off that came late into the books. The oldest come first. */
function looksAt(
  product: Product,
  own: readonly StockMove[],
  closedThrough: IsoDay = '',
  others = own,
): readonly Look[] {
  const unitSince = unitSinceOf(product.id, own) ?? ''
  const counts = correctedIn(others).filter(({ count }) => count.shelfCount.shelf === shelfOf(product))
  const typed = typedQuantities(product, own).map((found) => {
    const settling = counts.find(({ count }) => count.id.startsWith(settlingId(found)))
    const { foundOn: date = found.date } = found
    return { ...found, date, qty: roundQty(found.qty + (settling?.qty ?? 0)) }
  })
  const counted = counts.flatMap(({ count: { date, shelfCount }, qty }): readonly Look[] => {
    const look = { qty, date, at: shelfCount.at, isFirst: false, isCount: true } as const
    if (shelfCount.found === 0) return NO_ROWS
    if (date > closedThrough) return [look]
    const at = rightAfter(shelfCount.at)
    const settling = counts.find(({ count }) => count.shelfCount.at === at)
    return [{ ...look, at, qty: roundQty(qty + (settling?.qty ?? 0)), isClosed: true }]
  })
  const looks = [...counted, ...typed].filter(({ at }) => at >= unitSince)
  return looks.sort((a, b) => compareText(a.at, b.at))
}

/** Without the quantity that another unit has only told again. */
const looksInPerson = (...books: Parameters<typeof looksAt>) =>
  looksAt(...books).filter(({ foundOn }) => !foundOn)

/**
 * Whether a count may have found what a paper from an earlier day only tells now, however little was left over or missing: where a
 * sale and a bill were both forgotten, one hides the other.
 */
const mayHide = (paper: Pick<Bill, 'date'>, { isCount, qty, date }: Pick<Look, 'isCount' | 'qty' | 'date'>) =>
  isCount && qty !== 0 && paper.date < date

/**
 * When the goods of a bill may have been found before it was typed, unless `foundAt` tells it. A surplus asks for a bill sooner than
 * what came with its product.
 */
export function foundBefore(
  { id, date, createdAt }: Bill,
  { product, qty: billed, foundAt, isOnShelf }: BilledGoods,
  moves: Rows<StockMove>,
  closedThrough: IsoDay = '',
): FoundGoods | undefined {
  if (!product.trackStock || isOnShelf === false) return undefined
  const own = movesOfProduct(product.id, moves)
  const unitSince = unitSinceOf(product.id, moves) ?? ''
  const known = own.find((move) => move.purchaseId === id && move.foundAt && move.foundAt === foundAt)
  const count = known && countThatFound(known, own)
  const isForGood = count && (count.shelfCount.at < unitSince || count.shelfCount.shelf !== shelfOf(product))
  // What he has said stands, whatever else was found since.
  if (count && (isForGood || isOnShelf || count.date >= date)) {
    const { date, shelfCount } = count
    return { qty: billed, date, at: shelfCount.at, isLikely: true, ...(isForGood && { isForGood }) }
  }
  const others = own.some(({ purchaseId }) => purchaseId === id)
    ? own.filter(({ purchaseId }) => purchaseId !== id)
    : own
  // Beside what a product began with, a bill of the same day mostly brings more. Devices are known whatever day is on their bill.
  const isSince = ({ isFirst, date: day }: Look) =>
    isOnShelf ? day > closedThrough : isFirst ? day > date : day >= date
  // A forgotten bill from before can only be dated after it.
  const isLastOfClosed = (look: Look, at: number, all: readonly Look[]) =>
    look.isClosed && !all[at + 1] && date <= addDays(look.date, ASKED_FOR_DAYS)
  const looks = looksAt(product, own, closedThrough, others).filter(
    (look, at, all) =>
      (isSince(look) || isLastOfClosed(look, at, all)) && (!createdAt || look.at < createdAt),
  )
  const likely = looks
    .filter(({ qty }) => qty > 0)
    .sort((a, b) => Number(a.isFirst) - Number(b.isFirst) || b.qty - a.qty)
  const isMost = ({ qty }: Look) => 2 * qty >= billed
  const found =
    looks.find(({ at }) => at === foundAt) ??
    likely.find(isMost) ??
    likely[0] ??
    looks.find((look) => mayHide({ date }, look))
  if (!found) return undefined
  const { isCount, isClosed, qty, date: day, at } = found
  // What was typed by hand on the day of the bill may have been right. What a count found was there.
  const isSure = isOnShelf || day > date || (isCount === true && !isClosed)
  return { qty, date: day, at, isLikely: isMost(found) && isSure }
}

type Difference = {
  /** How many more the shelf would have by it. */
  readonly gain: Quantity
  /** The paper was only typed now, for an earlier day. */
  readonly isNew?: boolean
}

/** The last change of a paper, unless somebody has looked at the shelf since. */
function lastChange(product: Product, paper: StockMove, own: readonly StockMove[]): StockMove | undefined {
  const told = own.filter(({ evensOut, createdAt }) => evensOut && createdAt === paper.createdAt)
  const last = told.sort((a, b) => compareText(writtenAt(a), writtenAt(b))).at(-1)
  return last && !looksInPerson(product, own).some(({ at }) => at > writtenAt(last)) ? last : undefined
}

/** The last change of a paper, where this one takes it back. It does so for the shelf as well, whatever was said of it. */
export function changeTakenBack(
  product: Product,
  paper: StockMove,
  gain: Quantity,
  own: readonly StockMove[],
): StockMove | undefined {
  const last = lastChange(product, paper, own)
  return last?.qty === -gain ? last : undefined
}

/**
 * When somebody has found already what a change of an older paper tells the books now: that goods were sold or billed twice, or not
 * at all. Or they have moved since, and he writes it there: only he knows.
 */
export function foundAlready(
  product: Product,
  paper: StockMove,
  { gain, isNew }: Difference,
  own: readonly StockMove[],
  closedThrough?: IsoDay,
): IsoTime | undefined {
  const last = lastChange(product, paper, own)
  if (last?.foundAt && last.qty * gain < 0 && Math.abs(gain) < Math.abs(last.qty)) return last.foundAt
  // A forgotten paper from a closed month can only be dated after it.
  const firstOpen = closedThrough ? addDays(closedThrough, 1) : ''
  const isLate = ({ date, isClosed }: Look) => paper.date <= (isClosed ? firstOpen : date)
  const since = looksInPerson(product, own, closedThrough).filter((look) =>
    isNew ? isLate(look) : writtenAt(paper) < look.at,
  )
  // What somebody has found again since was there after all.
  const left = since.map((look, at) => ({
    ...look,
    left: roundQty(sumOf(since.slice(at), ({ qty }) => qty)),
  }))
  const isMost = (qty: Quantity) => 2 * (qty / gain) >= 1
  const found =
    left.find((look) => isMost(look.qty) && isMost(look.left)) ??
    left.find((look) => isNew && look.left !== 0 && mayHide(paper, look))
  return found?.at
}

/** The count that is missing where a quantity was typed: it moves nothing by itself. */
export function settlingCount(
  product: Product,
  move: StockMove,
  moves: Rows<StockMove>,
): CountMove | undefined {
  const own = movesOfProduct(product.id, moves)
  const { foundAt } = move
  if (!foundAt || countThatFound(move, own)) return undefined
  const typed = typedQuantities(product, own).find(({ at }) => at === foundAt)
  const closed = own.find(({ shelfCount }) => shelfCount && rightAfter(shelfCount.at) === foundAt)
  const found =
    typed ?? (closed && { id: closed.id.split(SETTLED, 1)[0] ?? '', date: move.date, isFirst: false })
  if (!found) return undefined
  return countBeside(product, found, arrivedBy(foundAt, moves), own)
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
  { id, date, isFirst }: Pick<Typed, 'id' | 'date' | 'isFirst'>,
  moment: CountMoment,
  own: readonly StockMove[],
): CountMove {
  const { at } = moment
  const count = (due: Quantity): CountMove =>
    withoutAbsent({
      id: settlingId({ id }),
      productId: product.id,
      qty: 0,
      date,
      createdAt: at,
      reason: 'count',
      ofFirst: isFirst || undefined,
      shelfCount: { ...moment, shelf: shelfOf(product), place: Date.parse(at), due, found: 0 },
    })
  // It follows the counts from before.
  const draft = count(0)
  const corrected = correctedIn([...own, draft]).find((each) => each.count === draft)
  return count(0 - (corrected?.qty ?? 0))
}

const typedFor = ({ id }: CountMove, product: Product, productMoves: readonly StockMove[]) =>
  typedQuantities(product, productMoves).find((typed) => id.startsWith(settlingId(typed)))

/**
 * What a count takes off the shelf again for a bill are the goods that had come with their product. They go at the cost at which
 * they had come, so that the bill's own stays. If the bill has brought more, the others were gone by then, and go at its cost.
 */
export function costOfSettled(
  count: CountMove,
  qty: Quantity,
  product: Product,
  moves: Rows<StockMove>,
): MoneyAmount {
  const own = movesOfProduct(product.id, moves)
  const typed = typedFor(count, product, own)
  const { cost, onHand } = averageCost(anchorOf(product, own), movesBefore(count, own))
  if (!typed) return count.unitCost ?? cost
  const { qty: came } = typed
  const unitCost = typed.unitCost || (own.find(isToldCost)?.typedCost ?? 0)
  if (roundQty(-qty - came) <= 0) return unitCost
  const costLeft = costAfter({ ...count, qty: -came, unitCost }, onHand, cost)
  return (onHand * cost - (onHand + qty) * costLeft) / -qty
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
