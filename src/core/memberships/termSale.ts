/** What is typed to sell a member one term of a plan. */
import { cleanText, type RecordId } from '@/core/records/record'
import { type IsoDay, isIsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isFiniteNumber } from '@/core/values/numbers'
import { type MemberPlan, rhythmForMonths } from './memberships'

export type TermSale = {
  /** Absent for somebody who is known by name and phone alone, or not at all yet. */
  readonly customerId?: RecordId
  readonly customerName: string
  readonly customerPhone?: string
  readonly planId: RecordId
  /** Left out, it follows what the member has. */
  readonly startOn?: IsoDay
  /** Left out, it is the plan's. */
  readonly price?: MoneyAmount
  /** Now and in full; otherwise it goes on his account. */
  readonly paid: boolean
  readonly method?: string
  readonly bankAccountId?: RecordId
  readonly drawerOf?: string
  readonly cardCode?: string
  readonly note?: string
  readonly autoBill?: boolean
}

export const CHOOSE_MEMBER = 'اختر المشترك أو اكتب اسمه.'

export const CHOOSE_PLAN = 'اختر خطة الاشتراك.'

export const CANNOT_RENEW_ITSELF = 'الفوترة التلقائية متاحة لخطط المدة: شهر أو شهرين أو 3 أو 6 أشهر أو سنة.'

export function canRenewItself({ kind, months }: Pick<MemberPlan, 'kind' | 'months'>): boolean {
  return kind === 'period' && rhythmForMonths(months) !== null
}

export function memberSubProblem(
  { customerId, customerName, startOn, price, autoBill }: Omit<TermSale, 'planId' | 'paid'>,
  plan: MemberPlan | undefined,
): string | null {
  if (!customerId && !cleanText(customerName)) return CHOOSE_MEMBER
  if (!plan) return CHOOSE_PLAN
  if (startOn !== undefined && !isIsoDay(startOn)) return 'تاريخ البدء غير صحيح.'
  if (price !== undefined && !(isFiniteNumber(price) && price >= 0)) return 'السعر لا يكون سالبًا.'
  return autoBill && !canRenewItself(plan) ? CANNOT_RENEW_ITSELF : null
}
