import { useState } from 'react'

import { isHome } from '@/core/money/currencies'
import { bookedAmount, filledAmount, type TypedAmount } from '@/core/parties/typedAmount'
import type { MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'

/** An amount as it is typed into a party's account. The form holds it among its fields. */
export function useTypedAmount(form: TypedAmount, type: (form: TypedAmount) => void) {
  const decimals = useSetting('decimals')
  const [hasTried, setTried] = useState(false)
  const change = (fields: Partial<TypedAmount>) => type({ ...form, ...fields })
  const isForeign = !isHome(form.currency)
  const { amount, foreign, problem } = bookedAmount(form, decimals)
  return {
    typed: form.typed,
    setTyped: (typed: string) => change({ typed }),
    fill: (filled: MoneyAmount, currency: string) =>
      change({
        ...filledAmount(filled, currency, decimals),
        rate: currency === form.currency ? form.rate : '',
      }),
    currency: form.currency,
    chooseCurrency: (chosen: string) =>
      chosen !== form.currency && change({ currency: chosen, rate: '', filled: undefined }),
    isForeign,
    rate: form.rate,
    setRate: (rate: string) => change({ rate }),
    /** In dinars. */
    amount,
    foreign,
    /** Something was typed, though it may lack its rate. */
    isTyped: amount > 0 || problem !== undefined,
    /** Known only once somebody has tried to save. */
    problem: hasTried ? problem : undefined,
    /** Asked before a save. From then on what is wrong is shown. */
    passes() {
      setTried(true)
      return problem === undefined
    },
  }
}

export type TypedAmountState = ReturnType<typeof useTypedAmount>
