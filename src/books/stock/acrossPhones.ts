/** What phones that write stock moves, each at times without a line, let each other know. */
import { haveArrived } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { ownDevice, signatureNow } from '@/books/frame/signature'
import { type PackSize, packOfCode } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { byId, groupBy, NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { isExpired } from '@/core/stock/batches'
import { changeTakenBack, foundAlready, whenMoved } from '@/core/stock/foundGoods'
import { inTheirPack, unitsNow } from '@/core/stock/recounts'
import {
  isByHand,
  isLookAtShelf,
  isToldCost,
  moveIdAt,
  movesByDocument,
  movesGoods,
  type StockMove,
  writtenAt,
} from '@/core/stock/stockMove'
import { addDays, type IsoDay, type IsoTime, isoDay, isoTime, laterDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { serverTime } from '@/store/sync/serverClock'
import { batchPut, changesIn } from '@/store/writes/batch'
import { followedMoves, followedProduct } from './deletedGoods'
import { askOfFound, type FoundDifference } from './foundDifferences'

/** One or two pieces are missing on many a shelf. So many may be those of a forgotten sale. */
const FEWEST_TELLING = 3

/** What came back, or was thrown away, is written down after the weekend at the latest. */
const DAYS_UNTOLD = 3

/**
 * With the device on which it was first written, so that a count can tell what it was made without. The moves of an
 * edited document are as old as the document, and what comes back from the trash is as it was.
 */
export function signed(move: StockMove, removed: readonly StockMove[]): StockMove {
  if (move.createdBy || move.restOf) return move
  const { unitSince } = { ...followedProduct(move.productId) }
  if (isNew(move, removed)) {
    // A bill that is typed anew stands where the deleted one did. Whoever had counted by then had that one in his books.
    const signature = signatureNow(standsForDeleted(move) ? serverTime() : undefined)
    return withoutAbsent({ ...move, ...signature, unitSince })
  }
  const { device, offline, writtenAt } = { ...earlierOf(move, removed) }
  const isOfUnit = unitSince && unitSince < (writtenAt ?? move.createdAt ?? '')
  // What stood on its document goes on speaking of the same unit, unless it names another.
  const same = samePaperOf(move, removed)
  const unit = same
    ? { unitSince: same.unitSince, unitUntil: move.unitUntil ?? same.unitUntil }
    : { unitSince: isOfUnit ? unitSince : undefined }
  // A bill says itself whether its goods had been found.
  const foundAt = move.purchaseId || isPutOff(move, same) ? move.foundAt : (move.foundAt ?? same?.foundAt)
  // Also of what an edit adds, which is as late as the rest of it.
  return withoutAbsent({ ...move, foundAt, device, offline, writtenAt, updatedAt: isoTime(), ...unit })
}

/** Whether this device has written a document, and no other has changed it since, as far as is known. */
export function isOwnDocument(id: RecordId): boolean {
  const moves = movesByDocument(getData().stockMoves).get(id) ?? NO_ROWS
  return moves.length > 0 && moves.every(({ device }) => device === ownDevice())
}

function isNew(move: StockMove, removed: readonly StockMove[]): boolean {
  const { createdBy, invoiceId = '', purchaseId = '', restOf = '' } = move
  const document = storedRow('invoices', invoiceId) ?? storedRow('purchases', purchaseId)
  return !(createdBy || document || storedRow('stockMoves', restOf) || earlierOf(move, removed))
}

const standsForDeleted = ({ purchaseId, productId, createdAt }: StockMove) =>
  purchaseId !== undefined &&
  followedMoves(productId).some((told) => told.evensOut && told.createdAt === createdAt)

const isAsOld = (move: StockMove, other: StockMove) => move.createdAt === other.createdAt

const samePaperOf = (move: StockMove, removed: readonly StockMove[]) =>
  removed.find((other) => other.productId === move.productId && isAsOld(other, move))

/**
 * What had been found of an earlier day is in doubt on the day of that look, and he is asked again. Where nobody asks, as on the day on
 * which the goods were typed first, what he has said stands. Of a later day, nobody can have found it.
 */
function isPutOff(move: StockMove, { date = '', foundAt }: Partial<StockMove> = {}): boolean {
  if (!foundAt || move.foundAt || move.purchaseId || move.date <= date) return false
  const lookedOn = isoDay(Date.parse(foundAt))
  const isAsked = () => differenceOf([move], { moveIds: NO_ROWS, isNew: true }).length > 0
  return move.date > lookedOn || (move.date === lookedOn && isAsked())
}

const earlierOf = (move: StockMove, removed: readonly StockMove[]) =>
  removed.find((other) => isAsOld(other, move))

/**
 * What is edited, deleted or restored stays as old as it was, so a count that was made without the change would not
 * notice it. Two more moves tell each product's difference, one as of now and one taking it back as of then. Somebody may have
 * found that difference on the shelf already, and so he may what is only typed late: he is asked.
 */
export function tellCounts(
  writes: WriteBatch,
  removed: readonly StockMove[],
  written: readonly StockMove[],
  document: InvoiceRecord | undefined,
): void {
  const gone = removed.map((move) => ({ ...move, qty: -move.qty }))
  // A rest is as new as what it is a part of, which may come back from the trash with it.
  const isNewNow = (move: StockMove) => isNew(byId(written).get(move.restOf ?? '') ?? move, removed)
  const older = written.filter((move) => !isNewNow(move))
  // A paper tells the change. What was typed by hand or told of a cost only changes beside it, and a rest is a part of it.
  const isPaper = (move: StockMove) => !isByHand(move) && !isToldCost(move) && !move.restOf
  const papersFirst = [...gone, ...older].sort((a, b) => Number(isPaper(b)) - Number(isPaper(a)))
  const changes = groupBy(papersFirst, (move) => move.productId)
  const changed = [...changes.values()].flatMap((moves) => tellDifference(writes, moves, document))
  // Whoever types a bill late is asked in its form, and what it sends on to a site was never on the shelf. What the app issues by
  // itself was in nobody's hands. Whoever puts a typed quantity right tells what is there.
  const isNewBill = written.some((move) => move.purchaseId && isNewNow(move))
  const isTyped = (move: StockMove) =>
    !move.purchaseId && !move.foundAt && !isLookAtShelf(move) && !isNewBill && !document?.recurringId
  // Whatever was in the books when somebody looked at the shelf stays there, whichever day it has.
  const isSeenSince = (move: StockMove) =>
    followedMoves(move.productId).some((each) => isLookAtShelf(each) && writtenAt(each) > writtenAt(move))
  const isOnOtherDay = (move: StockMove) => {
    const same = samePaperOf(move, removed)
    const isDatedBack = same && same.date > move.date && move.date < isoDay()
    return (isDatedBack || isPutOff(move, same)) && !isSeenSince(move)
  }
  const late = written.filter(
    (move) => isTyped(move) && (isNewNow(move) ? move.date < isoDay() : isOnOtherDay(move)),
  )
  const lateIds = new Set(late.map(({ productId }) => productId))
  // All of what is dated back is asked of, and not only what changes.
  const found = [
    ...changed.filter(({ productId }) => !lateIds.has(productId)),
    ...differencesOf(late, { isNew: true }),
  ]
  askAfter(writes, found)
}

/**
 * For what somebody has just written in a form as of today, once its moves are in the batch: the goods may have moved before he last
 * counted. They went together, so where a count has missed some of them, he is asked of all. At the till nobody is.
 */
export function tellCountsOfNow(
  writes: WriteBatch,
  /** A form that asks for no day may tell of the last few, but of nothing from before the papers that it follows. */
  { hasNoDay, follows }: { readonly hasNoDay?: boolean; readonly follows?: readonly Paper[] } = {},
): void {
  const today = isoDay()
  const since = hasNoDay ? addDays(today, -DAYS_UNTOLD) : today
  const ofToday = newIn(writes).filter(({ date }) => date === today)
  const written = ofToday.map((move) => ({ ...move, date: laterDay(since, lastGoodDay(move)) }))
  // A sale that he has deleted today, of goods that had gone before a count, may only be typed anew.
  const isTypedAnew = ({ productId, gain }: FoundDifference) =>
    followedMoves(productId).some(
      (move) =>
        move.evensOut && move.foundAt && move.qty === -gain && isoDay(Date.parse(writtenAt(move))) === today,
    )
  const isTelling = (difference: FoundDifference) =>
    Math.abs(difference.gain) >= FEWEST_TELLING ||
    isTypedAnew(difference) ||
    !Number.isInteger(difference.gain) ||
    written.some(({ reason }) => reason !== 'sale')
  const typed = { isNew: true, follows: follows?.flatMap(movedBy) }
  if (!differencesOf(written, { ...typed, isOfNow: true }).some(isTelling)) return
  const found = differencesOf(written, typed)
  askAfter(
    writes,
    found.map((difference) => ({ ...difference, isOfNow: true })),
  )
}

/** What has expired was still on its shelf by then. */
function lastGoodDay({ writeOff, batchId = '', date }: StockMove): IsoDay {
  const batch = writeOff === 'expired' ? storedRow('batches', batchId) : undefined
  return (batch && isExpired(batch, date) && batch.expiresAt) || ''
}

/**
 * For goods that may have moved at any time since an earlier paper: a part leaves the shelf when it is fitted, and its repair is
 * billed later. A return that takes a whole sale back asks as the sale's deletion would.
 */
export function tellCountsSince(writes: WriteBatch, paper: Paper): void {
  const own = movesByDocument(getData().stockMoves).get(paper.id)
  const written = newIn(writes).map((move) => {
    const taken = own?.find(({ productId }) => productId === move.productId)
    const { date, createdAt } = taken ? whenMoved(taken) : paper
    // What a look had found was gone by then, though its paper may be of the same day.
    return { ...move, date, writtenAt: taken?.foundAt ? '' : createdAt }
  })
  askAfter(writes, differencesOf(written))
}

type Paper = Pick<InvoiceRecord, 'id' | 'date' | 'createdAt'>

/** An offer has moved nothing yet. */
const movedBy = (paper: Paper) =>
  movesByDocument(getData().stockMoves).get(paper.id)?.map(whenMoved) ?? [paper]

/** Goods of which the books only hear by this batch, with what they are more where they come back in an older unit. */
const newIn = (writes: WriteBatch): readonly StockMove[] =>
  [...changesIn(writes, 'stockMoves').values()].flatMap(({ before, after }) =>
    after && !before && movesGoods(after) && !after.restOf
      ? { ...after, qty: after.qty * (after.unitsBack ?? 1) }
      : NO_ROWS,
  )

/** Once all that follows the batch is in the books. */
export function askAfter(writes: WriteBatch, found: readonly FoundDifference[]): void {
  const since = serverTime()
  const ask = () => askOfFound([...found, ...takenByRuns(writes, found, since)])
  if (found.length > 0) afterwards(writes, () => afterwards(writes, ask))
}

/** What a sale turns out not to have taken, a run that follows it may have: then none of it was on the shelf. */
function takenByRuns(
  writes: WriteBatch,
  found: readonly FoundDifference[],
  since: IsoTime,
): readonly FoundDifference[] {
  const own = changesIn(writes, 'stockMoves')
  const isOfRun = (move: StockMove) =>
    (move.evensOut || move.productionId) && writtenAt(move) >= since && !own.has(move.id)
  return [...groupBy(found, ({ productId }) => productId)].flatMap(([productId, [difference]]) =>
    followedMoves(productId).flatMap((move) =>
      difference && isOfRun(move)
        ? { ...difference, gain: move.qty, moveIds: [move.id, takenBackId(move.id)] }
        : NO_ROWS,
    ),
  )
}

type Typed = Pick<FoundDifference, 'isNew' | 'isOfNow' | 'follows' | 'isGone'>

const differencesOf = (written: readonly StockMove[], typed?: Typed) =>
  [...groupBy(written, (move) => move.productId).values()].flatMap((moves) =>
    differenceOf(moves, { moveIds: moves.map(({ id }) => id), ...typed }),
  )

/** When somebody has missed goods on the shelf that had gone by then, and are only written now. */
export function missedAt(gone: Pick<StockMove, 'productId' | 'date' | 'qty'>): IsoTime | undefined {
  const move: StockMove = { ...gone, id: '', reason: 'purchase', createdAt: isoTime() }
  return differenceOf([move], { moveIds: NO_ROWS, isNew: true, isGone: true })[0]?.foundAt
}

const takenBackId = (id: RecordId) => `${id}-then`

/** Gives what somebody may have found already. */
function tellDifference(
  writes: WriteBatch,
  moves: readonly StockMove[],
  document: InvoiceRecord | undefined,
): readonly FoundDifference[] {
  const [first] = moves
  const qty = roundQty(sumOf(moves, (move) => move.qty))
  // Counts know of each other by their place.
  if (!first || first.reason === 'count' || qty === 0) return NO_ROWS
  const { productId, date, createdAt, device, offline, writtenAt } = first
  const id = nextMoveId(`${first.id}-${productId}`)
  const product = followedProduct(productId)
  const isBill = moves.some((move) => move.purchaseId)
  const wasFound = moves.find((move) => move.foundAt)
  const found = moves.some((move) => isPutOff(move, wasFound)) ? undefined : wasFound
  const back = product && changeTakenBack(product, first, qty, followedMoves(productId))
  // What a count has found in an older unit, it goes on making up for in that one: the shelf of today stays as it is.
  const isOfOlderUnit = moves.every((move) => move.foundAt && unitsNow(move, getData().stockMoves) !== 1)
  // A bill says itself whether its goods had been found. Those of another paper had been, but for what changes now.
  const foundAt = found && (isBill || isOfOlderUnit) ? found.foundAt : back?.foundAt
  const shared = {
    productId,
    // Both were found, or neither: only so they go on cancelling each other out, whatever the pack turns out to hold.
    pack: found && !foundAt ? undefined : packOfAll(moves, product),
    mergedFrom: found?.mergedFrom,
    unitSince: product?.unitSince,
    date,
    createdAt,
    reason: 'sale',
    evensOut: true,
  } as const
  const now = { ...shared, id, qty, foundAt, ...signatureNow(serverTime()) }
  const taken = { id: takenBackId(id), qty: -qty, foundAt: found?.foundAt ?? foundAt }
  const then = { ...shared, ...taken, device, offline, writtenAt }
  for (const move of [now, then]) batchPut(writes, 'stockMoves', withoutAbsent(move))
  if (foundAt || back) return NO_ROWS
  if (found?.foundAt) return [{ productId, gain: qty, foundAt: found.foundAt, moveIds: [now.id] }]
  const moveIds = [now.id, then.id]
  if (!document || moves.some(({ createdBy }) => createdBy))
    return differenceOf(moves, { moveIds, follows: [whenMoved(first)] })
  // By the books, what an edit adds to a sale leaves the shelf now. It may have gone with the rest of it.
  const added = moves.map((move) => ({ ...move, writtenAt: document.createdAt }))
  const ownIds = moves.map((move) => move.id)
  return differenceOf(added, { moveIds: [...ownIds, ...moveIds], isNew: true, isOfNow: date === isoDay() })
}

/** The pack in which all of them came or went, as it is today: so are their quantities, with the rests. */
function packOfAll(moves: readonly StockMove[], product: Product | undefined): PackSize | undefined {
  const papers = moves.filter(({ restOf }) => !restOf)
  const [unit, ...others] = new Set(
    papers.map((move) => inTheirPack(move, getData().stockMoves).pack?.unit ?? ''),
  )
  const pack = others.length === 0 && unit ? packOfCode(product?.packs, { unit }) : undefined
  return pack && { unit: pack.unit, per: pack.per }
}

function differenceOf(
  moves: readonly StockMove[],
  { moveIds, ...typed }: Pick<FoundDifference, 'moveIds'> & Typed,
): readonly FoundDifference[] {
  const [paper] = moves
  const product = followedProduct(paper?.productId ?? '')
  const gain = roundQty(sumOf(moves, ({ qty }) => qty))
  const isCounted = product?.trackStock && !product.serialized
  if (!paper || !isCounted || gain === 0 || !haveArrived('stockMoves')) return NO_ROWS
  const { booksClosedThrough } = getData().settings ?? {}
  const own = followedMoves(product.id)
  const foundAt = foundAlready(product, paper, { gain, ...typed }, own, booksClosedThrough)
  return foundAt ? [{ productId: product.id, gain, foundAt, moveIds, isNew: typed.isNew }] : NO_ROWS
}

/** Where two phones do the same unseen by each other, both write the same move, and it counts once. */
export function nextMoveId(name: string): RecordId {
  let place = 0
  while (storedRow('stockMoves', moveIdAt(name, place))) place++
  return moveIdAt(name, place)
}
