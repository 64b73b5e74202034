/** Amounts under each other, unit under unit. All that is drawn by `Money` inside joins the column. */
import { createContext, type PropsWithChildren, use, useMemo } from 'react'

import { formatMoney, type MoneyAmount, moneyColumn } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'

type Write = (amount: MoneyAmount) => string

export const MoneyColumnContext = createContext<Write | undefined>(undefined)

/** How an amount is written in this place: as its column asks, or else plainly. */
export function useMoneyFigure(decimals: number): Write {
  return use(MoneyColumnContext) ?? ((amount) => formatMoney(amount, decimals))
}

/** Without amounts there is no column. */
export function useMoneyColumn(amounts: readonly (MoneyAmount | undefined)[] | undefined): Write | undefined {
  const decimals = useSetting('decimals')
  return useMemo(
    () =>
      amounts &&
      moneyColumn(
        amounts.filter((amount) => amount !== undefined),
        decimals,
      ),
    [amounts, decimals],
  )
}

export function MoneyColumn({ amounts, children }: PropsWithChildren<{ amounts: readonly MoneyAmount[] }>) {
  return <MoneyColumnContext value={useMoneyColumn(amounts)}>{children}</MoneyColumnContext>
}
