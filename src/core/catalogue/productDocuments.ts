/** Which sales documents, and which purchases, name a product in their lines. */
import { groupedByEach, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay, IsoTime } from '@/core/values/days'

export type NamingProducts = {
  readonly id: RecordId
  readonly date: IsoDay
  /** Purchases have none. */
  readonly number?: string
  readonly createdAt?: IsoTime
  readonly items: readonly { readonly productId?: RecordId }[]
}

/** Numbers are text with a prefix or a series: the longer is the higher, and then the text decides. */
function newestFirst(a: NamingProducts, b: NamingProducts): number {
  const [{ number: ofA = '' }, { number: ofB = '' }] = [a, b]
  const byNumber = ofB.length - ofA.length || compareText(ofB, ofA)
  return compareText(b.date, a.date) || byNumber || compareText(b.createdAt, a.createdAt)
}

const byProduct = groupedByEach(
  ({ items }: NamingProducts) => items.flatMap(({ productId }) => productId ?? []),
  newestFirst,
)

/** The newest first, within a day by their numbers, or else as they were written. The same list for as long as none of them has changed. */
export function documentsOfProduct<Document extends NamingProducts>(
  productId: RecordId,
  documents: Rows<Document>,
): readonly Document[] {
  return (byProduct(documents).get(productId) as readonly Document[] | undefined) ?? NO_ROWS
}
