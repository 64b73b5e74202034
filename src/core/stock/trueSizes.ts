/**
 * One product's moves as if it had always been known what its packs hold. A box of 20 that turned out to hold 24 brought 24 from the
 * first day on, and what the correction itself moved is none any more.
 */
import { addTo, byId, groupBy, NO_ROWS, perList, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import {
  type Gain,
  gainsOf,
  holdsResizes,
  inTheirPack,
  movesNow,
  staysAsTold,
  unitsNow,
  unitsTruly,
} from './recounts'
import { countsAnew, hadPartIn, inShelfOrder, type StockMove, writtenAt } from './stockMove'

export type SizedMove = StockMove & {
  /** How many one of the pieces truly is of which its paper speaks. */
  readonly sized?: number
}

/** As a list shows them: each with all that truly came or went, in the unit of today. The sum stays the same. */
export const listedMoves = (all: readonly StockMove[], moves: Rows<StockMove>): readonly StockMove[] =>
  withWhole(movesNow(inTrueSizes(all), moves))

type Recount = { readonly id: RecordId; readonly units: number }

/** Worked out once for a list: whoever edits the packs asks with every letter that he types. */
export const inTrueSizes = perList((moves: readonly StockMove[]): readonly SizedMove[] => {
  if (!holdsResizes(moves)) return moves
  /** What a change of the unit brings more, as there had been more to be counted anew. */
  const more = new Map<RecordId, Quantity>()
  const gains: (Gain & { readonly goods: StockMove })[] = []
  const sized = moves.flatMap((move): readonly SizedMove[] | SizedMove => {
    if (move.packsNow) return { ...move, qty: move.untold ?? 0 }
    if (byId(moves).get(move.restOf ?? '')?.packsNow) return NO_ROWS
    const { qty, unitsBack = 1, unitCost, typedCost } = move
    // A carton that was the unit by then has cost what was typed for it, whatever it holds.
    const truly = typedCost && qty === 0 ? unitsTruly(move, moves) / unitsNow(move, moves) : 1
    if (typedCost && truly !== 1) return { ...move, typedCost: typedCost / truly }
    // A count that names its pack has found so many of these more, or fewer.
    const isKept = staysAsTold(move) && !(move.shelfCount && move.pack)
    // Of two that cancel each other out, another phone may have written one.
    if (qty === 0 || countsAnew(move) || move.evensOut || isKept) return move
    let gain = 0
    const before: Recount[] = []
    for (const { whole, beyond } of gainsOf(move, moves)) {
      if (whole.recount) before.unshift({ id: whole.id, units: whole.recount.units })
      if (!whole.packsNow) continue
      gains.push({ goods: move, whole, beyond })
      // From the unit of its time back into that of the move.
      gain += before.reduce((left, { id, units }) => {
        addTo(more, id, left - left / units)
        return left / units
      }, beyond)
    }
    if (gain === 0) return move
    const times = 1 + gain / (qty * unitsBack)
    const { pack } = inTheirPack(move, moves)
    return {
      ...move,
      sized: times,
      qty: qty + gain,
      unitCost: unitCost && (unitCost * qty) / (qty + gain),
      pack: pack && { ...pack, per: pack.per * times },
    }
  })
  /** A merge takes all that is there off the shelf and puts it back, at what it was worth. */
  const asMerged = (move: SizedMove): SizedMove => {
    const gain = sumOf(gains, ({ goods, whole, beyond }) => {
      const isOfThese = goods.productId === move.productId && hadPartIn(move, goods)
      if (!isOfThese || inShelfOrder(goods, move) > 0 || writtenAt(whole) < writtenAt(move)) return 0
      return (beyond * unitsNow(whole, moves)) / unitsNow(move, moves)
    })
    const { unitCost } = move
    const qty = move.qty + (unitCost === undefined ? -gain : gain)
    // Where the books had said that none were left, or that some were missing, nothing tells another cost.
    const times = move.qty * qty > 0 ? move.qty / qty : 1
    return { ...move, qty, unitCost: unitCost && unitCost * times }
  }
  return sized.map((move) => {
    if (move.mergeId) return asMerged(move)
    const beyond = more.get(move.id)
    return beyond ? { ...move, qty: move.qty + beyond } : move
  })
})

/** The moves with their rests. One by one, each would round the cost of a shelf that never was. */
export function withWhole(moves: readonly SizedMove[]): SizedMove[] {
  const rests = groupBy(moves, ({ restOf }) => restOf)
  if (rests.size === 0) return [...moves]
  return moves.flatMap((move) => {
    if (move.restOf) return NO_ROWS
    const own = rests.get(move.id)
    if (!own) return move
    const qty = roundQty(move.qty + sumOf(own, (rest) => rest.qty))
    return { ...move, qty, unitCost: move.unitCost && (move.unitCost * move.qty) / qty }
  })
}
