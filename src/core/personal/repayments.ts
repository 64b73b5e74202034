/** What somebody pays back, spread over the loans that it settles, also where these are in other currencies. */

import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, roundHalfUp, sumOf } from '@/core/values/numbers'
import type { LoanSide, PersonalLoan } from './loans'
import { isValidRate } from './rates'
import { transferBasis, transferToAmount } from './transfers'

/** For each currency of the loans, the rate as `transferRateLabel` words it from the paying currency. */
export type LoanRates = { readonly [loanCurrency: string]: number | undefined }

export type RepaymentPart = {
  readonly loanId: RecordId
  /** In the paying currency. */
  readonly amount: MoneyAmount
  readonly loanAmount: MoneyAmount
  readonly loanCurrency: string
  /** It settles the loan. */
  readonly clears: boolean
}

export type RepaymentPlan = {
  readonly parts: readonly RepaymentPart[]
  /** What none of the loans takes, in the paying currency. */
  readonly excess: MoneyAmount
  /** The currencies of loans that were passed over for want of a rate. */
  readonly needRate: readonly string[]
}

type Owed = Pick<PersonalLoan, 'id' | 'currency' | 'left'>

/** The person's open loans of one side: those in the paying currency first, and of each group the oldest. */
export function repayOrder(
  loans: readonly PersonalLoan[],
  key: string,
  side: LoanSide,
  currency: string,
): PersonalLoan[] {
  const isForeign = (loan: PersonalLoan) => Number(loan.currency !== currency)
  return loans
    .filter((loan) => loan.key === key && loan.side === side && loan.left > 0)
    .sort((a, b) => isForeign(a) - isForeign(b) || compareText(a.start, b.start))
}

/** What has to be paid to settle the rest of a loan; null without a usable rate. */
export function paymentFor(
  left: MoneyAmount,
  paying: string,
  loanCurrency: string,
  home: string,
  rate?: number | null,
): MoneyAmount | null {
  const basis = transferBasis(paying, loanCurrency, home)
  if (basis === 'same') return left
  if (!isValidRate(rate)) return null
  // A rest that is worth less than the smallest amount is still settled by an amount that can be written.
  return Math.max(1, roundHalfUp(basis === 'to' ? left * rate : left / rate))
}

/** Pays the loans one after the other, in the given order, until the amount is used. */
export function planRepayment(
  amount: MoneyAmount,
  paying: string,
  loans: readonly Owed[],
  rates: LoanRates,
  home: string,
): RepaymentPlan {
  const parts: RepaymentPart[] = []
  const needRate = new Set<string>()
  let remaining = Math.max(0, roundHalfUp(amount))

  for (const { id: loanId, currency: loanCurrency, left } of loans) {
    if (remaining <= 0) break
    if (left <= 0) continue
    const rate = rates[loanCurrency]
    const full = paymentFor(left, paying, loanCurrency, home, rate)
    if (full === null) {
      needRate.add(loanCurrency)
      continue
    }

    const paid = Math.min(remaining, full)
    // Exchanged as one sum with what the loans before it took, or each would add a rounding of its own.
    const before = parts.filter((part) => part.loanCurrency === loanCurrency)
    const sent = paid + sumOf(before, ({ amount }) => amount)
    const covered = transferToAmount(sent, paying, loanCurrency, home, rate) ?? 0
    const rest = covered - sumOf(before, (part) => part.loanAmount)
    const loanAmount = paid === full ? left : Math.min(left, rest)
    if (loanAmount <= 0) continue
    parts.push({ loanId, amount: paid, loanAmount, loanCurrency, clears: loanAmount === left })
    remaining -= paid
  }
  return { parts, excess: remaining, needRate: [...needRate].sort(compareText) }
}

export function repayProblem(
  amount: MoneyAmount,
  { excess, needRate }: RepaymentPlan,
  chosen: readonly unknown[],
  currency: string,
  moneyText: (amount: MoneyAmount, currency: string) => string,
): string | null {
  if (!isPositive(amount)) return 'اكتب المبلغ.'
  if (chosen.length === 0) return 'اختر السلفة التي تُردّ.'
  if (needRate.length > 0) return 'اكتب سعر الصرف.'
  if (excess <= 0) return null
  return `المبلغ أكبر مما بقي على السلف المختارة بـ${moneyText(excess, currency)}. اختر سلفة أخرى أو صحّح المبلغ.`
}
