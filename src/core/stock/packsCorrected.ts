/** What the books write as packs turn out to hold more than had been said, or fewer. */
import { NO_ROWS } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { exactQty, type Quantity, roundQty } from '@/core/values/units'
import { type MovesRead, movesRead, type Reading } from './movesRead'
import { dayOnShelf, inShelfOrder, type StockMove } from './stockMove'
import { inTrueSizes } from './trueSizes'

export type CorrectedMove = { readonly was: StockMove; readonly now: StockMove }

type Corrected = Pick<MovesRead, 'moves'> & {
  readonly move: StockMove
  /** Those of the others that say something else by it. */
  readonly looks: readonly CorrectedMove[]
}

/** The shelf grows by `growth` in all: by what its moves tell, and by what nothing does. */
export function packsCorrected(
  whole: StockMove,
  growth: Quantity,
  own: readonly StockMove[],
  reading: Reading,
): Corrected {
  const { moves, ofFirst } = movesRead(whole, own, reading)
  const looks = own.flatMap((was, at) => {
    const now = moves[at]
    return now && now !== was && !isEqual(was, now) ? { was, now } : NO_ROWS
  })
  const held = (some: readonly StockMove[]) => sumOf(some, ({ qty }) => qty)
  const told = exactQty(held(inTrueSizes([...moves, { ...whole, qty: 0 }])) - held(moves))
  const untold = roundQty(growth - told - (held(moves) - held(own)))
  const move = withoutAbsent({
    ...whole,
    qty: exactQty(told + untold),
    untold: untold || undefined,
    untoldSince: ofFirst !== 0 && untold !== 0 ? placeOfFirst(own) : undefined,
  })
  return { move, moves, looks }
}

/** Goods of another unit, or of two products, are one shelf only since then. */
function placeOfFirst(own: readonly StockMove[]): StockMove['untoldSince'] {
  const inLine = [...own].sort(inShelfOrder)
  const since = inLine.findLast(({ recount, mergeId }) => recount ?? mergeId)
  if (since) return { date: dayOnShelf(since), createdAt: `${since.createdAt} ` }
  return { date: inLine[0] ? dayOnShelf(inLine[0]) : isoDay(), createdAt: '' }
}
