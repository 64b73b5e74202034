import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { FittedFigure } from './FittedFigure'
import type { TextAlign } from './Text'

type FittedMoneyProps = {
  /** Absent while it loads. */
  value: MoneyAmount | undefined
  size: number
  tone?: string
  symbolTone?: string
  align?: TextAlign
}

/** The amount that a place is about, in the currency of the open business. */
export function FittedMoney({ value, symbolTone, ...look }: FittedMoneyProps) {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  return (
    <FittedFigure {...look} unit={symbol} unitTone={symbolTone}>
      {value === undefined ? '…' : formatMoney(value, decimals)}
    </FittedFigure>
  )
}
