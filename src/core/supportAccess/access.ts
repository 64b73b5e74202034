/**
 * The support team can be let into a business's data: for a limited time, to read only, on the owner's terms.
 * These are the terms, and the words in which an access is asked for, answered and announced.
 */
import { cleanText } from '@/core/records/record'
import { roleLabelOf } from '@/core/team/membership'
import { isolate, joinArabic } from '@/core/values/arabicText'
import { counted, NOUNS, type NounForms } from '@/core/values/counted'
import { clockOf, formatDay, type IsoDay, type IsoTime, isoDay } from '@/core/values/days'
import { roundHalfUp } from '@/core/values/numbers'

export type RunningAccess = { readonly until: IsoTime; readonly reason: string }

export type SupportAccessState = {
  readonly active?: RunningAccess
  /** A request that waits for the owner. */
  readonly pending?: { readonly expiresAt: IsoTime }
}

/** Somebody whom the support team adds to the business's team. */
export type SupportMember = { readonly name?: string; readonly email?: string; readonly role?: string }

export const SCOPE_LABEL = {
  ledger: 'الفواتير والزبائن',
  settings: 'الإعدادات',
  activity: 'سجل النشاط',
  staff: 'الموظفون والرواتب',
} as const

export type SupportScope = keyof typeof SCOPE_LABEL

const scope = (value: SupportScope, hint: string) => ({ value, label: SCOPE_LABEL[value], hint })

export const SUPPORT_SCOPES = [
  scope('ledger', 'الفواتير والدفعات والزبائن والمورّدون والأصناف والمصروفات والصكوك ومرفقاتها'),
  scope('settings', 'الاسم والترقيم وطرق الدفع وشكل المستندات'),
  scope('activity', 'من أضاف وعدّل وحذف'),
  scope('staff', 'الرقم الوطني وبيانات الحساب المصرفي مخفية'),
] as const

/** The owner's standing choice. */
export const POLICY_OPTIONS = [
  { value: 'ticket', label: 'اسمح للدعم بالاطّلاع لحلّ ما أراسلهم بشأنه، مع إبلاغي فورًا' },
  { value: 'ask', label: 'استأذنّي في كل مرة' },
] as const

/** The ground on which the support team acted. */
export const BASIS_LABEL = {
  own: 'نشاط فريق سابرل نفسه',
  ticket: 'بخصوص رسالتك إلى الدعم',
  approval: 'بموافقتك',
  emergency: 'طارئ',
  direct: 'أضافه فريق سابرل مع إبلاغك',
} as const

export type SupportBasis = keyof typeof BASIS_LABEL

export const APPROVAL_HOURS: readonly number[] = [1, 24, 72]

/** What the owner is told once he has answered an approval link. */
export const APPROVAL_DONE = {
  approved: 'تمت الموافقة. سيصلك إشعار عند بدء الاطّلاع وملخّص عند انتهائه.',
  declined: 'رفضتَ الطلب، ولن يُطّلع على شيء.',
  expired: 'انتهت صلاحية هذا الرابط.',
  decided: 'سبق الرد على هذا الطلب.',
  ended: 'أنهيتَ الاطّلاع. لن يُفتح بعد الآن شيء من بياناتك.',
} as const

export const APPROVAL_DONE_MEMBER = 'تمت الموافقة. يصلك إشعار حين يُضاف إلى فريقك.'

export const APPROVAL_NOTE = 'للقراءة فقط، ويُسجَّل كل ما يُفتح، ولك أن تنهيه متى شئت.'

export const SUPPORT_FORM_NOTE =
  'لحلّ مشكلتك قد يطّلع الدعم على بياناتك للقراءة فقط خلال 7 أيام، ويصلك إشعار بذلك. ولك أن تشترط إذنك المسبق من الإعدادات.'

export const ADDED_BY_SABREL = 'أضافه فريق سابرل'

export const HOUR_NOUNS: NounForms = NOUNS.hour

/** In the order of the table, whatever the order given. */
export function scopesText(scopes: readonly string[] = []): string {
  const labels = SUPPORT_SCOPES.filter(({ value }) => scopes.includes(value)).map(({ label }) => label)
  return joinArabic(labels) || SCOPE_LABEL.ledger
}

export function hoursText(hours: number): string {
  return counted(Math.max(1, roundHalfUp(hours)), HOUR_NOUNS)
}

/** The durations that the owner may approve when `most` hours were asked for. */
export function narrowHoursOptions(most: number): number[] {
  const offered = APPROVAL_HOURS.filter((hours) => hours <= most)
  return offered.length > 0 ? offered : [most]
}

export function untilText(until: IsoTime, today: IsoDay = isoDay()): string {
  const clock = clockOf(until)
  if (!clock) return ''
  const day = isoDay(new Date(until))
  return day === today ? `الساعة ${clock}` : `الساعة ${clock} يوم ${formatDay(day)}`
}

/** A time that cannot be read has not passed: the owner is rather told of an access that is over than not of one that runs. */
const hasPassed = (time: IsoTime, now: Date | number) => Date.parse(time) <= Number(now)

export function activeNow(state?: SupportAccessState, now: Date | number = Date.now()): boolean {
  return !!state?.active && !hasPassed(state.active.until, now)
}

export function pendingNow(state?: SupportAccessState, now: Date | number = Date.now()): boolean {
  return !!state?.pending && !hasPassed(state.pending.expiresAt, now)
}

export function bannerText({ until, reason }: RunningAccess, today?: IsoDay): string {
  return `فريق سابرل يطّلع على بياناتك الآن، للقراءة فقط، حتى ${untilText(until, today)}. السبب: ${reason}`
}

/** " بدور …", or nothing for a role without a label. */
export function asRole(role: string | undefined): string {
  const label = roleLabelOf(role)
  return label ? ` بدور ${label}` : ''
}

export function memberRequestText(member: SupportMember, reason: string): string {
  const name = cleanText(member.name)
  const email = cleanText(member.email)
  const address = email && isolate(email)
  const person = name && address ? `${name} (${address})` : (name ?? address ?? 'شخص')
  return `يطلب فريق سابرل إضافة ${person} إلى فريقك${asRole(member.role)}، بسبب: ${reason}.`
}
