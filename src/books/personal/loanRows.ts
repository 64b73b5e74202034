/** The records that a new loan and a repayment come to. Also for whoever shows them before they are written. */
import type { PersonalAccount } from '@/core/personal/accounts'
import { personKey } from '@/core/personal/debts'
import { isLegFilled, legLoanAmount, loanProblem } from '@/core/personal/loanInput'
import { type LoanSide, loansOf, type PersonalLoan } from '@/core/personal/loans'
import {
  type LoanRates,
  planRepayment,
  type RepaymentPart,
  repayOrder,
  repayProblem,
} from '@/core/personal/repayments'
import type { PersonalTxn } from '@/core/personal/transactions'
import { transferBasis } from '@/core/personal/transfers'
import type { PfTxnDraft } from '@/core/personal/txnInput'
import { byId, type Rows } from '@/core/records/lists'
import { cleanText, newId, type RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { type MoneyAmount, toDecimalString } from '@/core/values/money'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'

type Written = {
  /** Made by the form when it opens, so that a second press writes nothing more. */
  readonly id?: RecordId
  readonly side: LoanSide
  readonly person: string
  readonly on: IsoDay
  readonly note?: string
  /** The mark of the batch that it belongs to. */
  readonly batch?: string
}

export type PfLoanInput = Written & {
  /** In which the loan is counted. */
  readonly currency: string
  readonly dueOn?: IsoDay
  readonly legs: readonly {
    readonly accountId?: RecordId
    /** In the account's currency; in the loan's without an account. */
    readonly amount: MoneyAmount
    readonly rate?: number
    readonly loanAmount?: MoneyAmount
  }[]
}

export type PfRepayInput = Written & {
  readonly accountId?: RecordId
  /** Counts only without an account. */
  readonly currency?: string
  readonly amount: MoneyAmount
  /** None: all that are open between the two, in their order. */
  readonly loanIds: readonly RecordId[]
  readonly rates?: LoanRates
}

export const newLoanId = (): RecordId => `ln${newId()}`

export const newBase = (): RecordId => `rp${newId()}`

/** A record has a rate only where it prices foreign money in the home currency, in which the loan is counted. */
const ownRate = (rate: number | undefined, currency: string, loanCurrency: string, home: string) =>
  transferBasis(currency, loanCurrency, home) === 'from' ? rate : undefined

export function pfLoanRows(
  input: PfLoanInput,
  accounts: Rows<PersonalAccount>,
  home: string,
  makeId = newLoanId,
): PfTxnDraft[] {
  const { id: loanId = makeId(), side, person, currency: loanCurrency, on, note, batch } = input
  const dueOn = cleanText(input.dueOn)
  const legs = input.legs.filter(isLegFilled).map((leg) => {
    const currency = byId(accounts).get(leg.accountId ?? '')?.currency ?? loanCurrency
    const counted =
      leg.loanAmount ?? legLoanAmount(leg.amount, currency, loanCurrency, home, leg.rate) ?? undefined
    return { ...leg, currency, loanAmount: currency === loanCurrency ? leg.amount : counted }
  })
  const accountIds = new Set(accounts?.map(({ id }) => id))
  refuseIf(loanProblem({ person, side, currency: loanCurrency, on, dueOn, legs }, accountIds))

  return legs.map(({ accountId, amount, currency, rate, loanAmount }, index) => ({
    id: `${loanId}-${index + 1}`,
    kind: side === 'lent' ? 'lend' : 'borrow',
    on,
    accountId,
    amount,
    currency: accountId ? undefined : loanCurrency,
    rate: ownRate(rate, currency, loanCurrency, home),
    person,
    loanId,
    loanCurrency,
    loanAmount,
    loanDue: dueOn,
    note: index === 0 ? note : undefined,
    batch,
  }))
}

type LoanBooks = { readonly accounts: Rows<PersonalAccount>; readonly txns: Rows<PersonalTxn> }

export function pfRepayRows(
  input: PfRepayInput,
  { accounts, txns }: LoanBooks,
  home: string,
  today: IsoDay,
  makeId = newBase,
): PfTxnDraft[] {
  const { id: base = makeId(), accountId, amount, side, rates = {} } = input
  const account = accountId ? byId(accounts).get(accountId) : undefined
  if (accountId && !account) throw new LedgerRefusal('اختر الحساب.')
  const currency = account?.currency ?? input.currency ?? home

  // What this very repayment wrote before must not stand in its own way.
  const others = txns?.filter(({ id }) => id !== base && !id.startsWith(`${base}-`))
  const open = repayOrder(loansOf(others, today), personKey(input.person), side, currency)
  const chosen = chosenLoans(open, input.loanIds)
  const plan = planRepayment(amount, currency, chosen, rates, home)
  refuseIf(
    repayProblem(amount, plan, chosen, currency, (excess, code) => `${toDecimalString(excess)} ${code}`),
  )

  const loans = byId(chosen)
  const rowOf = (part: RepaymentPart, index: number): PfTxnDraft => ({
    id: plan.parts.length === 1 ? base : `${base}-${index + 1}`,
    kind: side === 'lent' ? 'collect' : 'repay',
    on: input.on,
    accountId,
    amount: part.amount,
    currency: account ? undefined : currency,
    rate: ownRate(rates[part.loanCurrency], currency, part.loanCurrency, home),
    person: loans.get(part.loanId)?.person ?? input.person,
    loanId: part.loanId,
    loanCurrency: part.loanCurrency,
    loanAmount: part.loanAmount,
    note: input.note,
    batch: input.batch,
  })
  return plan.parts.map(rowOf)
}

function chosenLoans(open: readonly PersonalLoan[], ids: readonly RecordId[]): readonly PersonalLoan[] {
  if (ids.length === 0) return open
  const chosen = ids.flatMap((id) => open.find((loan) => loan.id === id) ?? [])
  if (chosen.length < ids.length) {
    throw new LedgerRefusal('إحدى السلف المختارة سُدّدت أو حُذفت. اخترها من جديد.')
  }
  return chosen
}
