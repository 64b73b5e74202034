/**
 * A line or a move whose product was merged into another keeps the id of its own. So a merge can be taken back whatever was
 * added, removed or moved on its paper since.
 */
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'

export type MergedLine = {
  readonly productId?: RecordId
  /** The product that it named until that was merged into this one. */
  readonly mergedFrom?: RecordId
}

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
