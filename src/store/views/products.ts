/** What the pages of the catalogue ask of several collections at once. */
import { lastRaise, purchasesToName } from '@/core/accounting/boughtByAmount'
import { typedGoods } from '@/core/accounting/typedGoods'
import { deleteImpact } from '@/core/catalogue/deleteImpact'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { productFile } from '@/core/reports/productFile'
import type { IsoDay } from '@/core/values/days'
import { productsNow } from './kept/products'
import { viewHook } from './view'

/** Absent while anything that it adds up is loading. */
export const useProductFile = viewHook((books, productId: RecordId) => {
  const { invoices, purchases, stockMoves, today, settings } = books
  if (!invoices || !purchases || !stockMoves) return undefined
  return productFile(productId, { invoices, purchases, stockMoves }, today, settings.decimals)
})

/** Of the money that was spent on goods, what those that are typed in now may have cost. None while the books load. */
export const usePurchasesToName = viewHook(({ expenses, entries, stockMoves, today }) =>
  stockMoves ? purchasesToName({ expenses, entries, stockMoves }, today) : NO_ROWS,
)

/** The goods that an expense or a bill may have paid for, though they were typed in before it. */
export const useTypedGoods = viewHook(
  ({ isComplete, catalog, expenses, entries, stockMoves, settings, today }, id: RecordId, date: IsoDay) => {
    if (!isComplete) return NO_ROWS
    return typedGoods({ id, date }, { catalog, expenses, entries, stockMoves }, settings, today)
  },
)

export const useLastRaise = viewHook(({ expenses, entries, stockMoves, today }, productId: RecordId) =>
  lastRaise(productId, { expenses, entries, stockMoves }, today),
)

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
