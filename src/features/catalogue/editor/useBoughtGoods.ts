import { useState } from 'react'

import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { roundQty } from '@/core/values/units'
import { useFirstCostInDoubt, useLastTyped, usePurchasesToName } from '@/store/views/products'

/** No price changes by this much in a month. A digit too many does it. */
const SLIP = 3

/**
 * What a typed quantity or cost means to the books, if he says so: goods that are more now may have come with a purchase by
 * its amount alone, and fewer ones may put right what was typed last, as may another cost.
 */
export function useBoughtGoods(product: Product | undefined, stock: string, cost: MoneyAmount) {
  const purchases = usePurchasesToName()
  const last = useLastTyped(product?.id ?? '')
  const [purchaseId, choose] = useState<RecordId>()
  const [answer, setMistyped] = useState<boolean>()
  const [costAnswer, setCostMistyped] = useState<boolean>()
  const firstCost = useFirstCostInDoubt(product?.id ?? '')

  const isTyped = product?.trackStock && stock.trim() !== ''
  const step = isTyped ? roundQty(parseQty(stock) - product.stock) : 0
  const isRaised = step > 0
  const mayBeMistyped = step < 0 && last !== undefined && last.qty + step >= 0
  // Goods that nobody has bought after all were never there.
  const isMistyped = mayBeMistyped && (answer ?? last.isUnpaid ?? false)
  const isOtherCost = cost > 0 && cost !== product?.costPrice && cost !== firstCost
  const mayCostBeMistyped = firstCost !== undefined && isOtherCost && step === 0
  const isSlip = mayCostBeMistyped && (cost >= firstCost * SLIP || cost * SLIP <= firstCost)
  const chosen = isRaised ? purchases.find(({ purchase }) => purchase.id === purchaseId) : undefined
  return {
    isRaised,
    offered: purchases,
    chosen: chosen?.purchase.id,
    choose,
    /** What the goods are worth more than is left of their purchase. */
    unpaid: chosen ? Math.max(0, roundHalfUp(step * cost) - chosen.left) : 0,
    mayBeMistyped,
    setMistyped,
    /** The first cost, where another is typed that may put it right. */
    costInDoubt: mayCostBeMistyped ? firstCost : undefined,
    setCostMistyped,
    /** For the books. */
    answer: {
      isMistyped,
      isCostMistyped: mayCostBeMistyped && (costAnswer ?? isSlip),
      boughtBy: isMistyped ? last.boughtBy : chosen?.purchase.id,
    },
  }
}

export type BoughtGoods = ReturnType<typeof useBoughtGoods>
