import { formatMoneyWithSymbol, type MoneyAmount } from '@/core/values/money'
import { useSetting } from './settings'

/** Writes an amount for the middle of a sentence, in the business's decimals and currency. */
export function useMoneyText(): (amount: MoneyAmount) => string {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  return (amount) => formatMoneyWithSymbol(amount, decimals, symbol)
}
