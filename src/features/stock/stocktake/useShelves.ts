/** The products to count, in the order in which somebody walks along them. */
import { useMemo, useState } from 'react'

import type { Product } from '@/core/catalogue/product'
import { withVariantsInOrder } from '@/core/catalogue/styles'
import type { Rows } from '@/core/records/lists'
import { byName } from '@/core/records/names'
import type { RecordId } from '@/core/records/record'
import { productsToValue } from '@/store/views/kept/products'
import { viewHook } from '@/store/views/view'

/** A count is set beside the stock of its moment, which nobody knows before all moves have reached this device. */
const useTrackedProducts = viewHook((books) => {
  const { stockMoves, styles, isComplete } = books
  const products = stockMoves && styles && isComplete !== false ? productsToValue(books) : undefined
  return products && withVariantsInOrder(byName(products), styles).filter(({ trackStock }) => trackStock)
})

/** Nobody loses his place while he counts: a new name moves no shelf, and a new product comes last. */
export function useShelves(): Rows<Product> {
  const tracked = useTrackedProducts()
  const [places, setPlaces] = useState<ReadonlyMap<RecordId, number>>()
  if (tracked && !places) setPlaces(new Map(tracked.map(({ id }, place) => [id, place])))
  return useMemo(() => {
    const placeOf = ({ id }: Product) => places?.get(id) ?? places?.size ?? 0
    return tracked && [...tracked].sort((a, b) => placeOf(a) - placeOf(b))
  }, [tracked, places])
}
