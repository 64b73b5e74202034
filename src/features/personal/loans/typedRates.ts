/** The exchange rates of a loan's form: typed ones, and until then the last one known. */
import { parseRate, rateField } from '@/core/personal/moneyText'
import type { PfRateBook } from '@/core/personal/rates'
import { transferBasis, transferRateFor } from '@/core/personal/transfers'

/** By the two currencies: once one of them changes, the same figure is the price of something else. */
export type TypedRates = { readonly [pair: string]: string | undefined }

export type PairRate = {
  readonly from: string
  readonly to: string
  /** What the field shows. */
  readonly text: string
  readonly rate?: number
  /** The last one known, also once it was typed over. */
  readonly last: number | null
  readonly isTyped: boolean
}

const pairOf = (from: string, to: string) => `${from} ${to}`

export function pairRate(typed: TypedRates, book: PfRateBook, from: string, to: string): PairRate {
  const text = typed[pairOf(from, to)]
  const last = transferRateFor(book, from, to)
  // A rate that nobody touched counts as it is, and not as the few decimals of its field.
  const rate = text === undefined ? (last ?? undefined) : parseRate(text)
  return { from, to, text: text ?? rateField(last), rate, last, isTyped: text !== undefined }
}

export function withRate(typed: TypedRates, { from, to }: PairRate, text: string): TypedRates {
  return { ...typed, [pairOf(from, to)]: text }
}

/** One for each currency that has to be exchanged, in the order in which they come. */
export function pairRates(
  typed: TypedRates,
  book: PfRateBook,
  pairs: readonly { readonly from: string; readonly to: string }[],
): readonly PairRate[] {
  const foreign = pairs.filter(({ from, to }) => transferBasis(from, to, book.home) !== 'same')
  const distinct = new Map(foreign.map((pair) => [pairOf(pair.from, pair.to), pair]))
  return [...distinct.values()].map(({ from, to }) => pairRate(typed, book, from, to))
}
