/** Invites: the service makes a code for one role, and whoever redeems it joins the business in that role. */

import type { StaffRole } from '@/core/team/membership'
import type { IsoTime } from '@/core/values/days'
import { messageOf } from '@/core/values/refusal'
import { refuseWhileViewing } from '@/store/writes/viewAs'
import { askService, type ServiceCall, ServiceError } from './askService'

export type InviteEntry = {
  readonly code: string
  /** The code as it is shown: "K7P4-M2XY". */
  readonly pretty: string
  readonly role: StaffRole
  readonly uses: number
  readonly maxUses: number
  /** "used" or "expired"; anything else can still be redeemed. */
  readonly status: string
  readonly expiresAt: IsoTime
}

export type RedeemedInvite = {
  readonly shopUid: string
  readonly shopName?: string
  readonly role?: StaffRole
}

export const INVITE_ERRORS: ReadonlyMap<string, string> = new Map([
  ['bad_code', 'الرمز غير مكتمل. تأكّد من 8 خانات.'],
  ['not_found', 'لا توجد دعوة بهذا الرمز. تأكّد منه أو اطلب رمزًا جديدًا.'],
  ['expired', 'انتهت صلاحية هذه الدعوة. اطلب رمزًا جديدًا ممن دعاك.'],
  ['used_up', 'استُخدم هذا الرمز. اطلب رمزًا جديدًا.'],
  ['own_shop', 'هذا نشاطك أنت، فلا تحتاج إلى دعوة إليه.'],
  ['shop_full', 'بلغ الفريق الحد الأقصى لعدد الأعضاء.'],
  ['bad_role', 'دور غير معروف.'],
  ['rate_limited', 'محاولات كثيرة. انتظر قليلًا ثم حاول مجددًا.'],
  ['unauthenticated', 'تحتاج تسجيل الدخول أولًا.'],
  ['forbidden', 'دورك في هذا النشاط لا يسمح بإدارة الفريق.'],
])

/**
 * The message of the failure is the key into the table. A code the table lacks, such as "offline",
 * yields the caller's `fallback`, and being a Map it finds nothing inherited for a code like
 * "constructor".
 */
export function inviteError(error: unknown, fallback: string): string {
  return INVITE_ERRORS.get(messageOf(error)) ?? fallback
}

/**
 * Good for a single redemption unless `maxUses` says otherwise. The answer is partial, so a caller
 * must allow for a missing `code`.
 */
export function createInvite(role: StaffRole, maxUses = 1): Promise<Partial<InviteEntry>> {
  return askAboutInvites<InviteEntry>('', { body: { role, maxUses } })
}

/** The used and the expired ones too. */
export async function listInvites(): Promise<readonly InviteEntry[]> {
  const { invites } = await askAboutInvites<{ invites: InviteEntry[] }>('?include=history')
  // An answer without the list counts as a failure, so that it is not mistaken for a team without
  // invites.
  if (!invites) throw new ServiceError('failed')
  return invites
}

export async function revokeInvite(code: string): Promise<void> {
  await askAboutInvites(`/${encodeURIComponent(code)}`, { method: 'DELETE' })
}

export async function redeemInvite(code: string): Promise<RedeemedInvite> {
  const joined = await askAboutInvites<RedeemedInvite>('/redeem', { body: { code } })
  if (!joined.shopUid) throw new ServiceError('failed')
  // The check above does not narrow the spread object, so `shopUid` is set again to satisfy the
  // type.
  return { ...joined, shopUid: joined.shopUid }
}

/**
 * Every call here passes through this, so even listing is refused while a member is viewed. Being
 * async, it turns that refusal into a rejected promise. `as` comes after the spread, so no caller
 * can override it.
 */
async function askAboutInvites<Answer extends object>(rest: string, call?: ServiceCall) {
  refuseWhileViewing()
  return askService<Answer>(`/api/invites${rest}`, { ...call, as: 'business' })
}
