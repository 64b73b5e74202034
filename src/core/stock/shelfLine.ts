/**
 * What stood on a product's shelf along its moves. It is kept with them, so that a change replays only what comes after it: of
 * years of sales that is mostly little.
 */
import type { MoneyAmount } from '@/core/values/money'
import { roundQty } from '@/core/values/units'
import { takerOf } from './stockMove'
import { averageCost, type CostAnchor, type CostedMove, costAfter, takenInOrder, withBill } from './valuation'

type Line = {
  readonly anchor: CostAnchor
  /** Once each move has been made, as far as anybody has asked. */
  readonly shelves: CostAnchor[]
  /** Some of the moves count the goods in another unit or size, or have done so. */
  readonly isRecounted: boolean
}

/** The moves with which a product begins before a change and after it. */
type Head<Move> = {
  readonly length: number
  readonly shelf: CostAnchor
  /** All that a unit had cost by then. */
  readonly costs: ReadonlySet<MoneyAmount>
  /** What comes then, without the change and with it. */
  readonly tail: readonly Move[]
  readonly tailAnew: readonly Move[]
  /** Some of them count the goods in another unit: they are replayed in an order of their own, and all of them. */
  readonly isRecounted: boolean
}

const lines = new WeakMap<readonly CostedMove[], Line>()

/** Says that a product's moves have taken the place of others. What both begin with is not replayed again. */
export function keepLine(before: readonly CostedMove[], after: readonly CostedMove[]): void {
  const line = lines.get(before)
  if (!line) return
  let shared = lengthShared(before, after)
  const isRecounted = line.isRecounted || comeInto(before, after, shared).some(isReplayedWhole)
  // Another line of a bill changes what the first has cost.
  while (isWithinDocument(before, shared) || isWithinDocument(after, shared)) shared--
  lines.set(after, { ...line, shelves: line.shelves.slice(0, shared), isRecounted })
}

function lengthShared(some: readonly CostedMove[], others: readonly CostedMove[]): number {
  let length = 0
  while (length < some.length && some[length] === others[length]) length++
  return length
}

/** What stands between the moves with which both begin, and those with which both end. */
function comeInto(
  before: readonly CostedMove[],
  after: readonly CostedMove[],
  shared: number,
): readonly CostedMove[] {
  return after.slice(shared, after.length - lengthSharedAtEnd(before, after, shared))
}

/** `shared` is how many they begin with. */
function lengthSharedAtEnd(
  some: readonly CostedMove[],
  others: readonly CostedMove[],
  shared: number,
): number {
  const most = Math.min(some.length, others.length) - shared
  let length = 0
  while (length < most && some[some.length - 1 - length] === others[others.length - 1 - length]) length++
  return length
}

function lineOf(anchor: CostAnchor, moves: readonly CostedMove[]): Line {
  const known = lines.get(moves)
  if (known?.anchor.qty === anchor.qty && known.anchor.cost === anchor.cost) return known
  const line = { anchor, shelves: [], isRecounted: known?.isRecounted ?? moves.some(isReplayedWhole) }
  lines.set(moves, line)
  return line
}

function shelvesAlong(
  { anchor, shelves }: Pick<Line, 'anchor' | 'shelves'>,
  moves: readonly CostedMove[],
  length: number,
): readonly CostAnchor[] {
  let { qty, cost } = shelves.at(-1) ?? anchor
  for (const move of moves.slice(shelves.length, length)) {
    cost = costAfter(withBill(move, shelves.length, moves), qty, cost)
    qty = roundQty(qty + move.qty)
    shelves.push({ qty, cost })
  }
  return shelves
}

/** It counts goods in another unit, or is what the shelf has gained or lost by that. */
export const isOfRecount = ({ recount, restOf }: CostedMove) => Boolean(recount ?? restOf)

/** The same also where packs turned out to hold more: whatever came or went before is read in their true size. */
const isReplayedWhole = (move: CostedMove) => isOfRecount(move) || move.packsNow !== undefined

/** What stands on the shelf after all of a product's moves. Only those that came since the last time are replayed. */
export function shelfNow(anchor: CostAnchor, moves: readonly CostedMove[]): CostAnchor {
  const line = lineOf(anchor, moves)
  if (!line.isRecounted) return shelvesAlong(line, moves, moves.length).at(-1) ?? anchor
  const { cost, onHand: qty } = averageCost(anchor, moves)
  return { qty, cost }
}

/** Whether one document has moves on both sides of this place: what it took of the goods has one cost, or what it brought. */
function isWithinDocument(moves: readonly CostedMove[], at: number): boolean {
  if (moves[at - 1]?.evensOut) return true
  let next = at
  while (moves[next]?.evensOut) next++
  const idOf = (move: CostedMove | undefined) => move && (takerOf(move) ?? move.purchaseId)
  const id = idOf(moves[next])
  return id !== undefined && id === idOf(moves[at - 1])
}

/**
 * Of one product's moves before a change and after it, both in the order of the shelf. It ends where nothing is missing, and with
 * a whole document.
 */
export function headOf<Move extends CostedMove>(
  anchor: CostAnchor,
  before: readonly Move[],
  after: readonly Move[],
): Head<Move> {
  const line = lineOf(anchor, before)
  const shared = lengthShared(before, after)
  const isRecounted = line.isRecounted || comeInto(before, after, shared).some(isReplayedWhole)
  let length = isRecounted ? 0 : shared
  const shelves = shelvesAlong(line, before, length)
  while (
    (shelves[length - 1]?.qty ?? 0) < 0 ||
    isWithinDocument(before, length) ||
    isWithinDocument(after, length)
  )
    length--
  const costs = new Set<MoneyAmount>()
  let latest: MoneyAmount | undefined
  for (const { cost } of shelves.slice(0, length)) {
    if (cost !== latest) costs.add(cost)
    latest = cost
  }
  const [tail, tailAnew] = [before.slice(length), after.slice(length)]
  if (!isRecounted) for (const moves of [tail, tailAnew]) takenInOrder(moves)
  return { length, shelf: shelves[length - 1] ?? anchor, costs, tail, tailAnew, isRecounted }
}

/** Some of a product's moves, and the shelf as they found it. */
export type Stretch<Move> = { readonly shelf: CostAnchor; readonly moves: readonly Move[] }

type Reach<Move> = {
  readonly before: readonly Stretch<Move>[]
  readonly after: readonly Stretch<Move>[]
  /** All that a unit had cost outside of them. */
  readonly costs: ReadonlySet<MoneyAmount>
}

/**
 * Where a change of a product's moves may change what goods cost that were taken: wherever the average is another by it, or
 * something is missing. Of years of sales that is little.
 */
export function reachOf<Move extends CostedMove>(
  anchor: CostAnchor,
  before: readonly Move[],
  after: readonly Move[],
): Reach<Move> {
  const { length, shelf, costs: known, tail, tailAnew, isRecounted } = headOf(anchor, before, after)
  if (isRecounted)
    return { before: [{ shelf, moves: tail }], after: [{ shelf, moves: tailAnew }], costs: known }

  const shelves = shelvesAlong(lineOf(anchor, before), before, before.length).slice(length)
  const shelvesAnew = shelvesAlong({ anchor: shelf, shelves: [] }, tailAnew, tailAnew.length)
  const reached: { before: Stretch<Move>[]; after: Stretch<Move>[] } = { before: [], after: [] }
  const costs = new Set(known)
  const more = tailAnew.length - tail.length
  // Places in both: where a stretch has begun, and the last where one might.
  let begun: readonly [number, number] | undefined = [0, 0]
  let calm = begun
  const end = (at: number, atAnew: number) => {
    if (!begun) return
    const [from, fromAnew] = begun
    reached.before.push(stretch(shelves[from - 1] ?? shelf, tail.slice(from, at)))
    reached.after.push(stretch(shelvesAnew[fromAnew - 1] ?? shelf, tailAnew.slice(fromAnew, atAnew)))
    begun = undefined
  }
  for (let at = tail.length - lengthSharedAtEnd(tail, tailAnew, 0); at <= tail.length; at++) {
    const atAnew = at + more
    const [here, hereAnew] = [shelves[at - 1] ?? shelf, shelvesAnew[atAnew - 1] ?? shelf]
    if (here.cost !== hereAnew.cost || here.qty < 0 || hereAnew.qty < 0) {
      begun ??= calm
      continue
    }
    if (!begun) costs.add(here.cost)
    if (isWithinDocument(tail, at) || isWithinDocument(tailAnew, atAnew)) continue
    end(at, atAnew)
    calm = [at, atAnew]
  }
  end(tail.length, tailAnew.length)
  return { ...reached, costs }
}

function stretch<Move extends CostedMove>(shelf: CostAnchor, moves: readonly Move[]): Stretch<Move> {
  takenInOrder(moves)
  return { shelf, moves }
}
