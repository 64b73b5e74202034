/** The products to suggest for what has been typed so far. */

import type { Product } from '@/core/catalogue/product'
import { perList } from '@/core/records/lists'
import { bestMatches, productMatches } from '@/core/sales/search'
import { productsNow } from '@/store/views/kept/products'

const mostSoldFirst = perList((catalog: readonly Product[]) =>
  [...catalog].sort((a, b) => b.usageCount - a.usageCount),
)

/** Names that begin with the text come before any other match. Without a text, the most sold. */
export async function searchProducts(text: string, limit = 8): Promise<Product[]> {
  const catalog = productsNow()
  const query = text.trim()
  return query ? bestMatches(catalog, query, productMatches, limit) : mostSoldFirst(catalog).slice(0, limit)
}
