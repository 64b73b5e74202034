import { type MoneyAmount, typedDecimals } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Money } from './Money'

type AmountProps = { value: MoneyAmount; tone?: string; size?: number }

/** An amount in the currency of the open business. */
export function Amount(props: AmountProps) {
  return <Money {...props} decimals={useSetting('decimals')} symbol={useSetting('currencySymbol')} />
}

/** What one unit of some goods costs or sells for. */
export function UnitAmount(props: AmountProps) {
  const decimals = typedDecimals(props.value, useSetting('decimals'))
  return <Money {...props} decimals={decimals} symbol={useSetting('currencySymbol')} />
}
