import { useState } from 'react'

import { dayOfProduct } from '@/core/accounting/firstGoods'
import { mayPutRight, wereCountedTwice } from '@/core/accounting/mistypedQuantity'
import { mayBeSlip } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import { hasRecipe } from '@/core/catalogue/recipes'
import type { RecordId } from '@/core/records/record'
import { blendedCost } from '@/core/stock/valuation'
import { isSameUnitCost, type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { roundQty } from '@/core/values/units'
import { useCurrentDay } from '@/store/views/currentDay'
import { useCostInDoubt, useFirstCostsBefore, useLastTyped, usePurchasesToName } from '@/store/views/products'

/**
 * What a typed quantity or cost means to the books, if he says so: goods that are more now may have come with a purchase by
 * its amount alone, and more or fewer may put right what was typed last, as may another cost.
 */
export function useBoughtGoods(
  product: Product | undefined,
  stock: string,
  cost: MoneyAmount,
  /** How many of the unit in which he types one was that the books know. */
  unitsInOne = 1,
  /** Where their packs turn out to hold more, or fewer: how many pieces one was that he had counted. */
  timesMore?: number,
) {
  const today = useCurrentDay()
  const purchases = usePurchasesToName()
  const typedId = product?.id ?? ''
  const isResized = timesMore !== undefined
  const lastTyped = useLastTyped(typedId)
  // The packs are put right before that, and then only first goods still can be.
  const isOpen = lastTyped && (!isResized || lastTyped.isFirst)
  const last = isOpen ? { ...lastTyped, qty: lastTyped.qty * unitsInOne * (timesMore ?? 1) } : undefined
  const [purchaseId, setPurchaseId] = useState<RecordId>()
  const [isAllTheirs, setAllTheirs] = useState(false)
  const [answer, setAnswer] = useState<boolean>()
  const [costAnswer, setCostMistyped] = useState<boolean>()
  const costThen = useCostInDoubt(typedId, cost * unitsInOne)
  const typedCost = costThen && (isResized ? product?.costPrice : costThen / unitsInOne)
  const costsBefore = useFirstCostsBefore(typedId)

  const isTyped = product?.trackStock && stock.trim() !== ''
  const step = isTyped ? roundQty(parseQty(stock) - product.stock) : 0
  const isRaised = step > 0
  const chosen = isRaised ? purchases.find(({ purchase }) => purchase.id === purchaseId) : undefined
  const mayBeMistyped = last !== undefined && mayPutRight(step, last)
  // Goods that nobody has bought after all were never there, and so many more had been counted in another unit.
  const isSlip =
    mayBeMistyped &&
    !last.isOld &&
    (last.isUnpaid ??
      (isRaised ? mayBeSlip(last.qty + step, last.qty, product?.packs) : wereCountedTwice(step, last)))
  const isMistyped = mayBeMistyped && !chosen && (answer ?? isSlip)
  const isCostTyped = cost !== product?.costPrice
  // Once the goods of a slip are gone, a bill shows the right cost by itself.
  const isOtherCost =
    cost > 0 && cost !== typedCost && (isCostTyped || mayBeSlip(cost, typedCost, product?.packs))
  // On its first day, another quantity puts the first one right, and nobody is asked.
  const isNew = product !== undefined && dayOfProduct(product) === today
  const choose = (id: RecordId | undefined) => {
    setPurchaseId(id)
    setAllTheirs(false)
  }
  const setMistyped = (isSaid: boolean) => {
    setAnswer(isSaid)
    choose(undefined)
  }
  const paidForOne = chosen ? roundUnitCost(chosen.left / step, step) : 0
  const mayBeAllTheirs = chosen !== undefined && !isSameUnitCost(cost, paidForOne)
  const boughtAt = mayBeAllTheirs && isAllTheirs ? paidForOne : undefined
  const { stock: held = 0, costPrice: known = 0 } = product ?? {}
  const unpaid = chosen && !boughtAt ? roundHalfUp(step * cost) - chosen.left : 0
  const answered = (isMistyped: boolean) => {
    const isOfSameGoods = step === 0 || isMistyped || (isNew && !chosen)
    const costInDoubt = isOtherCost && isOfSameGoods ? typedCost : undefined
    // Whoever types back what a correction has changed tells of no new price.
    const isTypedBack = costsBefore?.some((before) => isSameUnitCost(cost * unitsInOne, before))
    const isCostSlip =
      isCostTyped && (costInDoubt === 0 || isTypedBack || mayBeSlip(cost, costInDoubt, product?.packs))
    return {
      /** The cost of these goods, where another is typed that may put it right. */
      costInDoubt,
      /** For the books. */
      answer: {
        isMistyped,
        isCostMistyped: costInDoubt !== undefined && (costAnswer ?? isCostSlip),
        boughtBy: isMistyped ? last?.boughtBy : chosen?.purchase.id,
        boughtAt,
      },
    }
  }
  return {
    isRaised,
    /** Whoever has made more of them records a run, or their ingredients would stay in stock. */
    isMade: product !== undefined && hasRecipe(product),
    /** So many more, or fewer, that nothing explains: the books take their worth for a profit, or for a loss. */
    unexplained:
      step !== 0 && !chosen && !isMistyped ? { qty: step, worth: roundHalfUp(step * cost) } : undefined,
    offered: purchases,
    chosen: chosen?.purchase.id,
    choose,
    /** What the goods are worth more than is left of their purchase, or below 0 less. */
    unpaid,
    /** Asked where their cost is not what is left of it: whether it has paid for nothing else. */
    allTheirs: mayBeAllTheirs ? { left: chosen.left, paidForOne, isSaid: isAllTheirs } : undefined,
    setAllTheirs,
    /** What one costs on average if he says so. */
    average: boughtAt && (known ? blendedCost(held, known, step, boughtAt) : boughtAt),
    mayBeMistyped,
    /** He had left the quantity empty: there is none that he can have mistyped. */
    wasLeftEmpty: last?.qty === 0,
    setMistyped,
    setCostMistyped,
    ...answered(isMistyped),
    answerIfMistyped: answered(true).answer,
  }
}

export type BoughtGoods = ReturnType<typeof useBoughtGoods>
