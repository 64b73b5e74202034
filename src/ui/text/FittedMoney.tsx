import { formatMoney, type MoneyAmount, typedDecimals } from '@/core/values/money'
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

/** What one unit of some goods costs or sells for, where its place may be narrow. */
export function FittedUnitMoney({ value, size }: { value: MoneyAmount; size: number }) {
  const decimals = typedDecimals(value, useSetting('decimals'))
  return (
    <FittedFigure size={size} unit={useSetting('currencySymbol')}>
      {formatMoney(value, decimals)}
    </FittedFigure>
  )
}
