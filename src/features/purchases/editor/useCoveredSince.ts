import { coveredOf } from '@/core/parties/openBills'
import type { Purchase } from '@/core/purchases/purchase'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { useCapabilities } from '@/store/team/capabilities'
import { useOpenBill } from '@/store/views/parties'
import { formFigures } from './formFigures'
import { useFormValue } from './heldForm'
import { useReturnsFollowing } from './useReturnsFollowing'

const NOTHING = { home: 0, foreign: 0 }

/**
 * What was paid or sent back since the bill was stored, at the rate that it had then. It stays with its supplier where another is
 * chosen.
 */
export function useCoveredSince(): typeof NOTHING {
  const saved = useFormValue((form) => form.saved)
  const supplierId = useFormValue(({ supplier }) => supplier?.id)
  const rate = useFormValue((form) => formFigures(form).rate)
  const rateThen = saved && rate ? saved.rate / rate : 1
  const returns = useReturnsFollowing().map(({ entryId, entry }) => {
    const amount = entry.currency ? roundHalfUp(entry.amount * rateThen) : entry.amount
    return [entryId, { ...entry, amount }] as const
  })
  const open = useOpenBill(saved?.id, useCapabilities(), new Map(returns))
  return saved?.supplierId && saved.supplierId === supplierId ? coveredOf(saved, open) : NOTHING
}

const rateOf = ({ goodsTotal, owedForeign }: Pick<Purchase, 'goodsTotal' | 'owedForeign'>) =>
  owedForeign ? goodsTotal / owedForeign : 0

/** Of the bill as it is typed. Below zero where more was paid than it comes to. */
export function useStillOwed(): MoneyAmount {
  const { home, foreign } = useCoveredSince()
  const saved = useFormValue((form) => form.saved)
  const figures = useFormValue(formFigures)
  // What was paid in its currency covers as much of it at another rate.
  const byRate = saved ? roundHalfUp(foreign * (rateOf(figures) - rateOf(saved))) : 0
  return figures.owed - home - byRate
}
