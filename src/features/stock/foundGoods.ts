/** Goods that were on the shelf already when somebody counted it, though their bill is only typed now. */
import type { PurchaseItem } from '@/core/purchases/purchase'
import type { FoundGoods } from '@/core/stock/foundGoods'

type Said = {
  /** Absent until he says it. */
  readonly isFound?: boolean
  /** The stored line that is being changed. */
  readonly saved?: Pick<PurchaseItem, 'foundAt'>
}

/**
 * Until he says it: as the line was stored, and on a new one what is likely. Then the shelf stays as he knows it. Undefined where a
 * save has to wait for his answer.
 */
export function isFoundOn(
  { isFound, saved }: Said,
  { isLikely }: Pick<FoundGoods, 'isLikely'>,
): boolean | undefined {
  return isFound ?? (saved ? saved.foundAt !== undefined : isLikely)
}
