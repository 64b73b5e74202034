/** Memberships: the plans a club sells, the terms its members buy, and how both are said. */
import type { Rows } from '@/core/records/lists'
import { cleanText, type RecordId, type StoredRecord } from '@/core/records/record'
import type { RhythmKey } from '@/core/sales/rhythm'
import { arabicStartsWith, compareText } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { addDays, addMonths, formatDay, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isFiniteNumber, isWholeBetween } from '@/core/values/numbers'

export type PlanKind = 'period' | 'visits'

type PlanLength = {
  readonly kind: PlanKind
  /** The term; for a visits plan, the time within which the visits are used. */
  readonly months: number
  /** Of a visits plan only. */
  readonly visits?: number
}

export type MemberPlan = StoredRecord &
  PlanLength & {
    readonly name: string
    readonly price: MoneyAmount
    /** Stored only as false, once the plan is no longer sold. */
    readonly active?: boolean
    readonly note?: string
  }

/** Both days are included. */
export type MemberPause = { readonly from: IsoDay; readonly to: IsoDay }

/** One term of a plan as it was sold: later changes of the plan leave it alone. */
export type MemberSubscription = StoredRecord &
  PlanLength & {
    readonly customerId: RecordId
    readonly customerName: string
    readonly planId: RecordId
    readonly planName: string
    readonly startOn: IsoDay
    /** The last day bought, moved by past pauses. Renewals that bill themselves are in `effectiveEnd` alone. */
    readonly endOn: IsoDay
    readonly price: MoneyAmount
    /** The sale that bought it. */
    readonly invoiceId?: RecordId
    /** The subscription that stood for the member when this one was bought. */
    readonly renewsId?: RecordId
    readonly cardCode?: string
    readonly note?: string
    /** The recurring invoice that renews it. */
    readonly recurringId?: RecordId
    /** The first day of the pause that is set, which may lie ahead. */
    readonly frozenFrom?: IsoDay
    readonly freezes?: readonly MemberPause[]
  }

export type MemberCheckIn = StoredRecord & {
  readonly date: IsoDay
  readonly customerId: RecordId
  readonly customerName: string
  /** The subscription that it was counted against. */
  readonly subId?: RecordId
  /** Let in without an active subscription. */
  readonly outside?: boolean
}

export const MAX_PLAN_MONTHS = 12

export const MAX_PLAN_VISITS = 365

/** The terms offered first. */
export const PLAN_MONTHS: readonly number[] = [1, 2, 3, 6, 12]

export const PLAN_KIND_LABEL: Readonly<Record<PlanKind, string>> = { period: 'مدة', visits: 'عدد زيارات' }

const RHYTHM_BY_MONTHS = new Map<number, RhythmKey>([
  [1, 'm1'],
  [2, 'm2'],
  [3, 'm3'],
  [6, 'm6'],
  [12, 'y1'],
])

/** The last day of a term, which lasts one month at least. */
export function termEnd(start: IsoDay, months: number): IsoDay {
  return addDays(addMonths(start, Math.max(Math.trunc(months), 1)), -1)
}

/** The rhythm that renews such a term; null for a term that cannot renew itself. */
export function rhythmForMonths(months: number): RhythmKey | null {
  return RHYTHM_BY_MONTHS.get(months) ?? null
}

export function monthsWords(months: number): string {
  return months === 12 ? 'سنة' : counted(months, NOUNS.month)
}

export function visitsWords(visits: number): string {
  return counted(visits, NOUNS.visit)
}

export function planLength({ kind, months, visits = 0 }: PlanLength): string {
  if (kind !== 'visits') return monthsWords(months)
  return `${visitsWords(visits)} خلال ${months === 1 ? 'شهر' : monthsWords(months)}`
}

/** The text of the invoice line that sells a term. */
export function termLine(planName: string, start: IsoDay, end: IsoDay): string {
  const name = planName.trim()
  const title = arabicStartsWith(name, 'اشتراك') ? name : `اشتراك ${name}`
  return `${title} (${formatDay(start)} إلى ${formatDay(end)})`
}

export function planProblem(
  plan: Partial<Pick<MemberPlan, 'name' | 'price' | keyof PlanLength>>,
): string | null {
  if (!cleanText(plan.name)) return 'اكتب اسم الخطة.'
  if (plan.kind !== 'period' && plan.kind !== 'visits') return 'اختر نوع الخطة: مدة أو عدد زيارات.'
  if (!isWholeBetween(plan.months, 1, MAX_PLAN_MONTHS))
    return `المدة من شهر واحد إلى ${MAX_PLAN_MONTHS} شهرًا.`
  if (plan.kind === 'visits' && !isWholeBetween(plan.visits, 1, MAX_PLAN_VISITS)) {
    return `عدد الزيارات من 1 إلى ${MAX_PLAN_VISITS}.`
  }
  return isFiniteNumber(plan.price) && plan.price >= 0 ? null : 'اكتب سعر الخطة.'
}

/** Periods before visits, the shorter and then the cheaper first. */
export function plansOnSale(plans: Rows<MemberPlan>): MemberPlan[] {
  return plansInOrder(plans ?? []).filter((plan) => plan.active !== false)
}

/** The same with those that are no longer sold, which come last. */
export function plansInOrder(plans: readonly MemberPlan[]): MemberPlan[] {
  const isStopped = ({ active }: MemberPlan) => Number(active === false)
  return [...plans].sort(
    (a, b) =>
      isStopped(a) - isStopped(b) || compareText(a.kind, b.kind) || a.months - b.months || a.price - b.price,
  )
}

/** A member checks in once a day: a second time finds the same record. */
export function checkInId(day: IsoDay, customerId: RecordId): RecordId {
  return `${day}_${customerId}`
}
