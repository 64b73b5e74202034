/** Adds to the audit trail of the open business. Recording never delays or fails the operation that asks for it. */
import type { AuditEvent, AuditInput } from '@/core/activity/auditEvent'
import { newId, withoutAbsent } from '@/core/records/record'
import { memberRole } from '@/core/team/membership'
import { isoTime } from '@/core/values/days'
import { serverTimestamp } from '@/platform/database/database'
import { isDemo } from '@/store/demo/demoMode'
import { membershipIn } from '@/store/state/shopState'
import { currentActor, currentUid, refAt, shopUid } from '@/store/writes/paths'
import { putAt } from '@/store/writes/primitives'
import { viewingAs } from '@/store/writes/viewAs'

/** Call it after the operation's own writes. */
export function recordAudit(input: AuditInput): void {
  // In a demo or while viewing as a member, nothing is recorded and no warning is given.
  if (isDemo() || viewingAs()) return
  // The promise is not awaited, so the caller goes on at once. Because writeEvent is async, even
  // an error thrown while the event is being built arrives here as a rejection.
  writeEvent(input).catch((error) => console.warn('[audit] an event was not recorded', error))
}

async function writeEvent(input: AuditInput): Promise<void> {
  const shop = shopUid()
  const by = currentUid()
  if (!shop || !by) return

  // The input is spread first, so the fields below win over any of the same name in it.
  const event: Omit<AuditEvent, 'at'> = withoutAbsent({
    ...input,
    id: newId(),
    clientAt: isoTime(),
    by,
    byName: currentActor()?.name || undefined,
    role: roleIn(shop, by),
    source: 'client',
  })
  await putAt(refAt('audit', shop, 'events', event.id), { ...event, at: serverTimestamp() })
}

/**
 * The owner's uid is the shop's id, so he needs no row.
 */
function roleIn(shop: string, uid: string): AuditEvent['role'] {
  if (shop === uid) return 'owner'
  const row = membershipIn(shop)
  return row ? memberRole(row) : 'member'
}
