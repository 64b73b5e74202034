/** Whether what goes back to a customer is more than this seller may give without a manager. */
import { getSettings } from '@/books/frame/settings'
import { type ApprovalKind, approvalLimits, needsApproval } from '@/core/till/approvals'
import type { MoneyAmount } from '@/core/values/money'
import { hasAnyApprover } from '@/store/team/approvers'
import { getActingRole } from '@/store/team/capabilities'

/** Absent above the limit where nobody can tell whether a manager has a PIN. */
export async function needsManager(kind: ApprovalKind, amount: MoneyAmount): Promise<boolean | undefined> {
  const situation = { limits: approvalLimits(await getSettings()), role: getActingRole().role, anyPin: true }
  return needsApproval(kind, { amount }, situation) && hasAnyApprover()
}
