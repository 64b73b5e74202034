import { baseUnitOf } from '@/core/catalogue/packs'
import { DELETED_PRODUCT } from '@/core/catalogue/product'
import { byId } from '@/core/records/lists'
import { backfillCounts, uncostedProducts } from '@/core/reports/costBackfill'
import { costCoverage } from '@/core/reports/costCoverage'
import { salesHolds } from '@/store/views/holds'
import { costScope } from '@/store/views/takings'
import { viewHook } from '@/store/views/view'

/** The products that were sold without a cost, and how far a cost would reach. */
export const useUncosted = viewHook((books) => {
  const { invoices, catalog, stockMoves, settings } = books
  if (!invoices || !catalog) return undefined
  const { decimals, booksClosedThrough } = settings
  const scope = costScope(books)
  const counts = backfillCounts(invoices, booksClosedThrough)
  const products = byId(catalog)
  return {
    coverage: costCoverage(invoices, decimals, scope, salesHolds(books)),
    items: uncostedProducts(invoices, decimals, scope, stockMoves).map((item, index) => {
      const product = products.get(item.productId)
      return {
        ...item,
        // Only dishes have taken it, and their lines don't name it.
        name: item.name || (product?.name ?? DELETED_PRODUCT),
        index,
        /** Absent for a product that was deleted. */
        product: product && {
          name: product.name,
          unit: baseUnitOf(product),
          packs: product.packs,
          cost: product.costPrice,
          isCounted: product.trackStock,
        },
        past: counts.get(item.productId) ?? { documents: 0, lines: 0, locked: 0 },
      }
    }),
  }
})

export type Uncosted = NonNullable<ReturnType<typeof useUncosted>>['items'][number]
