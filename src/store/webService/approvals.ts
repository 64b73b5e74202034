/**
 * A manager's PIN and what he approves with it. Only the service judges a PIN.
 * It goes from the fingers into the request: never keep, log or show one.
 */
import type { AuditApproval } from '@/core/activity/auditEvent'
import type { RecordId } from '@/core/records/record'
import type { ApprovalKind } from '@/core/till/approvals'
import type { MoneyAmount } from '@/core/values/money'
import { answerWithin } from '@/platform/device/answerWithin'
import { requireShopUid } from '@/store/writes/paths'
import { refuseWhileViewing } from '@/store/writes/viewAs'
import { askService, requireUser, ServiceError } from './askService'

type ApprovalRequest = {
  /** The uid of the manager who types his PIN. */
  readonly approver: string
  readonly pin: string
  readonly kind: ApprovalKind
  readonly amount?: MoneyAmount
  /** The record that it is about. */
  readonly ref?: RecordId
}

/** A bad line may swallow a request without ever failing it, while a queue stands at the till. */
const ANSWERED_WITHIN_MS = 8_000

/** Of the signed-in user himself. */
export async function setMyPin(pin: string, name?: string): Promise<void> {
  await ask('/api/pin', 'POST', { pin, name })
}

/** The signed-in user's own unless another's is named, which only the owner and partners may take away. */
export async function clearPin(uid?: string): Promise<void> {
  await ask('/api/pin', 'DELETE', { uid: uid ?? requireUser().uid })
}

export async function requestApproval(request: ApprovalRequest): Promise<AuditApproval> {
  const { approver, pin, kind, amount = 0, ref = '' } = request
  const answer = await ask('/api/pos/approve', 'POST', { approver, pin, action: kind, amount, ref })
  const { id, by, byName } = answer
  if (!id || !by) throw new ServiceError('failed')
  return { id, by, byName }
}

async function ask(path: string, method: 'POST' | 'DELETE', fields: object) {
  refuseWhileViewing()
  const body = { shop: requireShopUid(), ...fields }
  const startedAt = performance.now()
  // Whatever keeps his token from being renewed, the customer at the till cannot wait for it.
  const token = await answerWithin(ANSWERED_WITHIN_MS, requireUser().getIdToken()).catch(() => undefined)
  if (!token) throw new ServiceError('offline')
  const limitMs = ANSWERED_WITHIN_MS - (performance.now() - startedAt)
  return askService<{ id: string; by: string; byName: string }>(path, { method, body, limitMs })
}
