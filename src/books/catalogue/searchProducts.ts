/** The products to suggest for what has been typed so far. */

import type { Product } from '@/core/catalogue/product'
import { type ProductStyle, withVariantsInOrder } from '@/core/catalogue/styles'
import { type Rows, rememberLast } from '@/core/records/lists'
import { byName } from '@/core/records/names'
import { bestMatches, productBegins } from '@/core/sales/search'
import { getData } from '@/store/state/snapshot'
import { productsNow } from '@/store/views/kept/products'

/** What sold as often, or never, stands as on the list of products. */
const mostSoldFirst = rememberLast((catalog: Rows<Product>, styles: Rows<ProductStyle>) =>
  withVariantsInOrder(byName(catalog), styles).sort((a, b) => b.usageCount - a.usageCount),
)

/** Names that begin with the text come before any other match. Without a text, the most sold. */
export async function searchProducts(text: string, limit = 8): Promise<Product[]> {
  const catalog = productsNow()
  const query = text.trim()
  const { styles } = getData()
  if (!query) return mostSoldFirst(catalog, styles).slice(0, limit)
  return withVariantsInOrder(bestMatches(catalog, query, productBegins, limit), styles)
}
