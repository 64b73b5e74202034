/** Goods that are counted in another unit than before: 4 cartons that are 48 cans from now on. */
import { groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { oldestFirst, type RecordId } from '@/core/records/record'
import type { IsoTime } from '@/core/values/days'
import type { StockMove } from './stockMove'

type Recount = StockMove & { readonly countedAnew: number }

const recountsByProduct = groupedBy(
  ({ countedAnew, productId }: StockMove) => (typeof countedAnew === 'number' ? productId : undefined),
  oldestFirst,
)

export function recountsSince(
  moves: Rows<StockMove>,
  productId: RecordId,
  since: IsoTime | '' = '',
): readonly Recount[] {
  const recounts = (recountsByProduct(moves).get(productId) ?? NO_ROWS) as readonly Recount[]
  return recounts.filter(({ createdAt = '' }) => createdAt > since)
}

/** How many of the new unit one of the old is. */
export function unitsEach(recounts: readonly Recount[]): number {
  return recounts.reduce((units, { countedAnew }) => units * countedAnew, 1)
}
