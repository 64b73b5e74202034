/** The products to suggest for what has been typed so far. */
import { NO_ROWS, perList } from '@/core/records/lists'
import { nameBeginsWith, productMatches } from '@/core/sales/search'
import type { Product } from '@/core/stock/product'
import { getData } from '@/store/live/snapshot'

const mostSoldFirst = perList((catalog: readonly Product[]) =>
  [...catalog].sort((a, b) => b.usageCount - a.usageCount),
)

/** Names that begin with the text come before any other match. Without a text, the most sold. */
export async function searchProducts(text: string, limit = 8): Promise<Product[]> {
  const catalog = getData().catalog ?? NO_ROWS
  const query = text.trim()
  if (!query) return mostSoldFirst(catalog).slice(0, limit)

  const found = new Set(catalog.filter((product) => nameBeginsWith(product, query)))
  for (const product of catalog) {
    if (found.size >= limit) break
    if (productMatches(product, query)) found.add(product)
  }
  return [...found].slice(0, limit)
}
