/** The cost of whatever is made to order follows the costs of its ingredients. */

import type { Product } from '@/core/catalogue/product'
import { recipeCost } from '@/core/catalogue/recipeCost'
import { isMadeToOrder, recipeDependents } from '@/core/catalogue/recipes'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { getData } from '@/store/state/snapshot'
import { userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'

type CostingFields = Partial<Pick<Product, 'costPrice' | 'trackStock' | 'recipe'>>

/** Costs again every recipe that uses one of the changed products, at any depth. */
export async function refreshRecipeCosts(changes: ReadonlyMap<RecordId, CostingFields>): Promise<void> {
  if (changes.size === 0) return
  const catalog = (getData().catalog ?? NO_ROWS).map((product) =>
    changes.has(product.id) ? { ...product, ...changes.get(product.id) } : product,
  )
  await storeCosts(recipeDependents(catalog, changes.keys()), catalog)
}

/** Costs these again, whose own recipes have changed, and every recipe that uses one of them. */
export async function recostMade(ids: readonly RecordId[]): Promise<void> {
  const { catalog = NO_ROWS } = getData()
  const made = catalog.filter((product) => ids.includes(product.id) && isMadeToOrder(product))
  await storeCosts([...made, ...recipeDependents(catalog, ids)], catalog)
}

async function storeCosts(made: readonly Product[], catalog: readonly Product[]): Promise<void> {
  for (const product of made) {
    const { cost, cycle } = recipeCost(product, catalog)
    if (!cycle && cost !== product.costPrice) {
      // Another phone may have deleted it by then.
      await mergeDoc(userDoc('catalog', product.id), { costPrice: cost })
    }
  }
}
