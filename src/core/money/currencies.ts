/**
 * The currencies in which goods are bought. The books themselves are kept in the dinar.
 * A foreign amount is thousandths of its own unit; a rate is dinars for one such unit.
 */

import type { ForeignFigures, PartyEntry } from '@/core/parties/partyEntry'
import type { Purchase } from '@/core/purchases/purchase'
import type { Rows } from '@/core/records/lists'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { formatNumber } from '@/core/values/numbers'

export type Currency = {
  readonly code: string
  readonly name: string
  readonly symbol: string
  readonly decimals: number
}

export const HOME_CURRENCY = 'LYD'

const DINAR: Currency = { code: HOME_CURRENCY, name: 'دينار ليبي', symbol: 'د.ل', decimals: 3 }

export const CURRENCIES: readonly Currency[] = [
  DINAR,
  { code: 'USD', name: 'دولار', symbol: '$', decimals: 2 },
  { code: 'EUR', name: 'يورو', symbol: '€', decimals: 2 },
  { code: 'CNY', name: 'يوان', symbol: '¥', decimals: 2 },
  { code: 'TRY', name: 'ليرة تركية', symbol: '₺', decimals: 2 },
]

/** Where a rate came from. The empty value is not stored. */
export const RATE_SOURCES: readonly { readonly value: string; readonly label: string }[] = [
  { value: '', label: 'غير محدّد' },
  ...['صرافة', 'مصرف', 'رسمي', 'حوالة'].map((source) => ({ value: source, label: source })),
]

const HIGHEST_RATE = 10_000

/** A code that the table lacks reads as the dinar. */
export function currencyInfo(code: string | undefined): Currency {
  return CURRENCIES.find((currency) => currency.code === code) ?? DINAR
}

export function foreignDecimals(code: string | undefined): number {
  return currencyInfo(code).decimals
}

/** An amount in another currency: "$ 1,234.5". */
export function inCurrency(amount: MoneyAmount, code: string): string {
  const { symbol, decimals } = currencyInfo(code)
  return `${symbol} ${formatMoney(amount, decimals)}`
}

/** What was billed or paid in another currency, and its rate: "$ 500 × 6.5". Goods that were sent back have none. */
export function exchangeText({ currency, amountForeign, rate }: Partial<ForeignFigures>): string | undefined {
  if (!currency || isHome(currency) || !amountForeign) return undefined
  const amount = inCurrency(Math.abs(amountForeign), currency)
  return rate ? `${amount} × ${writtenRate(rate)}` : amount
}

export function writtenRate(rate: number): string {
  return formatNumber(rate, 4)
}

export function isHome(code?: string): boolean {
  return !code || code === HOME_CURRENCY
}

export function rateProblem(code: string | undefined, rate: number | undefined): string | null {
  if (isHome(code)) return null
  if (!rate || !Number.isFinite(rate) || rate < 0) return 'اكتب سعر الصرف الذي اشتريت به.'
  return rate > HIGHEST_RATE ? 'سعر الصرف يبدو غير معقول. تأكّد من الرقم.' : null
}

/** Whether the business has ever owed a supplier in another currency. */
export function shopBuysForeign(purchases: Rows<Purchase>, entries: Rows<PartyEntry>): boolean {
  return !!(
    purchases?.some(({ currency }) => !isHome(currency)) ||
    entries?.some(({ party, currency }) => party === 'supplier' && !isHome(currency))
  )
}
