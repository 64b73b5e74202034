import type { MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Money } from './Money'

/** An amount in the currency of the open business. */
export function Amount(props: { value: MoneyAmount; tone?: string; size?: number }) {
  return <Money {...props} decimals={useSetting('decimals')} symbol={useSetting('currencySymbol')} />
}
