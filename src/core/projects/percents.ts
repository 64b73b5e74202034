/** The percents of a contract: how they are checked, agreed and written. */
import type { MoneyAmount } from '@/core/values/money'
import { isFiniteNumber, roundHalfUp, roundTo } from '@/core/values/numbers'
import { cleanTypedNumber, parseQty } from '@/core/values/typedNumbers'

/** An agreed part of a contract's value: a fixed amount, or else a percent. */
export type AmountOrPercent = { readonly amount?: MoneyAmount; readonly pct?: number }

/** What the part comes to, in whole thousandths whatever the business's decimals; 0 where none is agreed. */
export function agreedAmount(part: AmountOrPercent | undefined, value: MoneyAmount = 0): MoneyAmount {
  const { amount = 0, pct = 0 } = part ?? {}
  if (amount > 0) return amount
  return pct > 0 && value > 0 ? roundHalfUp((value * pct) / 100) : 0
}

/** As it is stored: the amount where both are typed, and nothing where neither is above 0. */
export function keptPart({ amount = 0, pct = 0 }: AmountOrPercent = {}): AmountOrPercent | undefined {
  if (amount > 0) return { amount }
  return pct > 0 ? { pct } : undefined
}

/** The percent of each claim that has taken an advance back by the time the whole value is claimed. */
export function evenRecoveryPct(advance: MoneyAmount, value: MoneyAmount = 0): number {
  return advance > 0 && value > 0 ? Math.min(100, roundHalfUp((advance * 10_000) / value) / 100) : 0
}

/** How much of the whole is reached, as a percent with one decimal place; 0 without a whole. */
export function progressPct(reached: number, whole: number): number {
  return whole > 0 ? roundHalfUp((reached * 1000) / whole) / 10 : 0
}

const PERCENT_NAME = {
  retentionPct: 'النسبة المحجوزة',
  recoveryPct: 'نسبة الاسترداد',
  advancePct: 'نسبة الدفعة المقدمة',
} as const

/** Why a typed percent cannot be stored. One that was left empty is fine. */
export function percentProblem(term: keyof typeof PERCENT_NAME, pct: number | undefined): string | null {
  if (pct === undefined) return null
  if (!isFiniteNumber(pct) || pct < 0) return `اكتب ${PERCENT_NAME[term]} بالأرقام.`
  return pct > 100 ? `${PERCENT_NAME[term]} لا تزيد على 100%.` : null
}

/** Two decimal places at most, without grouping and without the sign "%". */
export function formatPercent(pct: number): string {
  return String(isFiniteNumber(pct) ? roundTo(pct, 2) : 0)
}

/** With what a percent field opens: blank where none is agreed. */
export function percentText(pct = 0): string {
  return pct > 0 ? formatPercent(pct) : ''
}

/** What a percent field keeps of its text. No percent has thousands to group, so its first comma is the point. */
export function cleanTypedPercent(text: string): string {
  return cleanTypedNumber(text.replace(/[,،]/, '.'), 'decimal')
}

/** Reads a percent field. Until its text is changed it is the very percent with which it was filled. */
export function parsePercent(text: string, filled?: number): number {
  return filled !== undefined && formatPercent(filled) === text ? filled : parseQty(text)
}
