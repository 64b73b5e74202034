import type { StyleCell } from '@/core/catalogue/styleStock'
import { variantLabel } from '@/core/catalogue/styles'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { isolate } from '@/core/values/arabicText'
import type { Quantity } from '@/core/values/units'
import { isFoundOn } from '@/features/stock/foundGoods'
import { useFoundGoods } from '@/store/views/products'

type Delivery = Pick<Purchase, 'id' | 'date'> & {
  /** What he says of all its sizes at once. */
  readonly isFound?: boolean
}

/** Which sizes of a delivery were on the shelf when it was counted, and what there is to ask about them. */
export function useFoundSizes(
  { id, date, isFound }: Delivery,
  received: readonly (StyleCell & { readonly qty: Quantity })[],
) {
  const came = received.filter(({ qty }) => qty > 0)
  const goods = useFoundGoods({ id, date }, ...came.map(({ productId, qty }) => ({ productId, qty })))
  const asked = came.flatMap((cell, at) => {
    const found = goods[at]
    return found ? { ...cell, found } : NO_ROWS
  })
  const there = asked.filter(({ found }) => isFoundOn({ isFound }, found))
  const isUnanswered = asked.some(({ found }) => isFoundOn({ isFound }, found) === undefined)
  const told = there.length > 0 && !isUnanswered ? there : asked
  return {
    foundAt: new Map(there.map(({ productId, found }) => [productId, found.at])),
    /** Absent where no size can have been found. */
    question:
      asked.length > 0
        ? {
            days: told.map(({ found }) => found.date),
            names: told.length < came.length ? told.map((cell) => isolate(variantLabel(cell))) : NO_ROWS,
            isFound: isUnanswered ? undefined : there.length > 0,
            isOpen: asked.some(({ found }) => found.isLikely === undefined),
          }
        : undefined,
  }
}
