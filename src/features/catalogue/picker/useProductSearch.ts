import { searchProducts } from '@/books/catalogue/searchProducts'
import { productKeys } from '@/core/sales/search'
import { useProducts } from '@/store/views/lists'
import { useSearch } from '@/ui/pickers/useSearch'

/** The catalogue under the search of a sheet. */
export const useProductSearch = (initialQuery: string) =>
  useSearch(searchProducts, useProducts(), initialQuery, productKeys)
