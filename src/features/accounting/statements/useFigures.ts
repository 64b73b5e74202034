import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'

/** How the figures of a hero card are written. */
export function useFigures() {
  const decimals = useSetting('decimals')
  return {
    write: (amount: MoneyAmount) => formatMoney(amount, decimals),
    symbol: useSetting('currencySymbol'),
  }
}
