/** An amount on a supplier's account as a form asks for it: in dinars, or in his currency at the rate that it cost. */
import { foreignDecimals, HOME_CURRENCY, isHome, rateProblem } from '@/core/money/currencies'
import { type MoneyAmount, parseFilled, roundShare, SCALE, toDecimalString } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import type { ForeignPayable } from './foreignPayables'
import type { ForeignFigures, PartyEntry } from './partyEntry'

export type TypedAmount = {
  readonly typed: string
  readonly currency: string
  /** Dinars for one unit of the currency. */
  readonly rate: string
  /** The amount that was put into the field. Until its text is changed, it is that to the last thousandth. */
  readonly filled?: MoneyAmount
}

export type BookedAmount = {
  /** In dinars. */
  readonly amount: MoneyAmount
  readonly foreign?: ForeignFigures
  /** Why it cannot be booked. */
  readonly problem?: string
}

export function bookedAmount(
  { typed, currency, rate: typedRate, filled }: TypedAmount,
  decimals: number,
): BookedAmount {
  if (isHome(currency)) return { amount: parseFilled(typed, decimals, filled) }

  const amountForeign = parseFilled(typed, foreignDecimals(currency), filled)
  if (amountForeign === 0) return { amount: 0 }
  const rate = parseQty(typedRate)
  const problem = rateProblem(currency, rate)
  if (problem) return { amount: 0, problem }
  const amount = roundShare(amountForeign * rate, foreignDecimals(HOME_CURRENCY))
  return { amount, foreign: { currency, rate, amountForeign } }
}

/** Dinars that pay off as much of a debt in his currency as was typed. Its rate follows from the two. */
export function settledWith(amount: MoneyAmount, { typed, currency, filled }: TypedAmount): BookedAmount {
  if (isHome(currency)) return { amount }
  const amountForeign = parseFilled(typed, foreignDecimals(currency), filled)
  if (amountForeign <= 0) return { amount }
  const rate = amount / amountForeign
  const problem = rateProblem(currency, rate)
  return problem ? { amount, problem } : { amount, foreign: { currency, rate, amountForeign } }
}

/** Against the rate at which a debt stands in the books. Of an old one it may have risen far, and hardly ever falls so. */
const LIKELY_RATES = { lowest: 0.9, highest: 1.6 }

/** Whether a debt may well be paid at this rate. Another one mostly comes of a slip, or of dinars that pay something else. */
export function isLikelyRate(
  rate: number,
  { owed, booked }: Pick<ForeignPayable, 'owed' | 'booked'>,
): boolean {
  const change = (rate * owed) / booked
  return change >= LIKELY_RATES.lowest && change <= LIKELY_RATES.highest
}

/** By how much a rate moves in a season. Dinars that are further from a debt mostly pay a part of it. */
const USUAL_MOVE = 0.05

/**
 * What of his debts dinars are first taken to pay: those in dinars where they cover it, or all that his page says he is owed, to
 * the dinar. Or else all of one in another currency, where they come near it. Of a part, only the user knows how large it is.
 */
export function settledAtFirst(amount: MoneyAmount, debts: readonly ForeignPayable[]): TypedAmount {
  const atHome = debts.find(({ currency }) => isHome(currency))
  const inForeign = debts.filter((debt) => debt !== atHome)
  const leftOver = sumOf(debts, ({ booked }) => booked) - amount
  if (atHome && (atHome.owed >= amount || Math.abs(leftOver) < SCALE)) return blankAmount()
  const whole = inForeign.find(({ booked }) => Math.abs(amount - booked) <= booked * USUAL_MOVE)
  if (whole) return filledAmount(whole.owed, whole.currency)
  return blankAmount(inForeign[0]?.currency)
}

export function blankAmount(currency: string = HOME_CURRENCY): TypedAmount {
  return { typed: '', currency, rate: '' }
}

/** An amount as it is put into the field. One in another currency still lacks its rate. */
export function filledAmount(filled: MoneyAmount, currency: string, homeDecimals?: number): TypedAmount {
  const typed = toDecimalString(filled, isHome(currency) ? homeDecimals : foreignDecimals(currency))
  return { ...blankAmount(currency), typed, filled }
}

/** How an amount stands in the fields. One that is stored with its foreign figures stands in their currency. */
export function typedAmountOf(
  { amount, currency, rate, amountForeign }: Pick<PartyEntry, 'amount'> & Partial<ForeignFigures>,
  decimals: number,
): TypedAmount {
  if (!currency || isHome(currency) || amountForeign === undefined || rate === undefined)
    return filledAmount(amount, HOME_CURRENCY, decimals)
  return { ...filledAmount(amountForeign, currency), rate: String(rate) }
}
