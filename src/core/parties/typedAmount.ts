/** An amount on a supplier's account as a form asks for it: in dinars, or in his currency at the rate that it cost. */
import { foreignDecimals, HOME_CURRENCY, isHome, rateProblem } from '@/core/money/currencies'
import { type MoneyAmount, parseFilled, roundShare, toDecimalString } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'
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

export function blankAmount(currency: string = HOME_CURRENCY): TypedAmount {
  return { typed: '', currency, rate: '' }
}

/** How an amount stands in the fields. One that is stored with its foreign figures stands in their currency. */
export function typedAmountOf(
  { amount, currency, rate, amountForeign }: Pick<PartyEntry, 'amount'> & Partial<ForeignFigures>,
  decimals: number,
): TypedAmount {
  if (!currency || isHome(currency) || amountForeign === undefined || rate === undefined)
    return { ...blankAmount(), typed: toDecimalString(amount, decimals), filled: amount }
  const typed = toDecimalString(amountForeign, foreignDecimals(currency))
  return { typed, currency, rate: String(rate), filled: amountForeign }
}
