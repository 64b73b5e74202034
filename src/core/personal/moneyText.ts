/**
 * Personal money, rates and months as they are shown and typed. Amounts are thousandths in every currency,
 * but each currency has its own decimals: those of the settings are for the books of a business.
 */
import { dayOf, dayParts, type IsoMonth, monthName } from '@/core/values/days'
import { formatMoney, type MoneyAmount, parseMoney, toDecimalString } from '@/core/values/money'
import { formatNumber, isPositive, roundTo } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { pfCurrency } from './currencies'

const RATE_DECIMALS = 4

export function pfDecimals(currency: string): number {
  return currency === 'LYD' ? 3 : 2
}

/** Without the sign of the currency. */
export function pfFigure(amount: MoneyAmount, currency: string): string {
  return formatMoney(amount, pfDecimals(currency))
}

export function pfMoneyText(amount: MoneyAmount, currency: string): string {
  return `${pfFigure(amount, currency)} ${pfCurrency(currency).symbol}`
}

/** 0 for anything unreadable. */
export function parsePf(text: string, currency: string): MoneyAmount {
  return parseMoney(text, pfDecimals(currency))
}

/** The text with which an amount field is filled. */
export function pfField(amount: MoneyAmount | undefined, currency: string): string {
  return amount ? toDecimalString(amount, pfDecimals(currency)) : ''
}

export function formatRate(rate: number): string {
  return formatNumber(rate, RATE_DECIMALS)
}

/** Nothing for what is no rate. Whether a rate is plausible, `pfRateProblem` says. */
export function parseRate(text: string): number | undefined {
  const rate = parseQty(text)
  return isPositive(rate) ? rate : undefined
}

/** The text with which a rate field is filled. */
export function rateField(rate: number | null | undefined): string {
  return rate ? String(roundTo(rate, RATE_DECIMALS)) : ''
}

/** "مارس 2026". Text that is no month comes back as it is. */
export function monthLabel(month: IsoMonth): string {
  const named = monthParts(month)
  return named ? `${named.name} ${named.year}` : month
}

export function monthShort(month: IsoMonth): string {
  return monthParts(month)?.name ?? month
}

function monthParts(text: IsoMonth): { name: string; year: number } | undefined {
  const [year, month] = text.split('-').map(Number)
  if (!year || !month) return undefined
  const first = dayParts(dayOf(year, month, 1))
  return { name: monthName(first.month), year: first.year }
}
