import { formatMoneyWithSymbol, type MoneyAmount, typedDecimals } from '@/core/values/money'
import { useSetting } from './settings'

/** Writes an amount for the middle of a sentence, in the business's decimals and currency. */
export function useMoneyText(): (amount: MoneyAmount) => string {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  return (amount) => formatMoneyWithSymbol(amount, decimals, symbol)
}

/** The same for what one unit of some goods was bought or sold for. */
export function useUnitMoneyText(): (amount: MoneyAmount) => string {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  return (amount) => formatMoneyWithSymbol(amount, typedDecimals(amount, decimals), symbol)
}
