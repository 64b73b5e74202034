/** What goods cost the sales and the production runs that took them, also where they were sold before their bill was typed. */
import { addTo, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { isSameUnitCost, type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { type Quantity, roundQty } from '@/core/values/units'
import type { Stretch } from './shelfLine'
import { dayOnShelf, takerOf } from './stockMove'
import { type CostAnchor, type CostedMove, costAfter, costOnPaper, inOrder } from './valuation'

/** What one document took of a product. */
export type Taken = {
  readonly moves: CostedMove[]
  qty: Quantity
  worth: MoneyAmount
  /** The day since which it has this cost. */
  costedOn: IsoDay
}

/** Some of it was not there yet: its bill was typed later, or is yet to be. */
type Short = {
  readonly taken: Taken
  qty: Quantity
  cost: MoneyAmount
  /** How many one of those that were taken is by now, where another unit has been counted since. */
  units: number
}

type CostsTaken = {
  /** By the ids of the moves: the average, but for goods that were not there yet what those cost that came for them. */
  readonly costs: ReadonlyMap<RecordId, MoneyAmount>
  /** Only of the latter. */
  readonly late: ReadonlyMap<RecordId, MoneyAmount>
  /** How much of what a move took is yet to come. */
  readonly missing: ReadonlyMap<RecordId, Quantity>
  readonly taken: readonly Readonly<Taken>[]
}

/**
 * What goods cost those that took them. An overdrawn shelf takes the cost of what comes outright, and so do these. What is missing
 * had cost something, also where the only bill that told it is gone: `costKept`, as its product says.
 */
export function costsTakenAlong(
  anchor: CostAnchor,
  moves: Rows<CostedMove>,
  salesOf: (back: CostedMove) => readonly RecordId[],
  costKept: MoneyAmount = 0,
): CostsTaken {
  const costs = new Map<RecordId, MoneyAmount>()
  // Nobody knows who took what was missing from the start.
  const byNobody = { moves: [], qty: 0, worth: 0, costedOn: '' }
  const short: Short[] =
    anchor.qty < 0 ? [{ taken: byNobody, qty: -anchor.qty, cost: anchor.cost, units: 1 }] : []
  const filled = new Set<Taken>()
  const allTaken: Taken[] = []
  let { cost, qty: onHand } = anchor
  for (const move of inOrder(moves)) {
    if (move.evensOut) continue
    const [heldQty, heldCost] = [onHand, cost]
    cost = costAfter(move, heldQty, heldCost)
    onHand = roundQty(heldQty + move.qty)
    costs.set(move.id, costOnPaper(move, cost))
    if (move.countedAnew || move.typedCost !== undefined) {
      // Of a few grams that are missing, none may be left in a larger unit.
      const units = onHand / heldQty || 1
      for (const part of short) {
        part.qty *= units
        part.units *= units
        part.cost /= units
      }
    } else if (move.qty < 0) {
      const taken = takenWith(move, allTaken.at(-1))
      if (taken !== allTaken.at(-1)) allTaken.push(taken)
      const { sized = 1 } = move
      taken.qty -= move.qty / sized
      taken.worth -= move.qty * heldCost
      const qty = Math.min(-move.qty, -onHand)
      if (qty > 0) short.push({ taken, qty, cost: heldCost, units: sized })
    } else {
      const sales = heldQty < 0 && move.reason === 'return' ? salesOf(move) : NO_ROWS
      const isOwn = ({ taken: { moves: own } }: Short) => sales.includes(own[0]?.invoiceId ?? '')
      for (let come = Math.min(move.qty, -heldQty); come > 0 && short[0]; ) {
        const own = short.find(isOwn)
        const part = own ?? short[0]
        const qty = Math.min(come, part.qty)
        // What comes back of a sale tells nothing of its cost.
        if (own) part.taken.qty -= qty / part.units
        const { costOnBill = move.unitCost ?? part.cost } = move
        part.taken.worth += qty * ((own ? 0 : costOnBill) - part.cost)
        part.taken.costedOn = dayOnShelf(move)
        filled.add(part.taken)
        part.qty = roundQty(part.qty - qty)
        come = roundQty(come - qty)
        if (part.qty <= 0) short.splice(short.indexOf(part), 1)
      }
    }
    if (onHand >= 0) short.length = 0
    if (cost === heldCost && !move.countedAnew) continue
    // What others had cost that came, or what was typed, is that of the missing goods as well, until their bill tells another.
    for (const part of short) {
      if (isSameUnitCost(part.cost, cost)) continue
      part.taken.worth += part.qty * (cost - part.cost)
      part.taken.costedOn = dayOnShelf(move)
      part.cost = cost
      filled.add(part.taken)
    }
  }
  if (cost === 0 && costKept > 0) {
    for (const { taken, qty } of short) {
      taken.worth += qty * costKept
      filled.add(taken)
    }
  }
  const late = new Map<RecordId, MoneyAmount>()
  for (const { moves: own, worth, qty } of filled)
    if (qty > 0) for (const { id } of own) late.set(id, roundUnitCost(worth / qty, qty))
  for (const [id, known] of late) costs.set(id, known)
  const missing = new Map<RecordId, Quantity>()
  for (const { taken: by, qty } of short) for (const { id } of by.moves) addTo(missing, id, qty)
  return { costs, late, missing, taken: allTaken }
}

/** The same over some of a product's moves, each with its document. */
export function costsTakenOver(
  stretches: readonly Stretch<CostedMove>[],
  salesOf: (back: CostedMove) => readonly RecordId[],
  costKept?: MoneyAmount,
): Pick<CostsTaken, 'costs' | 'missing'> {
  const taken = stretches.map(({ shelf, moves }) => costsTakenAlong(shelf, moves, salesOf, costKept))
  return {
    costs: new Map(taken.flatMap(({ costs }) => [...costs])),
    missing: new Map(taken.flatMap(({ missing }) => [...missing])),
  }
}

/** Several moves of one document share a cost. */
export const isOfSameTaker = (last: CostedMove, move: CostedMove): boolean =>
  Boolean(takerOf(move)) && takerOf(last) === takerOf(move) && last.createdAt === move.createdAt

function takenWith(move: CostedMove, latest: Taken | undefined): Taken {
  const last = latest?.moves[0]
  if (!latest || !last || !isOfSameTaker(last, move))
    return { moves: [move], qty: 0, worth: 0, costedOn: dayOnShelf(move) }
  latest.moves.push(move)
  return latest
}
