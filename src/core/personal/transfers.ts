/** Moving money between accounts of different currencies: what the typed rate means, and what arrives. */
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, roundTo } from '@/core/values/numbers'
import { pfCurrency } from './currencies'
import { atRate, isValidRate, lastRate, type PfRateBook } from './rates'

/**
 * People quote a foreign currency in their own, whichever way the money goes. So the rate is the price
 * of the "from" or of the "to" currency; only between two foreign ones is it what one unit sent buys.
 */
export type TransferBasis = 'same' | 'from' | 'to' | 'cross'

export function transferBasis(from: string, to: string, home: string): TransferBasis {
  if (from === to) return 'same'
  if (to === home) return 'from'
  return from === home ? 'to' : 'cross'
}

export function transferRateLabel(from: string, to: string, home: string): string {
  const basis = transferBasis(from, to, home)
  if (basis === 'same') return ''
  if (basis === 'cross') return `كم ${pfCurrency(to).name} مقابل ${pfCurrency(from).name} واحد`
  return `سعر ${pfCurrency(basis === 'from' ? from : to).the} ب${pfCurrency(home).the}`
}

export function transferToAmount(
  amount: MoneyAmount,
  from: string,
  to: string,
  home: string,
  rate?: number | null,
): MoneyAmount | null {
  const basis = transferBasis(from, to, home)
  if (basis === 'same') return amount
  if (!isValidRate(rate)) return null
  return basis === 'to' ? roundHalfUp(amount / rate) : atRate(amount, rate)
}

/** The rate with which the form starts. */
export function transferRateFor(book: PfRateBook, from: string, to: string): number | null {
  const basis = transferBasis(from, to, book.home)
  if (basis === 'same') return null
  const fromRate = lastRate(book, from)?.rate
  const toRate = lastRate(book, to)?.rate
  if (!fromRate || !toRate) return null
  if (basis === 'cross') return roundTo(fromRate / toRate, 4)
  return basis === 'from' ? fromRate : toRate
}
