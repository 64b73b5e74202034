/** A new loan as its form holds it, and what its money comes to. */
import { newLoanId, type PfLoanInput } from '@/books/personal/loanRows'
import { defaultAccount, type PersonalAccount } from '@/core/personal/accounts'
import { isLegFilled, type LoanLeg, legLoanAmount, loanTotal } from '@/core/personal/loanInput'
import type { LoanSide } from '@/core/personal/loans'
import { parsePf } from '@/core/personal/moneyText'
import type { PfRateBook } from '@/core/personal/rates'
import { byId } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import { type IsoDay, isIsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { LoanStart } from '@/features/personal/rowActions/openRecord'
import { type PairRate, pairRate, pairRates, type TypedRates } from './typedRates'

/** Money that went through one account. */
export type LegForm = {
  /**
   * Tells the legs of one form apart, since two of them may name the same account.
   */
  readonly id: string
  /** The empty text for a debt that moved no money. */
  readonly accountId: RecordId
  /**
   * The text as typed. It is read as money only in loanMoneyOf, with the currency of the leg's
   * account.
   */
  readonly amount: string
}

export type LoanForm = {
  /** Made with the form, so that a second press lends nothing more. */
  readonly id: RecordId
  readonly person: string
  /** Absent until it is chosen: the loan is counted in what was given first. */
  readonly currency?: string
  readonly legs: readonly LegForm[]
  readonly rates: TypedRates
  readonly on: IsoDay
  readonly dueOn?: IsoDay
  readonly note: string
}

export type LoanBooks = { readonly accounts: readonly PersonalAccount[]; readonly rates: PfRateBook }

/**
 * Fills a form from whatever the caller already knows. A day that is missing or malformed becomes
 * today, and no currency is set, so that it follows the first leg.
 */
export function loanFormOf(
  { person = '', account: chosen, amount = '', on, note = '' }: LoanStart,
  { accounts, rates }: LoanBooks,
  today: IsoDay,
): LoanForm {
  // Nobody lends by habit what he holds for somebody else.
  const own = accounts.filter(({ custody }) => !custody)
  // The asked account is looked up among all accounts, so one held for somebody else is taken when
  // it is named; only the default passes over those. Where no account is found, emptyLeg puts the
  // empty text.
  const account = byId(accounts).get(chosen ?? '') ?? defaultAccount(own, rates.home)
  return {
    id: newLoanId(),
    person,
    legs: [{ ...emptyLeg(account?.id), amount }],
    rates: {},
    on: isIsoDay(on) ? on : today,
    note,
  }
}

export function emptyLeg(accountId: RecordId = ''): LegForm {
  return { id: newId(), accountId, amount: '' }
}

/**
 * Gives back only the legs, to be laid over the form. The other legs remain the same objects, and
 * an id that is not there changes nothing.
 */
export function withLeg(form: LoanForm, id: string, fields: Partial<LegForm>): Pick<LoanForm, 'legs'> {
  return { legs: form.legs.map((leg) => (leg.id === id ? { ...leg, ...fields } : leg)) }
}

export type CountedLeg = LegForm & { readonly money: LoanLeg; readonly rate?: number }

export type LoanMoney = {
  readonly currency: string
  readonly legs: readonly CountedLeg[]
  readonly rates: readonly PairRate[]
  readonly total: MoneyAmount
}

/**
 * Counts every leg twice: in its own currency, and in that of the loan by the rate for the pair.
 * With legs of 150 dinars and 20 dollars at 7, the total is 290_000 in dinars.
 */
export function loanMoneyOf(form: LoanForm, { accounts, rates: book }: LoanBooks): LoanMoney {
  const currencyOf = (leg: LegForm | undefined) => byId(accounts).get(leg?.accountId ?? '')?.currency
  // A chosen currency wins, then that of the first leg's account, then the home currency. Changing
  // the first account can therefore change the currency of the whole loan until one is chosen.
  const currency = form.currency ?? currencyOf(form.legs[0]) ?? book.home
  const legs = form.legs.map((leg): CountedLeg => {
    // A leg without an account is counted in the loan's own currency and so needs no exchange.
    const own = currencyOf(leg) ?? currency
    const amount = parsePf(leg.amount, own)
    const { rate } = pairRate(form.rates, book, own, currency)
    const loanAmount = legLoanAmount(amount, own, currency, book.home, rate)
    return {
      ...leg,
      rate,
      money: { accountId: leg.accountId || undefined, amount, currency: own, loanAmount },
    }
  })
  // pairRates leaves out pairs that need no exchange and joins equal ones, so two dollar legs of a
  // dinar loan share one rate field.
  const moved = legs.map(({ money }) => money)
  const rates = pairRates(
    form.rates,
    book,
    moved.map((leg) => ({ from: leg.currency, to: currency })),
  )
  // Legs that isLegFilled turns down stay in `legs`, and are missing only from the total.
  return { currency, legs, rates, total: loanTotal(moved.filter(isLegFilled), currency) }
}

/**
 * Needs the money counted from this same form: the currency comes from there, since the form may
 * have none, and so do the amounts and rates. The name is trimmed here, and the form keeps it as
 * typed.
 */
export function loanInputOf(form: LoanForm, side: LoanSide, { currency, legs }: LoanMoney): PfLoanInput {
  const { id, person, on, dueOn, note } = form
  return {
    id,
    side,
    person: person.trim(),
    currency,
    on,
    dueOn,
    note,
    legs: legs.map(({ money: { accountId, amount }, rate }) => ({ accountId, amount, rate })),
  }
}
