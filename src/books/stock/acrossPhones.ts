/** What phones that write stock moves, each at times without a line, let each other know. */
import { haveArrived } from '@/books/frame/arrival'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { foundAlready } from '@/core/stock/foundGoods'
import { moveIdAt, movesByDocument, type StockMove, writtenAt } from '@/core/stock/stockMove'
import { type IsoTime, isoDay, isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { thisDevice } from '@/store/base/thisDevice'
import { getData, storedRow } from '@/store/state/snapshot'
import { inContact } from '@/store/sync/progress'
import { clockBehind, serverTime } from '@/store/sync/serverClock'
import { batchPut } from '@/store/writes/batch'
import { followedMoves, followedProduct } from './deletedGoods'

/** Enough to tell the phones of a business apart: it stands on every move. */
const DEVICE_LETTERS = 8

/**
 * With the device on which it was first written, so that a count can tell what it was made without. The moves of an
 * edited document are as old as the document, and what comes back from the trash is as it was.
 */
export function signed(move: StockMove, removed: readonly StockMove[]): StockMove {
  if (move.createdBy || move.restOf) return move
  const { unitSince } = { ...followedProduct(move.productId) }
  if (isNew(move, removed)) {
    const signature = signatureNow(clockBehind() ? serverTime() : undefined)
    return withoutAbsent({ ...move, ...signature, unitSince })
  }
  const { device, offline, writtenAt } = { ...earlierOf(move, removed) }
  const isOfUnit = unitSince && unitSince < (writtenAt ?? move.createdAt ?? '')
  // What stood on its document goes on speaking of the same unit.
  const same = removed.find((other) => other.productId === move.productId && isAsOld(other, move))
  const unit = same
    ? { unitSince: same.unitSince, unitUntil: same.unitUntil }
    : { unitSince: isOfUnit ? unitSince : undefined }
  // Also of what an edit adds, which is as late as the rest of it.
  return withoutAbsent({ ...move, device, offline, writtenAt, updatedAt: isoTime(), ...unit })
}

const ownDevice = () => thisDevice().slice(-DEVICE_LETTERS)

/** Whether this device has written a document, and no other has changed it since, as far as is known. */
export function isOwnDocument(id: RecordId): boolean {
  const moves = movesByDocument(getData().stockMoves).get(id) ?? NO_ROWS
  return moves.length > 0 && moves.every(({ device }) => device === ownDevice())
}

const signatureNow = (writtenAt: IsoTime | undefined) => ({
  device: ownDevice(),
  offline: !inContact() || undefined,
  writtenAt,
})

function isNew(move: StockMove, removed: readonly StockMove[]): boolean {
  const { createdBy, invoiceId = '', purchaseId = '', restOf = '' } = move
  const document = storedRow('invoices', invoiceId) ?? storedRow('purchases', purchaseId)
  return !(createdBy || document || storedRow('stockMoves', restOf) || earlierOf(move, removed))
}

const isAsOld = (move: StockMove, other: StockMove) => move.createdAt === other.createdAt

const earlierOf = (move: StockMove, removed: readonly StockMove[]) =>
  removed.find((other) => isAsOld(other, move))

/**
 * What is edited, deleted or restored stays as old as it was, so a count that was made without the change would not
 * notice it. Two more moves tell each product's difference, one as of now and one taking it back as of then. Where somebody had
 * found that difference on the shelf, they name his count, and so they do for what is typed late.
 */
export function tellCounts(
  writes: WriteBatch,
  removed: readonly StockMove[],
  written: readonly StockMove[] = NO_ROWS,
): void {
  const gone = removed.map((move) => ({ ...move, qty: -move.qty }))
  const older = written.filter((move) => !isNew(move, removed))
  for (const moves of groupBy([...gone, ...older], (move) => move.productId).values()) {
    tellDifference(writes, moves, foundIn(moves, false))
  }
  const late = written.filter((move) => move.date < isoDay() && isNew(move, removed))
  for (const moves of groupBy(late, (move) => move.productId).values()) {
    // Whoever types a bill is asked himself.
    const foundAt = moves.some(({ purchaseId }) => purchaseId) ? undefined : foundIn(moves, true)
    if (foundAt) tellDifference(writes, moves, foundAt)
  }
}

/** The products whose shelves stay as somebody has found them when a document with these moves is deleted. */
export function shelvesFoundWithout(removed: readonly StockMove[]): RecordId[] {
  const gone = removed.map((move) => ({ ...move, qty: -move.qty }))
  const byProduct = groupBy(gone, ({ productId }) => productId)
  return [...byProduct].flatMap(([productId, moves]) => (foundIn(moves, false) ? productId : []))
}

/** When somebody has found these goods on the shelf, or missed them there. */
function foundIn(moves: readonly StockMove[], isNew: boolean): IsoTime | undefined {
  const [paper] = moves
  const product = followedProduct(paper?.productId ?? '')
  const gain = roundQty(sumOf(moves, ({ qty }) => qty))
  const ofBill = moves.find(({ foundAt }) => foundAt)?.foundAt
  const isCounted = product?.trackStock && !product.serialized
  if (ofBill || !paper || !isCounted || gain === 0 || !haveArrived('stockMoves')) return ofBill
  const { booksClosedThrough } = getData().settings ?? {}
  return foundAlready(product, paper, { gain, isNew }, followedMoves(product.id), booksClosedThrough)
}

/** `foundAt` is of the count that had found it. */
function tellDifference(writes: WriteBatch, moves: readonly StockMove[], foundAt: IsoTime | undefined): void {
  const [first] = moves
  const qty = roundQty(sumOf(moves, (move) => move.qty))
  // Counts know of each other by their place.
  if (!first || first.reason === 'count' || qty === 0) return
  const { productId, date, createdAt, device, offline } = first
  const id = nextMoveId(`${first.id}-${productId}`)
  const { unitSince } = { ...followedProduct(productId) }
  const ofBill = moves.find((move) => move.foundAt)
  const { mergedFrom } = { ...ofBill }
  // Of a late sale the count had known nothing, but of its goods it had.
  const isLate = foundAt && !ofBill && foundAt < writtenAt(first)
  const found = { foundAt, mergedFrom, reason: 'sale', evensOut: true } as const
  const shared = { ...found, productId, unitSince, date, createdAt }
  const now = { ...shared, id, qty, ...signatureNow(serverTime()) }
  const then = {
    ...shared,
    id: `${id}-then`,
    qty: -qty,
    device,
    offline,
    writtenAt: isLate ? foundAt : first.writtenAt,
  }
  for (const move of [now, then]) batchPut(writes, 'stockMoves', withoutAbsent(move))
}

/** Where two phones do the same unseen by each other, both write the same move, and it counts once. */
export function nextMoveId(name: string): RecordId {
  let place = 0
  while (storedRow('stockMoves', moveIdAt(name, place))) place++
  return moveIdAt(name, place)
}
