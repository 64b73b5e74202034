/** What comes back of loans, as its form holds it, and what it settles. */
import { newBase, type PfRepayInput } from '@/books/personal/loanRows'
import { defaultAccount, type PersonalAccount } from '@/core/personal/accounts'
import { personKey } from '@/core/personal/debts'
import type { LoanSide, PersonalLoan } from '@/core/personal/loans'
import { pfDecimals, pfField, pfMoneyText } from '@/core/personal/moneyText'
import type { PfRateBook } from '@/core/personal/rates'
import {
  paymentFor,
  planRepayment,
  type RepaymentPlan,
  repayOrder,
  repayProblem,
} from '@/core/personal/repayments'
import { byId, groupBy } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type IsoDay, isIsoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled } from '@/core/values/money'
import type { LoanStart } from '@/features/personal/rowActions/openRecord'
import { type PairRate, pairRates, type TypedRates } from './typedRates'

export type RepayForm = {
  /** Made with the form, so that a second press records nothing more. */
  readonly id: RecordId
  readonly person: string
  /** The empty text where there is none. */
  readonly accountId: RecordId
  readonly amount: string
  /** Absent for all that are open, also for one that appears meanwhile. */
  readonly ticked?: readonly RecordId[]
  readonly rates: TypedRates
  readonly on: IsoDay
  readonly note: string
}

export type RepayBooks = {
  readonly accounts: readonly PersonalAccount[]
  readonly rates: PfRateBook
  readonly loans: readonly PersonalLoan[]
}

export type LoanPerson = { readonly key: string; readonly name: string }

/** Those with an open loan of this side, by their oldest. Each is named as his latest loan writes him. */
export function peopleWithLoans(loans: readonly PersonalLoan[], side: LoanSide): readonly LoanPerson[] {
  const open = loans.filter((loan) => loan.side === side && loan.left > 0)
  return [...groupBy(open, ({ key }) => key)].map(([key, own]) => ({ key, name: own.at(-1)?.person ?? '' }))
}

type RepayStart = LoanStart & { readonly loan: PersonalLoan | undefined }

export function repayFormOf(
  { person = '', account: chosen, amount = '', on, note = '', loan }: RepayStart,
  books: RepayBooks,
  today: IsoDay,
): RepayForm {
  // Money that is held for somebody else pays no debt by itself.
  const own = books.accounts.filter(({ custody }) => !custody)
  const usual = defaultAccount(own.length > 0 ? own : books.accounts, books.rates.home)
  const account = byId(books.accounts).get(chosen ?? '') ?? usual
  return {
    id: newBase(),
    person: loan?.person ?? person,
    accountId: account?.id ?? '',
    amount,
    ticked: loan && [loan.id],
    rates: {},
    on: isIsoDay(on) ? on : today,
    note,
  }
}

export type Repayment = {
  readonly currency: string
  readonly amount: MoneyAmount
  /** The open loans between the two, in the order in which they are paid. */
  readonly candidates: readonly PersonalLoan[]
  readonly chosen: readonly PersonalLoan[]
  readonly rates: readonly PairRate[]
  readonly plan: RepaymentPlan
  readonly problem: string | null
  /** What would settle all chosen loans; null while a rate is missing. */
  readonly whole: MoneyAmount | null
}

export function repaymentOf(
  form: RepayForm,
  side: LoanSide,
  { accounts, rates, loans }: RepayBooks,
): Repayment {
  const { home } = rates
  const currency = byId(accounts).get(form.accountId)?.currency ?? home
  const candidates = repayOrder(loans, personKey(form.person), side, currency)
  const chosen = candidates.filter(({ id }) => !form.ticked || form.ticked.includes(id))

  const exchanged = pairRates(
    form.rates,
    rates,
    chosen.map((loan) => ({ from: currency, to: loan.currency })),
  )
  const rateOf = ratesByLoan(exchanged)
  const whole = wholeOf(chosen, currency, home, rateOf)
  // All that is left may be finer than the field writes it, and a few thousandths would stay open for ever.
  const amount = parseFilled(form.amount, pfDecimals(currency), whole ?? undefined)
  const plan = planRepayment(amount, currency, chosen, rateOf, home)
  const problem = amount > 0 ? repayProblem(amount, plan, chosen, currency, pfMoneyText) : null
  return { currency, amount, candidates, chosen, rates: exchanged, plan, problem, whole }
}

const ratesByLoan = (rates: readonly PairRate[]) =>
  Object.fromEntries(rates.map(({ to, rate }) => [to, rate]))

function wholeOf(
  chosen: readonly PersonalLoan[],
  paying: string,
  home: string,
  rates: PfRepayInput['rates'] = {},
): MoneyAmount | null {
  let sum = 0
  for (const { left, currency } of chosen) {
    const payment = paymentFor(left, paying, currency, home, rates[currency])
    if (payment === null) return null
    sum += payment
  }
  return sum
}

/** The text with which "all that is left" fills the amount. Nothing where it stands there already. */
export function wholeText({ whole, amount, currency }: Repayment): string | undefined {
  return whole && whole !== amount ? pfField(whole, currency) : undefined
}

/** The ticks after a tap on one of them. */
export function tickedAfter(id: RecordId, { ticked }: RepayForm, candidates: readonly PersonalLoan[]) {
  const before = ticked ?? candidates.map((loan) => loan.id)
  return before.includes(id) ? before.filter((other) => other !== id) : [...before, id]
}

export function repayInputOf(form: RepayForm, side: LoanSide, repayment: Repayment): PfRepayInput {
  const { id, person, accountId, on, note } = form
  const { amount, currency, chosen, rates } = repayment
  return {
    id,
    side,
    person: person.trim(),
    accountId: accountId || undefined,
    currency,
    amount,
    loanIds: chosen.map((loan) => loan.id),
    rates: ratesByLoan(rates),
    on,
    note,
  }
}
