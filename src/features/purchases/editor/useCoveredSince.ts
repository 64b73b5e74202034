import { coveredOf } from '@/core/parties/openBills'
import type { Purchase } from '@/core/purchases/purchase'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { useCapabilities } from '@/store/team/capabilities'
import { useOpenBill } from '@/store/views/parties'
import { formFigures } from './formFigures'
import { useFormValue } from './heldForm'

const NOTHING = { home: 0, foreign: 0 }

/** What was paid or sent back since the bill was stored. It stays with its supplier where another is chosen. */
export function useCoveredSince(): typeof NOTHING {
  const saved = useFormValue((form) => form.saved)
  const supplierId = useFormValue(({ supplier }) => supplier?.id)
  const open = useOpenBill(saved?.id, useCapabilities())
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
