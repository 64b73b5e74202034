/** The cost of whatever is made to order follows the costs of its ingredients. */
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { Product } from '@/core/stock/product'
import { recipeCost } from '@/core/stock/recipeCost'
import { recipeDependents } from '@/core/stock/recipes'
import { getData } from '@/store/live/snapshot'
import { userDoc } from '@/store/paths'
import { updateDoc } from '@/store/writes/primitives'

type CostingFields = Partial<Pick<Product, 'costPrice' | 'trackStock' | 'recipe'>>

/** Costs again every recipe that uses one of the changed products, at any depth. */
export async function refreshRecipeCosts(changes: ReadonlyMap<RecordId, CostingFields>): Promise<void> {
  if (changes.size === 0) return
  const catalog = (getData().catalog ?? NO_ROWS).map((product) =>
    changes.has(product.id) ? { ...product, ...changes.get(product.id) } : product,
  )
  for (const product of recipeDependents(catalog, changes.keys())) {
    const { cost, cycle } = recipeCost(product, catalog)
    if (!cycle && cost !== product.costPrice) {
      await updateDoc(userDoc('catalog', product.id), { costPrice: cost })
    }
  }
}
