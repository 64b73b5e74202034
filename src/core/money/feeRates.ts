/** What a bank or delivery app usually keeps: the rate, stated or learned, and the fees it makes. */
import type { Rows } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, roundTo } from '@/core/values/numbers'
import { toLatinDigits } from '@/core/values/typedNumbers'
import {
  type FeeRate,
  type PaymentRail,
  plausibleRate,
  type RailSettings,
  type RailTerms,
  railOf,
} from './rails'
import type { CardSettlement } from './settlement'

export type UsualRate =
  | { readonly rate: FeeRate; readonly source: 'stated' | 'learned' }
  | { readonly rate?: undefined; readonly source: 'none' }

type RailId = Pick<PaymentRail, 'id'>

/** A learned rate is taken from this many of the latest payouts. */
export const LEARN_FROM = 5

/** The part of the usual rate by which a fee may differ and still be usual. */
export const RATE_SLACK = 0.25

/** The least slack, as a part of the gross and as an amount. */
export const MIN_SLACK_RATE = 0.002
export const MIN_SLACK: MoneyAmount = 500

export function statedRate(rail: RailId, settings: RailSettings | undefined): FeeRate | null {
  const rate = settings?.railTerms?.[rail.id]?.rate
  return plausibleRate(rate) ? rate : null
}

/** The median of the latest payouts, so that one odd payout teaches nothing. */
export function learnedRate(rail: RailId, settlements?: Rows<CardSettlement>): FeeRate | null {
  const rates = (settlements ?? [])
    .filter((payout) => railOf(payout) === rail.id && payout.fee >= 0 && payout.fee < payout.gross)
    .sort((a, b) => compareText(b.date, a.date) || compareText(b.createdAt, a.createdAt))
    .slice(0, LEARN_FROM)
    .map(({ fee, gross }) => fee / gross)
    .sort((a, b) => a - b)

  const middle = (rates.length - 1) / 2
  const [lower, upper] = [rates[Math.floor(middle)], rates[Math.ceil(middle)]]
  if (lower === undefined || upper === undefined) return null
  const median = roundTo((lower + upper) / 2, 4)
  return plausibleRate(median) ? median : null
}

export function usualRate(
  rail: RailId,
  settings: RailSettings | undefined,
  settlements?: Rows<CardSettlement>,
): UsualRate {
  const stated = statedRate(rail, settings)
  if (stated !== null) return { rate: stated, source: 'stated' }
  const learned = learnedRate(rail, settlements)
  return learned === null ? { source: 'none' } : { rate: learned, source: 'learned' }
}

/** The stated rate as it stood on a day. */
export function rateOn(rail: RailId, settings: RailSettings | undefined, day: IsoDay): FeeRate | null {
  const history = settings?.railTerms?.[rail.id]?.history
  const earlier = history?.find(({ until, rate }) => until > day && plausibleRate(rate))
  return earlier ? earlier.rate : statedRate(rail, settings)
}

/** A new rate holds from today. What was sold until then keeps the old one. */
export function withRate(terms: RailTerms = {}, rate: FeeRate, today: IsoDay): RailTerms {
  const { rate: old, history = [] } = terms
  const isKept = !plausibleRate(old) || old === rate || history.at(-1)?.until === today
  return { ...terms, rate, ...(!isKept && { history: [...history, { until: today, rate: old }] }) }
}

export function commissionEstimate(amount: MoneyAmount, rate?: FeeRate | null): MoneyAmount {
  return rate ? roundHalfUp(amount * rate) : 0
}

export function expectedLanded(gross: MoneyAmount, rate: FeeRate): MoneyAmount {
  return gross - commissionEstimate(gross, rate)
}

/** How far a fee may lie from the usual one without a warning. */
export function feeSlack(gross: MoneyAmount, rate: FeeRate): MoneyAmount {
  return Math.max(MIN_SLACK, roundHalfUp(gross * Math.max(rate * RATE_SLACK, MIN_SLACK_RATE)))
}

/** 0.015 is "1.5%". */
export function formatRate(rate: FeeRate): string {
  return `${roundHalfUp(rate * 10_000) / 100}%`
}

/** Reads a typed percentage. Here a comma is a point: nobody groups the digits of a rate. */
export function parseRate(text: string): FeeRate | null {
  const typed = toLatinDigits(text)
    .replace(/[%٪\s]/g, '')
    .replace(/[٫,،]/g, '.')
  const percent = Number(typed)
  return typed && plausibleRate(percent / 100) ? roundHalfUp(percent * 100) / 10_000 : null
}
