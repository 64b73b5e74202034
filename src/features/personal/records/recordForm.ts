/** A record of the personal space as its form holds it: blank, begun by another page, or taken from a stored one. */
import { defaultAccount, liveAccounts, type PersonalAccount } from '@/core/personal/accounts'
import type { PersonalBill } from '@/core/personal/bills'
import { DEFAULT_HOME } from '@/core/personal/currencies'
import { isWholeLoan, opensLoan } from '@/core/personal/loans'
import { parseRate, pfDecimals, pfField, rateField } from '@/core/personal/moneyText'
import { isValidRate, lastRate, type PfRateBook } from '@/core/personal/rates'
import type { PriceRest } from '@/core/personal/rests'
import { DEBT_KINDS, type PersonalTxn, type PfTxnKind } from '@/core/personal/transactions'
import { transferRateFor, transferToAmount } from '@/core/personal/transfers'
import type { PfTxnInput } from '@/core/personal/txnInput'
import { byId, type Rows } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import type { RecordStart } from '@/features/personal/rowActions/openRecord'
import { newestTxns } from './recordFilters'

/** When the rest of a price is due: one of the offered words, a day, or nothing. */
export const ON_A_DAY = 'day'

export type RecordForm = {
  /** Made with the form, so that a second press records nothing more. */
  readonly id: RecordId
  readonly kind: PfTxnKind
  readonly on: IsoDay
  /** The empty text for none, here and below: a debt may have moved no money. */
  readonly accountId: RecordId
  readonly amount: string
  /** Counts while there is no account. */
  readonly currency: string
  /** As typed. Absent until then, while the last known one is proposed. */
  readonly rate?: string
  readonly toAccountId: RecordId
  /** What arrived, where it was not what the rate says. */
  readonly toAmount: string
  readonly categoryId: RecordId
  readonly payee: string
  readonly person: string
  readonly tags: string
  readonly note: string
  readonly isPartPaid: boolean
  readonly price: string
  readonly restWhen: string
  readonly restOn?: IsoDay
}

/** What the record is about besides what is typed. */
export type RecordSubject = {
  /** The record that is edited. */
  readonly saved?: PersonalTxn
  /** The purchase of which the rest is paid. */
  readonly rest?: PriceRest
  /** The bill that is paid, and its due day. */
  readonly payment?: { readonly bill: PersonalBill; readonly due: IsoDay }
}

export type FormBooks = { readonly accounts: readonly PersonalAccount[]; readonly rates: PfRateBook }

export function openingForm(
  start: RecordStart,
  subject: RecordSubject,
  { accounts, rates }: FormBooks,
  today: IsoDay,
): RecordForm {
  if (subject.saved) return formOf(subject.saved, rates.home)

  const blank = blankForm(start, { accounts, rates }, today)
  const { rest, payment } = subject
  if (payment) {
    const { bill } = payment
    const accountId = bill.accountId ?? defaultAccount(accounts, bill.currency)?.id ?? ''
    const form = {
      ...blank,
      kind: 'expense' as const,
      accountId,
      amount: pfField(bill.amount, bill.currency),
    }
    return inNewCurrency(form, bill.currency, currencyOf(form, accounts, rates.home), rates)
  }
  if (rest) {
    const { currency, accountId, payee, categoryId } = rest.txn
    const own = liveAccounts(accounts).find(({ id }) => id === accountId)
    return {
      ...blank,
      kind: 'expense',
      accountId: (own ?? liveIn(accounts, currency)[0])?.id ?? '',
      amount: pfField(rest.left, currency),
      payee: payee ?? '',
      categoryId: categoryId ?? '',
    }
  }
  return blank
}

function blankForm(
  { kind = 'expense', account, to = '', payee = '', person = '', note = '', amount = '' }: RecordStart,
  { accounts, rates }: FormBooks,
  today: IsoDay,
): RecordForm {
  return {
    id: newId(),
    kind,
    on: today,
    accountId: account ?? usualAccount(kind, accounts, to, rates),
    amount,
    currency: rates.home,
    toAccountId: to,
    toAmount: '',
    categoryId: '',
    payee,
    person,
    tags: '',
    note,
    isPartPaid: false,
    price: '',
    restWhen: '',
  }
}

/** So far back it is looked for which account a kind of record usually moves. */
const RECENT = 100

/** The one that such a record moved last, of the user's own in his home currency. */
function usualAccount(
  kind: PfTxnKind,
  accounts: readonly PersonalAccount[],
  to: RecordId,
  rates: PfRateBook,
): RecordId {
  const own = accounts.filter(({ id, custody }) => id !== to && !custody)
  const usual = new Set(liveIn(own, rates.home).map(({ id }) => id))
  const last = newestTxns(rates.txns)
    .slice(0, RECENT)
    .find((txn) => txn.kind === kind && usual.has(txn.accountId ?? ''))
  return last?.accountId ?? defaultAccount(own, rates.home)?.id ?? ''
}

function formOf(txn: PersonalTxn, home: string): RecordForm {
  const { currency, toCurrency = currency, toAmount, rate, price, restWhen = '', restOn } = txn
  const computed = transferToAmount(txn.amount, currency, toCurrency, home, rate)
  return {
    id: txn.id,
    kind: txn.kind,
    on: txn.on,
    accountId: txn.accountId ?? '',
    amount: pfField(txn.amount, currency),
    currency,
    toAccountId: txn.toAccountId ?? '',
    toAmount: toAmount === computed ? '' : pfField(toAmount, toCurrency),
    categoryId: txn.categoryId ?? '',
    payee: txn.payee ?? '',
    person: txn.person ?? '',
    tags: txn.tags?.join('، ') ?? '',
    note: txn.note ?? '',
    isPartPaid: price !== undefined,
    price: pfField(price, currency),
    restWhen: restOn ? ON_A_DAY : restWhen,
    restOn,
  }
}

/** The accounts that can pay the rest of a price: in another currency it would stay open. Undefined for any other record. */
export function restPayers(
  { saved, rest }: RecordSubject,
  accounts: Rows<PersonalAccount>,
): ReadonlySet<RecordId> | undefined {
  const currency = saved?.restOf ? saved.currency : rest?.txn.currency
  if (!currency) return undefined
  const own = saved?.accountId ? [saved.accountId] : []
  return new Set([...own, ...liveIn(accounts, currency).map(({ id }) => id)])
}

function liveIn(accounts: Rows<PersonalAccount>, currency: string): PersonalAccount[] {
  return liveAccounts(accounts).filter((account) => account.currency === currency)
}

export function currencyOf(
  { accountId, currency }: Pick<RecordForm, 'accountId' | 'currency'>,
  accounts: Rows<PersonalAccount>,
  home: string,
): string {
  return byId(accounts).get(accountId)?.currency ?? (currency || home)
}

/** An amount that was proposed, and not typed, is worth the same in the new account's currency. */
function inNewCurrency(form: RecordForm, from: string, to: string, rates: PfRateBook): RecordForm {
  if (from === to) return form
  const [fromRate, toRate] = [lastRate(rates, from)?.rate, lastRate(rates, to)?.rate]
  const amount = parseFilled(form.amount, pfDecimals(from))
  const converted = fromRate && toRate ? roundHalfUp((amount * fromRate) / toRate) : undefined
  return { ...form, amount: pfField(converted, to) }
}

/**
 * The form once another account is chosen. The amount of a bill, and of what belongs to a loan, is worth the same in
 * its currency until it is typed over, also on the way back.
 */
export function withAccount(
  form: RecordForm,
  accountId: RecordId,
  opening: RecordForm,
  { saved, payment }: RecordSubject,
  { accounts, rates }: FormBooks,
): RecordForm {
  if (accountId === form.accountId) return form
  const moved = { ...form, accountId, rate: undefined }
  const isOfLoan = saved && (saved.loanId || opensLoan(saved.kind)) && !isWholeLoan(saved, rates.txns)
  if (!payment && !isOfLoan) return moved

  const proposedFor = (those: RecordForm) => {
    const [from, to] = [opening, those].map((one) => currencyOf(one, accounts, rates.home))
    return from && to ? inNewCurrency(opening, from, to, rates).amount : ''
  }
  return form.amount === proposedFor(form) ? { ...moved, amount: proposedFor(moved) } : moved
}

/** The form once money goes to another account. The same one, chosen once more, keeps the amount that arrived. */
export function withTarget(form: RecordForm, toAccountId: RecordId): RecordForm {
  return toAccountId === form.toAccountId ? form : { ...form, toAccountId, rate: undefined, toAmount: '' }
}

export type RecordMoney = {
  readonly currency: string
  readonly amount: MoneyAmount
  /** Where the money goes, on a transfer. */
  readonly toCurrency: string
  /** The record is worth nothing at home, or arrives as nothing, without a rate. */
  readonly needsRate: boolean
  readonly rate?: number
  /** Nobody typed it: it is the last one known. */
  readonly isRateProposed: boolean
  /** The home in which an untouched rate is a price, where that is no longer the home. */
  readonly formerHome?: string
  readonly toAmount?: MoneyAmount
}

/** What the typed figures come to. */
export function moneyOf(
  form: RecordForm,
  { saved }: RecordSubject,
  { accounts, rates }: FormBooks,
): RecordMoney {
  const { home } = rates
  const currency = currencyOf(form, accounts, home)
  const isTransfer = form.kind === 'transfer'
  const toCurrency = (isTransfer && byId(accounts).get(form.toAccountId)?.currency) || currency
  const amount = parseFilled(
    form.amount,
    pfDecimals(currency),
    saved?.currency === currency ? saved.amount : undefined,
  )

  const typedArrival = parseFilled(
    form.toAmount,
    pfDecimals(toCurrency),
    saved?.toCurrency === toCurrency ? saved.toAmount : undefined,
  )
  // A loan is counted in its own currency.
  const isOfLoan = DEBT_KINDS.has(form.kind) && saved?.loanId !== undefined
  const needsRate = isTransfer ? toCurrency !== currency : currency !== home && !isOfLoan
  const stored = storedRate(form, saved, currency, toCurrency)
  // What arrived says by itself how dear it was.
  const proposed =
    needsRate && !typedArrival ? proposedRate(rates, currency, isTransfer && toCurrency) : undefined
  const rate = form.rate === undefined ? (stored ?? proposed) : parseRate(form.rate)

  const arrival = typedArrival || transferToAmount(amount, currency, toCurrency, home, rate)
  return {
    currency,
    amount,
    toCurrency,
    needsRate,
    rate,
    isRateProposed: form.rate === undefined && stored === undefined && proposed !== undefined,
    formerHome: rate !== undefined && rate === stored ? formerHomeOf(saved, home) : undefined,
    toAmount: isTransfer && needsRate ? (arrival ?? undefined) : undefined,
  }
}

function formerHomeOf(saved: PersonalTxn | undefined, home: string): string | undefined {
  const { rateBase = DEFAULT_HOME } = saved ?? {}
  return rateBase === home ? undefined : rateBase
}

function proposedRate(rates: PfRateBook, currency: string, toCurrency: string | false): number | undefined {
  const rate = toCurrency ? transferRateFor(rates, currency, toCurrency) : lastRate(rates, currency)?.rate
  return rate ?? undefined
}

/** That of the edited record stands until it is typed over, whichever home it is a price in. */
function storedRate(
  { kind }: RecordForm,
  saved: PersonalTxn | undefined,
  currency: string,
  toCurrency: string,
): number | undefined {
  const isSame =
    saved?.currency === currency && (kind !== 'transfer' || (saved.toCurrency ?? currency) === toCurrency)
  return isSame && (saved.kind === 'transfer') === (kind === 'transfer') && isValidRate(saved.rate)
    ? saved.rate
    : undefined
}

/** The text of the rate field. */
export function rateText({ rate: typed }: RecordForm, { rate }: RecordMoney): string {
  return typed ?? rateField(rate)
}

/** A tag may be of several words. */
export function typedTags(text: string): string[] {
  return text.split(/[،,#\n]+/)
}

export function inputOf(form: RecordForm, money: RecordMoney, { saved, rest }: RecordSubject): PfTxnInput {
  const { kind, accountId, restWhen, restOn } = form
  const isExpense = kind === 'expense'
  const restOf = isExpense ? (saved?.restOf ?? rest?.txn.id) : undefined
  const isPartPaid = isExpense && form.isPartPaid && !restOf
  return {
    id: form.id,
    kind,
    on: form.on,
    accountId: accountId || undefined,
    amount: money.amount,
    currency: accountId ? undefined : form.currency,
    rate: money.rate,
    toAccountId: kind === 'transfer' ? form.toAccountId : undefined,
    toAmount: money.toAmount,
    ...((isExpense || kind === 'income') && { categoryId: form.categoryId, payee: form.payee }),
    tags: typedTags(form.tags),
    person: DEBT_KINDS.has(kind) ? form.person : undefined,
    billId: saved?.billId,
    billDue: saved?.billDue,
    ...(isPartPaid && {
      price: parseFilled(form.price, pfDecimals(money.currency), saved?.price),
      restWhen: restWhen === ON_A_DAY ? undefined : restWhen,
      restOn: restWhen === ON_A_DAY ? restOn : undefined,
    }),
    restOf,
    note: form.note,
    // The line of a bank statement that it was read from: without it the next statement would bring it again.
    ref: saved?.ref,
  }
}
