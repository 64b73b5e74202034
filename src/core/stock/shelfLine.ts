/**
 * What stood on a product's shelf along its moves. It is kept with them, so that a change replays only what comes after it: of
 * years of sales that is mostly little.
 */
import type { MoneyAmount } from '@/core/values/money'
import { roundQty } from '@/core/values/units'
import { type CostAnchor, type CostedMove, costAfter } from './valuation'

/** Once a move has been made. */
type Shelf = CostAnchor & {
  /** Some of them count the goods in another unit. */
  readonly isRecounted: boolean
}

type Line = { readonly anchor: CostAnchor; readonly shelves: Shelf[] }

/** The moves with which a product begins before a change and after it. */
export type Head = {
  readonly length: number
  readonly shelf: CostAnchor
  /** All that a unit had cost by then. */
  readonly costs: ReadonlySet<MoneyAmount>
}

const lines = new WeakMap<readonly CostedMove[], Line>()

/** Says that a product's moves have taken the place of others. What both begin with is not replayed again. */
export function keepLine(before: readonly CostedMove[], after: readonly CostedMove[]): void {
  const line = lines.get(before)
  if (line) lines.set(after, { ...line, shelves: line.shelves.slice(0, lengthShared(before, after)) })
}

function lengthShared(some: readonly CostedMove[], others: readonly CostedMove[]): number {
  let length = 0
  while (length < some.length && some[length] === others[length]) length++
  return length
}

function shelvesAlong(anchor: CostAnchor, moves: readonly CostedMove[]): readonly Shelf[] {
  const known = lines.get(moves)
  const isSame = known?.anchor.qty === anchor.qty && known.anchor.cost === anchor.cost
  const shelves: Shelf[] = isSame ? known.shelves : []
  lines.set(moves, { anchor, shelves })
  let shelf = shelves.at(-1) ?? { ...anchor, isRecounted: false }
  for (const move of moves.slice(shelves.length)) {
    shelf = shelfAfter(shelf, move)
    shelves.push(shelf)
  }
  return shelves
}

function shelfAfter({ qty, cost, isRecounted }: Shelf, move: CostedMove): Shelf {
  return {
    qty: qty + move.qty,
    cost: costAfter(move, qty, cost),
    isRecounted: isRecounted || isOfRecount(move),
  }
}

const isOfRecount = ({ recount, restOf }: CostedMove) => Boolean(recount ?? restOf)

/** Whether one document has moves on both sides of this place: what it took of the goods has one cost. */
function isWithinDocument(moves: readonly CostedMove[], at: number): boolean {
  let next = at
  while (moves[next]?.evensOut) next++
  const { invoiceId } = moves[next] ?? {}
  return invoiceId !== undefined && invoiceId === moves[at - 1]?.invoiceId
}

/**
 * Of one product's moves before a change and after it, both in the order of the shelf. It ends where nothing is missing, and with
 * a whole document.
 */
export function headOf(
  anchor: CostAnchor,
  before: readonly CostedMove[],
  after: readonly CostedMove[],
): Head {
  const shelves = shelvesAlong(anchor, before)
  const shared = lengthShared(before, after)
  // Goods that were counted in another unit are replayed in an order of their own.
  const isRecounted = shelves.at(-1)?.isRecounted || after.slice(shared).some(isOfRecount)
  let length = isRecounted ? 0 : shared
  while (
    before[length - 1]?.evensOut ||
    roundQty(shelves[length - 1]?.qty ?? 0) < 0 ||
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
  return { length, shelf: shelves[length - 1] ?? anchor, costs }
}
