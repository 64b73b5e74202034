/**
 * What the batches of a product hold where goods also left without naming one. They left the batches that were on the shelf by
 * then, the first to expire before the others. What comes later loses nothing, but for what was missing before it came.
 */
import { type Product, roundStock } from '@/core/catalogue/product'
import { kept, NO_ROWS, type Rows } from '@/core/records/lists'
import { mendSorted } from '@/core/records/sorted'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import type { BatchesLeft, LiveBatch, StockBatch } from './batches'
import { movesNow, productMovesNow } from './recounts'
import { inShelfOrder, movesOfProduct, type StockMove } from './stockMove'
import { inTrueSizes } from './trueSizes'

/** Goods that came or left, or a batch that came with all that its own moves leave of it. */
type Step = Pick<StockMove, 'id' | 'date' | 'movedOn' | 'createdAt' | 'billedAt' | 'qty' | 'broughtIn'> & {
  readonly batch?: StockBatch
  /** Somebody tells how much of what is on the shelf is of the batch. */
  readonly told?: Quantity
}

/** A first quantity that is put right changes the batches which are there by then, and not those from the start. */
const whenTold = (step: Step): Step =>
  step.broughtIn === undefined ? step : { ...step, movedOn: undefined, billedAt: undefined }

const inToldOrder = (a: Step, b: Step) => inShelfOrder(whenTold(a), whenTold(b))

/** Those of a merge, or for counts alone, cancel each other out, and another unit brings nothing. */
const isUnnamed = ({ batchId, evensOut, mergeId, countedAnew }: StockMove) =>
  !batchId && !evensOut && !mergeId && !countedAnew

/** Of one product's moves those that name no batch, in the order of the shelf. They are few beside years of sales. */
const unnamedIn = kept(
  (moves: readonly StockMove[]): readonly StockMove[] => moves.filter(isUnnamed).sort(inToldOrder),
  (line, { gone, come }) => mendSorted(line, { gone, come: come.filter(isUnnamed) }, inToldOrder),
)

/** `byMoves` is what their own moves leave of the batches, in FEFO order. One that is used up may be missing in the answer. */
export function batchesAlong(
  { id: productId, stock }: Pick<Product, 'id' | 'stock'>,
  byMoves: readonly LiveBatch[],
  moves: Rows<StockMove>,
): BatchesLeft {
  if (!byMoves.some(({ left }) => left > 0)) return new Map()
  const own = productMovesNow(productId, moves)
  const come = byMoves.flatMap(({ batch, left }) =>
    left === 0 && batch.purchaseId ? NO_ROWS : stepsOf(batch, left, own),
  )
  const sized = movesNow(inTrueSizes(movesOfProduct(productId, moves)), moves)
  const steps = mendSorted<Step>(unnamedIn(sized), { gone: NO_ROWS, come }, inToldOrder)

  const places = new Map(byMoves.map(({ batch }, place) => [batch, place]))
  /** The batches that are there, the first to expire before the others. */
  let shelf: { readonly batch: StockBatch; left: Quantity }[] = []
  /** The goods in no batch. Below 0 for those that are missing. */
  let loose = stock - sumOf(steps, ({ qty }) => qty)

  const leftOf = (batch: StockBatch) => shelf.find((held) => held.batch === batch)?.left ?? 0

  function put(batch: StockBatch, left: Quantity): void {
    const others = shelf.filter((held) => held.batch !== batch)
    const held = left > 0 ? [...others, { batch, left }] : others
    shelf = held.sort((a, b) => (places.get(a.batch) ?? 0) - (places.get(b.batch) ?? 0))
  }

  function takeMissing(most = Infinity): void {
    let missing = Math.min(most, -loose)
    while (missing > 0 && shelf[0]) {
      const [first] = shelf
      const gone = Math.min(missing, first.left)
      first.left -= gone
      loose += gone
      missing -= gone
      if (first.left <= 0) shelf.shift()
    }
  }

  // First goods that were never there, or had been all along, are of the batch that came with them, where that held them all.
  const firstBatch = byMoves.find(({ batch }) => batch.opening && !batch.purchaseId)?.batch
  for (const step of steps) {
    const isOfFirst = step.broughtIn !== undefined && roundStock(loose) <= 0
    const { qty, told, batch = isOfFirst ? firstBatch : undefined } = step
    if (batch && told !== undefined) {
      // What is missing by that may be written a moment later.
      loose -= told - leftOf(batch)
      put(batch, told)
    }
    if (batch && qty > 0) {
      takeMissing()
      put(batch, leftOf(batch) + qty)
      takeMissing()
    } else {
      const own = batch ? Math.min(leftOf(batch), -qty) : 0
      if (batch && own > 0) put(batch, leftOf(batch) - own)
      loose += qty + own
      takeMissing(-qty - own)
    }
  }
  takeMissing()
  return new Map(shelf.map(({ batch, left }) => [batch.id, roundStock(left)]))
}

/** `byMoves` is what its own moves leave of the batch. Mostly that tells all, and nobody goes through years of sales. */
function stepsOf(batch: StockBatch, byMoves: Quantity, moves: readonly StockMove[]): readonly Step[] {
  const { id, purchaseId, opening = 0, told = NO_ROWS, receivedOn: date, createdAt } = batch
  const ownMoves = () => moves.filter(({ batchId }) => batchId === id)
  if (told.length > 0) {
    const tellings = told.map(({ at, qty }) => {
      return { id, date: isoDay(Date.parse(at)), createdAt: at, qty: 0, batch, told: qty }
    })
    return [...tellings, ...ownMoves().map((move) => ({ ...move, batch }))]
  }
  const left = Math.max(0, byMoves)
  const begun = { id, date, createdAt, batch }
  const come = purchaseId ? { ...begun, qty: left } : { ...begun, qty: left - opening, told: opening }
  if (byMoves >= 0) return [come]
  // More was taken than it ever held: the last of them took that from others.
  const beyond = ownMoves().sort(inToldOrder).slice(-1)
  return [come, ...beyond.map((last) => ({ ...last, qty: byMoves }))]
}
