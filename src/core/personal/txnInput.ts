/** From what a form or the assistant hands in to the personal record that is stored, or to its refusal. */
import { byId, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import { isIsoDay } from '@/core/values/days'
import { isFiniteNumber, isPositive, roundHalfUp } from '@/core/values/numbers'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { isHeldAccount, type PersonalAccount } from './accounts'
import { isPfCurrency } from './currencies'
import { isValidRate, pfRateProblem } from './rates'
import { cleanTags } from './tags'
import { DEBT_KINDS, type PfTxnFields } from './transactions'
import { transferToAmount } from './transfers'

/**
 * The omitted fields are worked out by `pfTxnRow`: currencies and `held` from the accounts,
 * `rateBase` from the stored record or the present home.
 */
export type PfTxnInput = Omit<PfTxnFields, 'currency' | 'toCurrency' | 'held' | 'rateBase'> & {
  readonly id?: RecordId
  /** Counts only without an account: with one, the record takes the account's. */
  readonly currency?: string
}

/** One that has its id already. */
export type PfTxnDraft = PfTxnInput & { readonly id: RecordId }

type Account = Pick<PersonalAccount, 'id' | 'currency' | 'custody'>

/**
 * Undefined both without an id and for an id that is not found; where the difference matters, the
 * caller must look at the id too.
 */
const accountOf = (accounts: Rows<Account>, id: RecordId | undefined) =>
  id ? byId(accounts).get(id) : undefined

const wholeOrNothing = (amount: number | null | undefined) =>
  isFiniteNumber(amount) ? roundHalfUp(amount) : undefined

/**
 * Gives the first problem found, or null. `pfTxnRow` takes over the day and the amount unchecked,
 * so an input has to pass here first.
 */
export function txnProblem(input: PfTxnInput, accounts: Rows<Account>, home: string): string | null {
  if (!isIsoDay(input.on)) return 'اختر التاريخ.'
  // Tested after rounding, as it will be stored: 0.4 would become 0.
  if (!isPositive(wholeOrNothing(input.amount))) return 'اكتب المبلغ.'
  const { amount, toAmount = 0, price = 0, loanAmount = 0 } = input
  // The largest of the four stands for them all; those left out count as 0.
  const tooLarge = amountLimitProblem(Math.max(amount, toAmount, price, loanAmount))
  if (tooLarge) return tooLarge

  const account = accountOf(accounts, input.accountId)
  const isDebt = DEBT_KINDS.has(input.kind)
  // Only a debt may go without an account, and then only if it names none: the id of a deleted
  // account is refused for debts as well.
  if (!account && (!isDebt || input.accountId)) return 'اختر الحساب.'
  if (isDebt && !cleanText(input.person)) return 'اكتب اسم الشخص.'
  // A transfer leaves here, so the checks of price and home rate below never apply to it.
  if (account && input.kind === 'transfer') return transferProblem(input, account, accounts)

  const currency = account?.currency ?? (input.currency || home)
  // Must come before the rate check, or a payment on a loan would be asked for a rate to the home
  // currency.
  if (isDebt && input.loanId) return loanProblem(input, currency)
  return priceProblem(input) ?? (currency === home ? null : pfRateProblem(input.rate))
}

function transferProblem(input: PfTxnInput, from: Account, accounts: Rows<Account>): string | null {
  const to = accountOf(accounts, input.toAccountId)
  if (!to) return 'اختر الحساب الذي تحوّل إليه.'
  if (to.id === from.id) return 'اختر حسابين مختلفين.'
  // Between two currencies the arriving amount itself has to be there; a rate alone does not pass.
  if (to.currency !== from.currency && !isPositive(input.toAmount)) return 'اكتب سعر الصرف أو المبلغ الواصل.'
  return null
}

/** A loan needs no rate to the home currency: it is counted in its own. */
function loanProblem({ loanCurrency, loanAmount, loanDue }: PfTxnInput, currency: string): string | null {
  // With 70,000 dinars paid on a loan in USD, `loanAmount` says how much of the loan that settles.
  if (loanCurrency && loanCurrency !== currency && !isPositive(loanAmount)) return 'اكتب سعر الصرف.'
  return loanDue && !isIsoDay(loanDue) ? 'اختر موعد السداد.' : null
}

function priceProblem({ kind, amount, price, restOn }: PfTxnInput): string | null {
  if (price === undefined) return null
  if (kind !== 'expense') return 'الباقي للدفع يخص المصروف فقط.'
  // An equal price leaves nothing to pay later. NaN needs the test of its own, since no comparison
  // with it is true.
  if (!Number.isFinite(price) || price <= amount) return 'الثمن الكامل أكبر مما دفعته الآن.'
  return restOn && !isIsoDay(restOn) ? 'اختر موعد دفع الباقي.' : null
}

/** The record to store: only the fields that mean something for its kind. `stored` is what it takes the place of. */
export function pfTxnRow(
  input: PfTxnInput,
  accounts: Rows<Account>,
  home: string,
  stored?: PfTxnFields,
): PfTxnFields {
  const { kind } = input
  const account = accountOf(accounts, input.accountId)
  // Looked up for transfers only, so a target left over from another kind in the form is ignored.
  const target = kind === 'transfer' ? accountOf(accounts, input.toAccountId) : undefined
  const currency = account?.currency ?? (isPfCurrency(input.currency) ? input.currency : home)
  // The currency that the rate leads to: that of the target on a transfer, otherwise the home.
  // Without a target it equals `currency`, and no rate is stored.
  const otherCurrency = kind === 'transfer' ? (target?.currency ?? currency) : home
  // Cleaned first because `billDue` is kept only beside a bill.
  const billId = cleanText(input.billId)
  const typedRate = isValidRate(input.rate) ? input.rate : undefined
  // In the home currency no form asks for a rate. That of an earlier home must be there when this one is home again.
  const rate = currency === otherCurrency ? keptRate(kind, currency, stored) : typedRate
  // A form sends the rate along with whatever else it changes. Untouched, it is still a price in the home of its day.
  const rateBase = stored?.rate === rate && stored?.currency === currency ? stored.rateBase : home

  // Undefined fields are dropped here, which is why `held` turns false into undefined. A false
  // spread adds no fields at all.
  return withoutAbsent<PfTxnFields>({
    kind,
    on: input.on,
    accountId: account?.id,
    amount: roundHalfUp(input.amount),
    currency,
    rate,
    rateBase: rate === undefined ? undefined : rateBase,
    ...(target && arrivalFields(input, currency, target, home)),
    categoryId: kind === 'expense' || kind === 'income' ? cleanText(input.categoryId) : undefined,
    tags: cleanTags(input.tags),
    payee: cleanText(input.payee),
    ...(DEBT_KINDS.has(kind) && debtFields(input, currency)),
    billId,
    billDue: billId && cleanText(input.billDue),
    held: isHeldAccount(account) || undefined,
    ...(kind === 'expense' && restFields(input)),
    note: cleanText(input.note),
    ref: cleanText(input.ref),
    batch: cleanText(input.batch),
  })
}

/**
 * The rate of a transfer can be a ratio between two foreign currencies, so it is not carried over
 * as a price, nor is a price carried into a transfer. A changed currency drops it too.
 */
function keptRate(kind: PfTxnFields['kind'], currency: string, stored?: PfTxnFields): number | undefined {
  const isPrice = kind !== 'transfer' && stored?.kind !== 'transfer'
  return isPrice && stored?.currency === currency ? stored.rate : undefined
}

function arrivalFields(
  input: PfTxnInput,
  currency: string,
  target: Account,
  home: string,
): Partial<PfTxnFields> {
  // An amount that was handed in wins over one worked out from the rate. In one currency the sum
  // arrives unchanged; without a usable rate the result is null, and `toAmount` stays out.
  const arrived =
    input.toAmount ?? transferToAmount(input.amount, currency, target.currency, home, input.rate)
  return { toAccountId: target.id, toAmount: wholeOrNothing(arrived), toCurrency: target.currency }
}

function debtFields(input: PfTxnInput, currency: string): Partial<PfTxnFields> {
  const person = cleanText(input.person)
  const loanId = cleanText(input.loanId)
  if (!loanId) return { person }

  const { kind, loanCurrency } = input
  // A loan in the currency of the money needs no second amount, so both fields are left out for
  // it.
  const isCountedApart = isPfCurrency(loanCurrency) && loanCurrency !== currency
  // `loanDue` is kept for lending and borrowing only; collecting and repaying drop it.
  return {
    person,
    loanId,
    ...(isCountedApart && { loanCurrency, loanAmount: wholeOrNothing(input.loanAmount) }),
    loanDue: kind === 'lend' || kind === 'borrow' ? cleanText(input.loanDue) : undefined,
  }
}

/**
 * `restOf` stands outside the condition because a payment on a rest needs no price of its own.
 * With 70,000 paid, a price of 90,000 is stored; one of 70,000 is dropped, though its due fields
 * stay.
 */
function restFields({ amount, price, restWhen, restOn, restOf }: PfTxnInput): Partial<PfTxnFields> {
  return {
    ...(price !== undefined && {
      price: price > amount ? wholeOrNothing(price) : undefined,
      restWhen: cleanText(restWhen),
      restOn: cleanText(restOn),
    }),
    restOf: cleanText(restOf),
  }
}
