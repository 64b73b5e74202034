import type { MoneyAmount } from '@/core/values/money'
import { useMoneyFigure } from './MoneyColumn'
import { UnitFigure } from './UnitFigure'

type MoneyProps = {
  /** Absent while it loads. */
  value: MoneyAmount | undefined
  decimals: number
  symbol: string
  tone?: string
  unitTone?: string
  size?: number
}

/** An amount with its currency, on one line. */
export function Money({ value, decimals, symbol, ...look }: MoneyProps) {
  const write = useMoneyFigure(decimals)
  return (
    <UnitFigure {...look} unit={symbol}>
      {value === undefined ? '…' : write(value)}
    </UnitFigure>
  )
}
