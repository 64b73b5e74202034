/** An event of the audit trail: who made a sensitive change, in which role, and what the record was before and after. */
import type { RecordId } from '@/core/records/record'
import type { ShopRole } from '@/core/team/membership'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

export const AUDIT_ACTION_LABEL = {
  edit: 'عدّل',
  delete: 'حذف',
  void: 'ألغى بيعًا',
  refund: 'ردّ مالًا',
  override: 'غيّر السعر أو خصم',
  'shift.close': 'أقفل وردية',
  price: 'غيّر سعر صنف',
  settings: 'غيّر الإعدادات',
  permissions: 'غيّر الصلاحيات',
  trash: 'نقل إلى سلة المحذوفات',
  restore: 'استعاد من سلة المحذوفات',
  purge: 'حذف نهائيًا من السلة',
  drawer: 'فتح درج النقود',
} as const

export type AuditAction = keyof typeof AUDIT_ACTION_LABEL

/** The few fields of a record that an event keeps, or the figures of a change. */
export type AuditSnapshot = { readonly [field: string]: unknown }

/** A manager's consent to an action at the till, or `offline` where it went ahead without one. */
export type AuditApproval = {
  readonly id?: string
  readonly by?: string
  readonly byName?: string
  readonly offline?: boolean
}

/** What the operation says about its change. */
export type AuditInput = {
  readonly action: AuditAction
  /** The collection or area, such as "invoices", "members" or "bulk". */
  readonly coll: string
  /** The record; for a summary of many, a key made up for it. */
  readonly docId: string
  /** The record's short name, as the user knows it. */
  readonly label: string
  readonly amount?: MoneyAmount
  readonly reason?: string
  readonly before?: AuditSnapshot
  readonly after?: AuditSnapshot
  readonly approval?: AuditApproval
}

/** Written once, and never changed or deleted. */
export type AuditEvent = AuditInput & {
  readonly id: RecordId
  /** The server's time; null until the event has reached it. */
  readonly at: { toMillis(): number } | null
  /** The phone's time, which its user can set. */
  readonly clientAt: IsoTime
  readonly by: string
  readonly byName?: string
  /** "member" where the phone did not know his row of the roster. */
  readonly role: ShopRole | 'member'
  /** "client" for what a phone recorded. */
  readonly source: string
}

export function approvalText({ approval }: Pick<AuditEvent, 'approval'>): string | undefined {
  if (!approval) return undefined
  return approval.offline ? 'بلا موافقة، دون اتصال' : `بموافقة ${approval.byName || 'مدير'}`
}
