/**
 * Exchange rates of the personal space. A rate is how many home units one unit of a currency costs.
 * It comes from a rate that the user saved or, failing that, from what his records imply.
 */
import type { Books } from '@/core/books'
import { groupBy, type Rows } from '@/core/records/lists'
import type { Attribution, StoredRecord } from '@/core/records/record'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, roundHalfUp, roundTo } from '@/core/values/numbers'
import { earlierFirst, type OnDay, type PersonalTxn, type PfTxnFields } from './transactions'

export type PersonalRate = StoredRecord & {
  readonly currency: string
  readonly rate: number
  /** The home currency when it was saved; it counts only while that is still the home. */
  readonly base: string
  /** The day from which it applies. */
  readonly on: IsoDay
  readonly note?: string
}

/** Never changed in place: its rates are indexed once, and kept by its identity. */
export type PfRateBook = {
  readonly home: string
  /** The own rate of a record last written before this is a price in another currency, and is ignored. */
  readonly homeChangedAt?: IsoTime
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
type WrittenTxn = PfTxnFields & Attribution

const HIGHEST_RATE = 100_000
const HOME_RATE: PfRateAnswer = { rate: 1, source: 'home' }

export function rateBookOf(
  books: Pick<Books, 'pfRates' | 'pfTxns'>,
  home: string,
  homeChangedAt?: IsoTime,
): PfRateBook {
  return { home, homeChangedAt, rates: books.pfRates, txns: books.pfTxns }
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
function ownRate(txn: WrittenTxn, homeChangedAt: IsoTime | undefined): number | null {
  if (txn.kind === 'transfer' || !isValidRate(txn.rate)) return null
  const writtenAt = txn.updatedAt ?? txn.createdAt
  return homeChangedAt && writtenAt && writtenAt < homeChangedAt ? null : txn.rate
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
export function recordRates(txn: WrittenTxn, home: string, homeChangedAt?: IsoTime): ImpliedRate[] {
  if (txn.kind === 'transfer') {
    const implied = exchangeRate(txn, { currency: txn.toCurrency, amount: txn.toAmount }, home)
    return implied ? [implied] : []
  }

  const own = txn.currency === home ? null : ownRate(txn, homeChangedAt)
  if (own !== null) return [{ currency: txn.currency, rate: own }]

  const ofLoan = exchangeRate(txn, { currency: txn.loanCurrency, amount: txn.loanAmount }, home)
  const rate = roundTo(ofLoan?.rate ?? 0, 3)
  // A weak currency rounds to 0, which is no price: it would value savings at nothing and divide by zero.
  return ofLoan && rate > 0 ? [{ currency: ofLoan.currency, rate }] : []
}

/** For each currency, its rates from the oldest to the latest. Of two equal in time, the later in the list wins. */
type RateIndex = { readonly saved: Map<string, DatedRate[]>; readonly implied: Map<string, DatedRate[]> }

const indexes = new WeakMap<PfRateBook, RateIndex>()

function indexOf(book: PfRateBook): RateIndex {
  const known = indexes.get(book)
  if (known) return known

  const saved = (book.rates ?? []).filter(({ base, rate }) => base === book.home && isValidRate(rate))
  const implied = (book.txns ?? []).flatMap((txn) =>
    recordRates(txn, book.home, book.homeChangedAt).map((rate) => ({
      ...rate,
      on: txn.on,
      createdAt: txn.createdAt,
    })),
  )
  const byCurrency = (rates: DatedRate[]) => groupBy(rates.sort(earlierFirst), ({ currency }) => currency)
  const index = { saved: byCurrency(saved), implied: byCurrency(implied) }
  indexes.set(book, index)
  return index
}

/** Halves the list, because every foreign record of a month asks. */
function latestThrough(rates: readonly DatedRate[] | undefined = [], day: IsoDay): DatedRate | undefined {
  let [low, high] = [0, rates.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if ((rates[middle]?.on ?? day) <= day) low = middle + 1
    else high = middle
  }
  return rates[low - 1]
}

function answerOf(found: DatedRate | undefined, source: PfRateAnswer['source']): PfRateAnswer | null {
  return found ? { rate: found.rate, on: found.on, source } : null
}

/** The rate in force on a day. A saved rate beats what a record implies, however much older it is. */
export function rateOn(book: PfRateBook, currency: string, day: IsoDay): PfRateAnswer | null {
  if (currency === book.home) return HOME_RATE
  const { saved, implied } = indexOf(book)
  return (
    answerOf(latestThrough(saved.get(currency), day), 'config') ??
    answerOf(latestThrough(implied.get(currency), day), 'record')
  )
}

/** The rate to suggest in a form: the most recent of all, saved or implied. */
export function lastRate(book: PfRateBook, currency: string): PfRateAnswer | null {
  if (currency === book.home) return HOME_RATE
  const index = indexOf(book)
  const saved = index.saved.get(currency)?.at(-1)
  const implied = index.implied.get(currency)?.at(-1)
  const isRecordLater = implied && (!saved || earlierFirst(saved, implied) < 0)
  return isRecordLater ? answerOf(implied, 'record') : answerOf(saved, 'config')
}

/** A record's value in the home currency; null when no rate is known for its day. */
export function homeAmount(txn: WrittenTxn, book: PfRateBook): MoneyAmount | null {
  if (txn.currency === book.home) return txn.amount
  const rate = ownRate(txn, book.homeChangedAt) ?? rateOn(book, txn.currency, txn.on)?.rate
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
