/** What the team's page says of a member and of an invite. */
import { grantCount } from '@/core/team/capabilities'
import { memberRole, ROLE_LABEL, type ShopMembership } from '@/core/team/membership'
import { isolate } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { daysBetween, formatDay, type IsoDay, isoDay } from '@/core/values/days'
import { REP_JOB_LABEL } from '@/core/wholesale/reps'
import type { InviteEntry } from '@/store/webService/invites'
import { type MemberDetails, signInMethods } from '@/store/webService/memberDetails'

const joined = (parts: readonly (string | false | undefined)[], separator = ' · ') =>
  parts.filter(Boolean).join(separator)

/** For the middle of a sentence. A list says `otherwise` instead. */
export function memberName({ name, email }: ShopMembership, otherwise = 'هذا الشخص'): string {
  return name || email || otherwise
}

export function roleLine(member: ShopMembership): string {
  const { job, series } = member
  return joined([
    ROLE_LABEL[memberRole(member)],
    job === 'rep' && REP_JOB_LABEL,
    series && `بادئة الفواتير ${isolate(`${series}-`)}`,
  ])
}

/** "+2 −1", or empty for somebody who has just what his role gives. */
export function grantFigures({ grants }: ShopMembership): string {
  const { added, removed } = grantCount(grants)
  return joined([added > 0 && `+${added}`, removed > 0 && `−${removed}`], ' ')
}

/** Empty while no way in and no last visit is known. */
export function signInLine(details: MemberDetails | undefined): string {
  const methods = signInMethods(details)
  const lastSignIn = details?.lastSignIn
  if (methods.length === 0 && !lastSignIn) return ''
  return joined([
    methods.length > 0 && `يدخل بـ ${methods.join('، ')}`,
    lastSignIn && `آخر دخول ${formatDay(isoDay(Date.parse(lastSignIn)))}`,
    details?.disabled && 'الحساب موقوف',
  ])
}

export function isFinished({ status }: Pick<InviteEntry, 'status'>): boolean {
  return status === 'used' || status === 'expired'
}

export function inviteState(
  { status, expiresAt }: Pick<InviteEntry, 'status' | 'expiresAt'>,
  today: IsoDay,
): string {
  if (status === 'used') return 'استُخدم'
  if (status === 'expired') return 'انتهت صلاحيته'
  const days = daysBetween(today, isoDay(Date.parse(expiresAt)))
  return days > 0 ? `تنتهي بعد ${counted(days, NOUNS.day)}` : 'تنتهي اليوم'
}
