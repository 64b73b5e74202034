/** The products to suggest for what has been typed so far. */

import type { Product } from '@/core/catalogue/product'
import { withVariantsInOrder } from '@/core/catalogue/styles'
import { perList } from '@/core/records/lists'
import { bestMatches, productBegins } from '@/core/sales/search'
import { getData } from '@/store/state/snapshot'
import { productsNow } from '@/store/views/kept/products'

const mostSoldFirst = perList((catalog: readonly Product[]) =>
  [...catalog].sort((a, b) => b.usageCount - a.usageCount),
)

/** Names that begin with the text come before any other match. Without a text, the most sold. */
export async function searchProducts(text: string, limit = 8): Promise<Product[]> {
  const catalog = productsNow()
  const query = text.trim()
  if (!query) return mostSoldFirst(catalog).slice(0, limit)
  return withVariantsInOrder(bestMatches(catalog, query, productBegins, limit), getData().styles)
}
