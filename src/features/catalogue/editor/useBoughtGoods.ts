import { useState } from 'react'

import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { roundQty } from '@/core/values/units'
import { useLastRaise, usePurchasesToName } from '@/store/views/products'

/**
 * The purchase by its amount alone to which a typed quantity belongs, if he names one: goods that are more now may have
 * come with it, and fewer ones may put right what was typed of it last.
 */
export function useBoughtGoods(product: Product | undefined, stock: string, cost: MoneyAmount) {
  const purchases = usePurchasesToName()
  const lastRaise = useLastRaise(product?.id ?? '')
  const [chosen, setChosen] = useState<{ readonly id?: RecordId; readonly isRaised: boolean }>()

  const isTyped = product?.trackStock && stock.trim() !== ''
  const step = isTyped ? roundQty(parseQty(stock) - product.stock) : 0
  const isRaised = step > 0
  const mistyped = step < 0 && lastRaise && lastRaise.qty + step >= 0 ? lastRaise.boughtBy : undefined
  // Goods that nobody has bought after all were never there.
  const assumed = lastRaise?.isUnpaid ? { id: mistyped, isRaised: false } : undefined
  // What was chosen for more goods says nothing of fewer.
  const choice = chosen?.isRaised === isRaised ? chosen : assumed
  const boughtBy = step !== 0 && choice?.isRaised === isRaised ? choice.id : undefined
  const left = isRaised ? purchases.find(({ purchase }) => purchase.id === boughtBy)?.left : undefined
  return {
    isRaised,
    offered: isRaised ? purchases : [],
    mistyped,
    boughtBy,
    /** What the goods are worth more than is left of their purchase. */
    unpaid: left === undefined ? 0 : Math.max(0, roundHalfUp(step * cost) - left),
    choose: (id: RecordId | undefined) => setChosen({ id, isRaised }),
  }
}

export type BoughtGoods = ReturnType<typeof useBoughtGoods>
