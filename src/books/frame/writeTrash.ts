/** Putting a deleted document into the trash, and taking it out again once it is back in the books. */
import type { Books } from '@/core/books'
import { newId, type RecordId } from '@/core/records/record'
import type { DeleteKind, DeleteTarget } from '@/core/trash/targets'
import {
  buildTrashItem,
  DEFAULT_TRASH_DAYS,
  type TrashGroup,
  type TrashPayload,
  trashId,
} from '@/core/trash/trashItem'
import { isoTime } from '@/core/values/days'
import { isPositive } from '@/core/values/numbers'
import type { DocumentReference, WriteBatch } from '@/platform/database/types'
import { getCurrentConfig } from '@/store/live/currentConfig'
import { recordAudit } from '@/store/team/recordAudit'
import { batchDeleteAt, batchPutAt } from '@/store/writes/batch'
import { currentActor, currentUid, refAt, shopUid } from '@/store/writes/paths'
import './demoTrash'
import { afterwards } from './followUps'

/** Their deletions record an audit event of their own, with the document as it was. */
const SELF_AUDITED: readonly DeleteKind[] = ['invoice', 'payment']

/** How many days an item stays in the bin. */
export function trashDays(): number {
  const published = getCurrentConfig().trashDays
  return Math.round(isPositive(published) ? published : DEFAULT_TRASH_DAYS)
}

export function trashDoc(shop: string, itemId: string): DocumentReference {
  return refAt('users', shop, 'trash', itemId)
}

/** `before` are the books from before the deletion, in which all its names are found. */
export function writeTrash(
  writes: WriteBatch,
  before: Books,
  target: DeleteTarget,
  payload: TrashPayload,
  group?: TrashGroup,
): void {
  const shop = shopUid()
  if (!shop) return

  const actor = currentActor()
  const item = buildTrashItem(before, target, payload, {
    groupId: group?.groupId ?? newId(),
    groupLabel: group?.groupLabel,
    deletedAt: isoTime(),
    by: actor?.uid ?? currentUid(),
    byName: actor?.name,
    reason: group?.reason,
    source: 'client',
  })
  batchPutAt(writes, trashDoc(shop, item.id), item)

  if (group?.quiet || SELF_AUDITED.includes(target.kind)) return
  const { id: docId, label, amount, reason } = item
  afterwards(writes, () => recordAudit({ action: 'trash', coll: 'trash', docId, label, amount, reason }))
}

export function clearTrash(writes: WriteBatch, kind: DeleteKind, id: RecordId): void {
  const shop = shopUid()
  if (shop) batchDeleteAt(writes, trashDoc(shop, trashId(kind, id)))
}
