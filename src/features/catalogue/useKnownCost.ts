import type { Product } from '@/core/catalogue/product'
import { costNow } from '@/core/catalogue/recipeCost'
import { costScopeOf, shouldCost } from '@/core/reports/costCoverage'
import type { MoneyAmount } from '@/core/values/money'
import { useProducts } from '@/store/views/lists'
import { useSettings } from '@/store/views/settings'

/** What one unit costs, which for a service may be nothing. Absent while nobody has said what the goods cost. */
export function useKnownCost(product: Product): MoneyAmount | undefined {
  const cost = costNow(product, useProducts())
  const scope = costScopeOf(useSettings(), [product])
  return cost === 0 && shouldCost(product.id, scope) ? undefined : cost
}
