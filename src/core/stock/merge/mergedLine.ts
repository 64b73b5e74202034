/**
 * A line or a move whose product was merged into another keeps the id of its own. So a merge can be taken back whatever was
 * added, removed or moved on its paper since.
 */
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { hadPartIn, type StockMove } from '@/core/stock/stockMove'
import { type CostedMove, orderAmong } from '@/core/stock/valuation'

export type MergedLine = {
  readonly productId?: RecordId
  /** The product that it named until that was merged into this one. */
  readonly mergedFrom?: RecordId
}

/** The product that it named at first. What was merged into another since may not have been counted. */
export const firstIdOf = ({ productId = '', mergedFrom = productId }: MergedLine): RecordId => mergedFrom

export function asMerged<Line extends MergedLine>(line: Line, keepId: RecordId): Line {
  return withoutAbsent({ ...line, productId: keepId, mergedFrom: line.mergedFrom ?? line.productId })
}

/** The product may have taken over others by itself, which it still has. */
export function asParted<Line extends MergedLine>(line: Line, dropId: RecordId): Line {
  const mergedFrom = line.mergedFrom === dropId ? undefined : line.mergedFrom
  return withoutAbsent({ ...line, productId: dropId, mergedFrom })
}

export function isMergedFrom(
  { id, mergedIds }: Pick<Product, 'id' | 'mergedIds'>,
  line: MergedLine,
): boolean {
  const { mergedFrom } = line
  return mergedFrom !== undefined && (mergedFrom === id || mergedIds?.includes(mergedFrom) === true)
}

/**
 * Whether a cost was typed for these goods, among the moves of their product. Before two products were merged, it was typed for
 * those of one alone.
 */
export function isTypedFor(cost: StockMove, goods: MergedLine, moves: readonly StockMove[]): boolean {
  if (cost.mergedFrom === goods.mergedFrom) return true
  const inLine = orderAmong(moves)
  return moves.some(
    (merge) => hadPartIn(merge, goods) && merge.mergedFrom === cost.mergedFrom && inLine(merge, cost) < 0,
  )
}

/**
 * Whether a move stands behind the last merge of its product, of which all moves are given. What had gone by then had the cost of
 * its own product.
 */
export function sinceMerges(moves: readonly StockMove[]): (move: CostedMove) => boolean {
  const merges = moves.filter(({ mergeId }) => mergeId)
  const inLine = orderAmong(moves)
  return (move) => merges.every((merge) => inLine(merge, move) <= 0)
}

/** The lines of a paper that is edited. One that was typed anew is what stood there, if that was all of the merged product. */
export function typedAgain<Line extends MergedLine>(
  lines: readonly Line[],
  stood: readonly MergedLine[] = NO_ROWS,
): readonly Line[] {
  return lines.map((line) => {
    const isSame = ({ productId }: MergedLine) => productId === line.productId
    const [mergedFrom, ...others] = new Set(stood.filter(isSame).map((each) => each.mergedFrom))
    const isKnown = lines.filter(isSame).some((each) => each.mergedFrom)
    return mergedFrom && others.length === 0 && !isKnown ? { ...line, mergedFrom } : line
  })
}
