import { useState } from 'react'

import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import { parseQty } from '@/core/values/typedNumbers'
import { roundQty } from '@/core/values/units'
import { useLastRaise, usePurchasesToName } from '@/store/views/products'

/**
 * The purchase by its amount alone to which a typed quantity belongs, if he names one: goods that are more now may have
 * come with it, and fewer ones may put right what was typed of it last.
 */
export function useBoughtGoods(product: Product | undefined, stock: string) {
  const purchases = usePurchasesToName()
  const lastRaise = useLastRaise(product?.id ?? '')
  const [chosen, choose] = useState<RecordId>()

  const step = product?.trackStock && stock.trim() !== '' ? parseQty(stock) - roundQty(product.stock) : 0
  const mistyped = step < 0 && lastRaise && lastRaise.qty + step >= 0 ? lastRaise.boughtBy : undefined
  const offered = step > 0 ? purchases : []
  const isOffered = chosen === mistyped || offered.some(({ purchase }) => purchase.id === chosen)
  return { isRaised: step > 0, offered, mistyped, boughtBy: isOffered ? chosen : undefined, choose }
}

export type BoughtGoods = ReturnType<typeof useBoughtGoods>
