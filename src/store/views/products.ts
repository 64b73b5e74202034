/** What the pages of the catalogue ask of several collections at once. */
import { deleteImpact } from '@/core/catalogue/deleteImpact'
import type { RecordId } from '@/core/records/record'
import { productFile } from '@/core/reports/productFile'
import { productsNow } from './kept/products'
import { viewHook } from './view'

/** Absent while anything that it adds up is loading. */
export const useProductFile = viewHook((books, productId: RecordId) => {
  const { invoices, purchases, stockMoves, today, settings } = books
  if (!invoices || !purchases || !stockMoves) return undefined
  return productFile(productId, { invoices, purchases, stockMoves }, today, settings.decimals)
})

/** Empty while the catalogue loads. */
export const useDeleteImpact = viewHook((books, productIds: readonly RecordId[]) => {
  const catalog = productsNow(books)
  if (productIds.length === 0 || !catalog) return []
  const { invoices, purchases, menu, modifierGroups, styles, promotions, priceLists } = books
  return deleteImpact(productIds, {
    catalog,
    invoices,
    purchases,
    menu,
    modifierGroups,
    styles,
    promotions,
    priceLists,
  })
})
