/**
 * Exchange rates of the personal space. A rate is how many home units one unit of a currency costs.
 * It comes from a rate that the user saved or, failing that, from what his records imply.
 */
import type { Books } from '@/core/books'
import { groupBy, perList, type Rows } from '@/core/records/lists'
import type { StoredRecord } from '@/core/records/record'
import { headLength } from '@/core/records/sorted'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, roundHalfUp, roundTo } from '@/core/values/numbers'
import { DEFAULT_HOME } from './currencies'
import { earlierFirst, type OnDay, type PersonalTxn, type PfTxnFields, txnsWhere } from './transactions'

export type PersonalRate = StoredRecord & {
  readonly currency: string
  readonly rate: number
  /** The home currency when it was saved; it counts only while that is still the home. */
  readonly base: string
  /** The day from which it applies. */
  readonly on: IsoDay
  readonly note?: string
}

export type PfRateBook = {
  readonly home: string
  readonly rates: Rows<PersonalRate>
  readonly txns: Rows<PersonalTxn>
}

export type PfRateAnswer = {
  readonly rate: number
  /** Absent for the home currency. */
  readonly on?: IsoDay
  readonly source: 'home' | 'config' | 'record'
}

type ImpliedRate = { readonly currency: string; readonly rate: number }
type DatedRate = ImpliedRate & OnDay

const HIGHEST_RATE = 100_000
const HOME_RATE: PfRateAnswer = { rate: 1, source: 'home' }

export function rateBookOf(books: Pick<Books, 'pfRates' | 'pfTxns'>, home: string): PfRateBook {
  return { home, rates: books.pfRates, txns: books.pfTxns }
}

export function pfRateProblem(rate?: number | null): string | null {
  if (!isPositive(rate)) return 'اكتب سعر الصرف.'
  return rate > HIGHEST_RATE ? 'سعر الصرف يبدو غير معقول. تأكّد من الرقم.' : null
}

export function isValidRate(rate: number | null | undefined): rate is number {
  return pfRateProblem(rate) === null
}

export function atRate(amount: MoneyAmount, rate: number): MoneyAmount {
  return roundHalfUp(amount * rate)
}

/** The rate written on a record, where it is the price of its currency in today's home. */
function ownRate({ kind, rate, rateBase = DEFAULT_HOME }: PfTxnFields, home: string): number | null {
  return kind !== 'transfer' && rateBase === home && isValidRate(rate) ? rate : null
}

/** What an exchange between home and another currency says of that currency's price. */
function exchangeRate(
  one: { currency: string; amount: number },
  other: { currency?: string; amount?: number },
  home: string,
): ImpliedRate | null {
  if (!other.currency || other.currency === one.currency) return null
  if (!isPositive(one.amount) || !isPositive(other.amount)) return null
  if (one.currency === home) return { currency: other.currency, rate: one.amount / other.amount }
  return other.currency === home ? { currency: one.currency, rate: other.amount / one.amount } : null
}

/** The rate that a record implies; a list of one or none. */
export function recordRates(txn: PfTxnFields, home: string): ImpliedRate[] {
  if (txn.kind === 'transfer') {
    const implied = exchangeRate(txn, { currency: txn.toCurrency, amount: txn.toAmount }, home)
    return implied ? [implied] : []
  }

  const own = txn.currency === home ? null : ownRate(txn, home)
  if (own !== null) return [{ currency: txn.currency, rate: own }]

  const ofLoan = exchangeRate(txn, { currency: txn.loanCurrency, amount: txn.loanAmount }, home)
  return ofLoan ? [{ currency: ofLoan.currency, rate: asQuoted(ofLoan.rate) }] : []
}

/** To three decimals, of the dearer currency's price: a dinar is the seventh part of a dollar, and not 0.143. */
function asQuoted(rate: number): number {
  return rate < 1 ? 1 / roundTo(1 / rate, 3) : roundTo(rate, 3)
}

/** For each currency, its rates from the oldest to the latest. Of two equal in time, the later in the list wins. */
type RatesByCurrency = ReadonlyMap<string, readonly DatedRate[]>

/** What `build` makes of a list for one home currency, as long as both stay. */
function forHome<Row>(
  build: (rows: readonly Row[], home: string) => DatedRate[],
): (rows: Rows<Row>, home: string) => RatesByCurrency {
  const ofList = perList((rows: readonly Row[]) => {
    const byHome = new Map<string, RatesByCurrency>()
    return (home: string) => {
      const known = byHome.get(home) ?? groupBy(build(rows, home), ({ currency }) => currency)
      byHome.set(home, known)
      return known
    }
  })
  return (rows, home) => ofList(rows)(home)
}

const savedRates = forHome((rates: readonly PersonalRate[], home) =>
  rates.filter(({ base, rate }) => base === home && isValidRate(rate)).sort(earlierFirst),
)

/** The few records, of many, that may say something of a rate. */
const exchanges = txnsWhere(({ rate, toCurrency, loanCurrency }) =>
  Boolean(rate || toCurrency || loanCurrency),
)

const impliedRates = forHome((txns: readonly PersonalTxn[], home) =>
  txns.flatMap((txn) =>
    recordRates(txn, home).map((rate) => ({ ...rate, on: txn.on, createdAt: txn.createdAt })),
  ),
)

const savedOf = ({ rates, home }: PfRateBook, currency: string) => savedRates(rates, home).get(currency)

const impliedOf = ({ txns, home }: PfRateBook, currency: string) =>
  impliedRates(exchanges(txns), home).get(currency)

/** Halves the list, because every foreign record of a month asks. */
function latestThrough(rates: readonly DatedRate[] | undefined = [], day: IsoDay): DatedRate | undefined {
  return rates[headLength(rates, ({ on }) => on <= day) - 1]
}

function answerOf(found: DatedRate | undefined, source: PfRateAnswer['source']): PfRateAnswer | null {
  return found ? { rate: found.rate, on: found.on, source } : null
}

/** The rate in force on a day. A saved rate beats what a record implies, however much older it is. */
export function rateOn(book: PfRateBook, currency: string, day: IsoDay): PfRateAnswer | null {
  if (currency === book.home) return HOME_RATE
  return (
    answerOf(latestThrough(savedOf(book, currency), day), 'config') ??
    answerOf(latestThrough(impliedOf(book, currency), day), 'record')
  )
}

/** The rate to suggest in a form: the most recent of all, saved or implied. */
export function lastRate(book: PfRateBook, currency: string): PfRateAnswer | null {
  if (currency === book.home) return HOME_RATE
  const saved = savedOf(book, currency)?.at(-1)
  const implied = impliedOf(book, currency)?.at(-1)
  const isRecordLater = implied && (!saved || earlierFirst(saved, implied) < 0)
  return isRecordLater ? answerOf(implied, 'record') : answerOf(saved, 'config')
}

/** A record's value in the home currency; null when no rate is known for its day. */
export function homeAmount(txn: PfTxnFields, book: PfRateBook): MoneyAmount | null {
  if (txn.currency === book.home) return txn.amount
  const rate = ownRate(txn, book.home) ?? rateOn(book, txn.currency, txn.on)?.rate
  return rate === undefined ? null : atRate(txn.amount, rate)
}

/** An amount in another currency at the rates of a day; null when one of them is missing. */
export function convert(
  amount: MoneyAmount,
  from: string,
  to: string,
  book: PfRateBook,
  day: IsoDay,
): MoneyAmount | null {
  if (from === to) return amount
  const fromRate = rateOn(book, from, day)
  const toRate = rateOn(book, to, day)
  return fromRate && toRate ? roundHalfUp((amount * fromRate.rate) / toRate.rate) : null
}

/** The saved rates of a currency against the home, newest first. */
export function rateHistory(rates: Rows<PersonalRate>, currency: string, home: string): PersonalRate[] {
  return (rates ?? [])
    .filter((rate) => rate.currency === currency && rate.base === home)
    .sort((a, b) => earlierFirst(b, a))
}
