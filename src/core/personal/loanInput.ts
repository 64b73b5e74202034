/** A new loan as its form hands it in, and how a debt record stays in its loan when it is edited. */
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import { type IsoDay, isIsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, roundHalfUp, roundTo, sumOf } from '@/core/values/numbers'
import { type LoanSide, opensLoan } from './loans'
import { DEBT_KINDS, type PfTxnFields } from './transactions'
import { transferBasis, transferToAmount } from './transfers'

/** Money that went through one account, or through none where the debt stood before. */
export type LoanLeg = {
  readonly accountId?: RecordId
  /** In `currency`: the account's, or the loan's without one. */
  readonly amount: MoneyAmount
  readonly currency: string
  /** What it counts in the loan's currency, where that is another one. */
  readonly loanAmount?: MoneyAmount | null
}

type NewLoan = {
  readonly person?: string
  readonly side: LoanSide
  readonly currency?: string
  readonly on: IsoDay
  readonly dueOn?: IsoDay
  readonly legs: readonly LoanLeg[]
}

type LoanFields = Pick<PfTxnFields, 'loanId' | 'loanCurrency' | 'loanAmount' | 'loanDue'>

/** A line of the form that was left empty is no leg. */
export function isLegFilled({ accountId, amount }: Pick<LoanLeg, 'accountId' | 'amount'>): boolean {
  return amount > 0 || Boolean(accountId)
}

export function loanProblem(
  { person, currency, on, dueOn, legs }: NewLoan,
  accountIds: ReadonlySet<RecordId>,
): string | null {
  if (!cleanText(person)) return 'اكتب اسم الشخص.'
  if (!isIsoDay(on)) return 'اختر التاريخ.'
  if (!currency) return 'اختر عملة السلفة.'
  const filled = legs.filter(isLegFilled)
  if (filled.length === 0) return 'اكتب المبلغ.'

  const used = new Set<RecordId>()
  for (const leg of filled) {
    const problem = legProblem(leg, currency, accountIds, used)
    if (problem) return problem
    if (leg.accountId) used.add(leg.accountId)
  }
  if (!dueOn) return null
  if (!isIsoDay(dueOn)) return 'اختر موعد السداد.'
  return dueOn < on ? 'موعد السداد قبل تاريخ السلفة.' : null
}

function legProblem(
  { accountId, amount, currency, loanAmount }: LoanLeg,
  loanCurrency: string,
  known: ReadonlySet<RecordId>,
  used: ReadonlySet<RecordId>,
): string | null {
  if (!isPositive(amount)) return 'اكتب مبلغ كل حساب، أو احذف السطر الفارغ.'
  if (accountId && !known.has(accountId)) return 'اختر الحساب.'
  if (accountId && used.has(accountId)) return 'كل حساب مرة واحدة: اجمع مبلغه في سطر واحد.'
  return currency !== loanCurrency && !isPositive(loanAmount) ? 'اكتب سعر الصرف.' : null
}

/** What a leg adds to its loan; null without a usable rate. */
export function legLoanAmount(
  amount: MoneyAmount,
  legCurrency: string,
  loanCurrency: string,
  home: string,
  rate?: number | null,
): MoneyAmount | null {
  return transferToAmount(amount, legCurrency, loanCurrency, home, rate)
}

/** The principal that these legs come to. */
export function loanTotal(legs: readonly LoanLeg[], loanCurrency: string): MoneyAmount {
  return sumOf(legs, ({ amount, currency, loanAmount }) =>
    currency === loanCurrency ? amount : (loanAmount ?? 0),
  )
}

/** The fields that keep a debt record in its loan when an edit says nothing of the loan. */
export function carryLoan(
  stored: PfTxnFields,
  next: Pick<PfTxnFields, 'kind' | 'amount' | 'currency'>,
): LoanFields {
  if (!stored.loanId || !DEBT_KINDS.has(next.kind)) return {}
  const { loanId, loanCurrency = stored.currency, loanAmount = stored.amount } = stored
  const link = withoutAbsent({ loanId, loanDue: opensLoan(next.kind) ? stored.loanDue : undefined })
  if (next.currency === loanCurrency) return link

  // In proportion to what is paid. Paid in another currency, it still settles what it did.
  const isScaled = next.currency === stored.currency && stored.amount > 0
  const counted = isScaled ? roundHalfUp((loanAmount * next.amount) / stored.amount) : loanAmount
  return { ...link, loanCurrency, loanAmount: counted }
}

/** The rate between the money that moved and its loan, worded as `transferRateLabel` does; null where there is none. */
export function legRate(txn: PfTxnFields, home: string): number | null {
  const { currency, amount, loanCurrency, loanAmount } = txn
  if (!loanCurrency || loanCurrency === currency || !loanAmount || !amount) return null
  const isPriceOfLoan = transferBasis(currency, loanCurrency, home) === 'to'
  return roundTo(isPriceOfLoan ? amount / loanAmount : loanAmount / amount, 3)
}
