import { useMemo, useState } from 'react'

import { withVariantsInOrder } from '@/core/catalogue/styles'
import { byName } from '@/core/records/names'
import { productKeys } from '@/core/sales/search'
import { useExpiryWindow } from '@/store/views/batches'
import { useCurrentDay } from '@/store/views/currentDay'
import { useCategories, useProducts } from '@/store/views/lists'
import { useStyles } from '@/store/views/styles'
import { usePrepared } from '@/ui/pickers/useSearch'
import { categoryOptions, filterProducts, isFiltering, NO_FILTERS, type ProductFilters } from './productList'

export type ProductListState = ReturnType<typeof useProductList>

/** The catalogue by name, and what the search and the filters leave of it. */
export function useProductList() {
  const products = useProducts()
  const garments = useStyles()
  const categories = useCategories('product')
  const today = useCurrentDay()
  const warnDays = useExpiryWindow()
  const [chosen, setChosen] = useState(NO_FILTERS)
  usePrepared(products, productKeys)

  const options = useMemo(() => categoryOptions(categories, products), [categories, products])
  // The last product of a category may leave it while the list is narrowed to it.
  const filters = useMemo(
    () => (options.some(({ value }) => value === chosen.categoryId) ? chosen : { ...chosen, categoryId: '' }),
    [options, chosen],
  )
  const inOrder = useMemo(
    () => products && withVariantsInOrder(byName(products), garments),
    [products, garments],
  )
  const listed = useMemo(
    () => inOrder && filterProducts(inOrder, filters, { today, warnDays }),
    [inOrder, filters, today, warnDays],
  )
  const ids = useMemo(() => listed?.map(({ id }) => id) ?? [], [listed])

  return {
    products,
    listed,
    ids,
    filters,
    isFiltering: isFiltering(filters),
    changeFilters: (change: Partial<ProductFilters>) => setChosen((were) => ({ ...were, ...change })),
    /** Absent while no product is in a category. */
    categoryOptions: options.length > 1 ? options : undefined,
  }
}
