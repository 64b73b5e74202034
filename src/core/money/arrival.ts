/**
 * A payout has arrived and the owner types what landed: which of the oldest payments it covers,
 * what fee was kept, whether that fee is usual, and all that in words.
 */
import { counted } from '@/core/values/counted'
import { dayParts, type IsoDay, isoDay, monthName } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { expectedLanded, feeSlack, formatRate } from './feeRates'
import { hasOnTheWay, type PendingRailItem, pendingTotals } from './onTheWay'
import { CARD_RAIL, type FeeRate, type PaymentRail } from './rails'

type PayoutFigures = {
  readonly gross: MoneyAmount
  readonly fee: MoneyAmount
  /** The fee as a part of the gross, unrounded. */
  readonly impliedRate: number
}

export type ArrivalProposal = PayoutFigures & {
  /** Oldest first. */
  readonly covered: readonly PendingRailItem[]
  /** The usual rate that the proposal was made with. */
  readonly rate: FeeRate
  /** The fee lies within the slack of the usual one. */
  readonly usual: boolean
  readonly from?: IsoDay
  readonly to?: IsoDay
  readonly refunds: number
  /** What stays on the way; `count` leaves refunds out. */
  readonly left: { readonly total: MoneyAmount; readonly count: number }
  readonly warnings: readonly string[]
  /** Why the amount cannot be matched. */
  readonly blocking?: string
}

/** A problem that does not block is a warning. */
export type SettlementCheck = PayoutFigures & { readonly problem?: string; readonly blocking: boolean }

const TYPE_THE_AMOUNT = 'اكتب المبلغ المستلم.'

/** A hand-picked selection whose fee is more than this many times the usual was probably mispicked. */
const SUSPICIOUS_FEE_FACTOR = 3

function payoutFigures(items: readonly PendingRailItem[], landed: MoneyAmount): PayoutFigures {
  const gross = sumOf(items, (item) => item.amount)
  const fee = gross - landed
  return { gross, fee, impliedRate: gross > 0 ? fee / gross : 0 }
}

/** Tests the items that the owner picked himself against what landed. */
export function settlementDraft(
  items: readonly PendingRailItem[],
  landed: MoneyAmount,
  rate: FeeRate,
): SettlementCheck {
  const figures = payoutFigures(items, landed)
  const blocked = (problem: string) => ({ ...figures, problem, blocking: true })

  if (figures.gross === 0) return blocked('اختر العمليات التي يغطيها المبلغ.')
  if (figures.gross < 0) return blocked('المحدَّد كله رواجع. تُخصم من المبلغ القادم، فاخترها مع مبيعات تغطيها.')
  if (!(landed > 0)) return blocked(TYPE_THE_AMOUNT)
  if (figures.fee < 0) return blocked('المبلغ المستلم أكبر من مجموع العمليات المحدَّدة. راجع الاختيار.')
  if (rate > 0 && figures.impliedRate > SUSPICIOUS_FEE_FACTOR * rate) {
    const problem = 'عمولة البنك أعلى بكثير من المعتاد. تأكّد من اختيار العمليات الصحيحة.'
    return { ...figures, problem, blocking: false }
  }
  return { ...figures, blocking: false }
}

/** Matches what landed to the oldest of `pending`. A payout on the day `on` cannot cover later payments. */
export function proposeArrival(
  pending: readonly PendingRailItem[],
  landed: MoneyAmount,
  rate: FeeRate,
  options: { readonly decimals?: number; readonly rail?: PaymentRail; readonly on?: IsoDay } = {},
): ArrivalProposal {
  const { decimals = 3, rail = CARD_RAIL, on } = options
  const candidates = on ? pending.filter((item) => item.date <= on) : pending
  const unmatched = (blocking: string) => ({ ...covering(pending, 0, 0, rate), blocking })

  if (pending.length === 0) return unmatched(`${rail.empty}.`)
  if (candidates.length === 0) return unmatched(rail.noneBefore)
  if (!(landed > 0)) return unmatched(TYPE_THE_AMOUNT)

  const count = likeliestCount(candidates, landed, rate)
  if (count === null) {
    const all = covering(pending, candidates.length, landed, rate)
    if (all.gross <= 0) return unmatched('كل ما هو قيد التحصيل رواجع، وتُخصم من المبلغ القادم.')
    const [received, total] = [formatMoney(landed, decimals), formatMoney(all.gross, decimals)]
    const advice = `${rail.missing}، ${rail.app ? 'سجّله' : 'سجّلها'} ثم أعد المحاولة.`
    return {
      ...all,
      blocking: `المبلغ المستلم ${received} أكبر من كل ما هو قيد التحصيل (${total}). ${advice}`,
    }
  }

  const proposal = covering(pending, count, landed, rate)
  const excessFee = expectedLanded(proposal.gross, rate) - landed
  if (Math.abs(excessFee) <= feeSlack(proposal.gross, rate)) return { ...proposal, usual: true }

  const warning =
    excessFee < 0 && count === candidates.length
      ? `المبلغ المستلم أكثر من المتوقع لكل ما هو قيد التحصيل. ${rail.missing}.`
      : oddFeeWarning(proposal, rail, excessFee < 0)
  return { ...proposal, warnings: [warning] }
}

/** How many of the oldest items come nearest to what landed once the usual fee is off; the fewest on a tie. */
function likeliestCount(
  items: readonly PendingRailItem[],
  landed: MoneyAmount,
  rate: FeeRate,
): number | null {
  let best: { count: number; distance: number } | undefined
  let gross = 0
  for (const [at, item] of items.entries()) {
    gross += item.amount
    if (gross < landed) continue
    const distance = Math.abs(landed - expectedLanded(gross, rate))
    if (!best || distance < best.distance) best = { count: at + 1, distance }
  }
  return best?.count ?? null
}

function covering(
  pending: readonly PendingRailItem[],
  count: number,
  landed: MoneyAmount,
  rate: FeeRate,
): ArrivalProposal {
  const covered = pending.slice(0, count)
  const [first, last] = [covered[0], covered.at(-1)]
  const left = pendingTotals(pending.slice(count))
  return {
    ...payoutFigures(covered, landed),
    ...(first && last && { from: first.date, to: last.date }),
    covered,
    rate,
    usual: false,
    refunds: pendingTotals(covered).refunds,
    left: { total: left.total, count: left.count },
    warnings: [],
  }
}

function oddFeeWarning({ impliedRate, rate }: ArrivalProposal, rail: PaymentRail, isLow: boolean): string {
  const thisTime = formatRate(impliedRate) + (isLow ? ' فقط' : '')
  const advice = `تأكّد من المبلغ، أو اضغط «عدّل» واختر ${rail.app ? 'الطلبات' : 'المبيعات'} بنفسك.`
  return `${rail.feeWord} هذه المرة ${thisTime}، والمعتاد ${formatRate(rate)}. ${advice}`
}

/** What the proposal covers, in one sentence; empty when it covers nothing. */
export function arrivalSentence(
  proposal: ArrivalProposal,
  options: { readonly decimals?: number; readonly today?: IsoDay; readonly rail?: PaymentRail } = {},
): string {
  const { decimals = 3, today, rail = CARD_RAIL } = options
  const { covered, from, to, gross, fee, refunds, impliedRate } = proposal
  if (covered.length === 0 || !from || !to) return ''

  const what = rail.app ? counted(covered.length - refunds, rail.unit) : 'مبيعات'
  const worth = formatMoney(gross, decimals) + (refunds > 0 ? ' بعد خصم الرواجع' : '')
  const kept =
    fee > 0 ? `و${rail.feeWord} ${formatMoney(fee, decimals)} (${formatRate(impliedRate)})` : 'دون عمولة'
  return `يغطي هذا المبلغ ${what} ${daysPhrase(from, to, today)} بقيمة ${worth}، ${kept}.`
}

/** A run of days, naming no month twice and the year only where it is not this one. */
export function daysPhrase(from: IsoDay, to: IsoDay, today: IsoDay = isoDay()): string {
  const [first, last] = [dayParts(from), dayParts(to)]
  const start = `${first.day} ${monthName(first.month)}`
  const end = `${last.day} ${monthName(last.month)}`
  if (first.year !== last.year) return `من ${start} ${first.year} إلى ${end} ${last.year}`

  const year = last.year === dayParts(today).year ? '' : ` ${last.year}`
  if (from === to) return `يوم ${end}${year}`
  return `من ${first.month === last.month ? first.day : start} إلى ${end}${year}`
}

export function leftSentence({ left }: ArrivalProposal, decimals = 3, rail: PaymentRail = CARD_RAIL): string {
  if (!hasOnTheWay(left)) return 'لا يتبقى شيء قيد التحصيل.'
  return `المتبقي قيد التحصيل: ${formatMoney(left.total, decimals)} من ${counted(left.count, rail.unit)}.`
}
