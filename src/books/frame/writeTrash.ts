/** Putting a deleted document into the trash, and taking it out again once it is back in the books. */
import type { Books } from '@/core/books'
import { newId, type RecordId } from '@/core/records/record'
import type { DeleteKind, DeleteTarget } from '@/core/trash/targets'
import { buildTrashItem, type TrashGroup, type TrashPayload, trashId } from '@/core/trash/trashItem'
import { isoTime } from '@/core/values/days'
import type { DocumentReference } from '@/platform/database/types'
import { recordAudit } from '@/store/team/recordAudit'
import { currentActor, currentUid, refAt, shopUid } from '@/store/writes/paths'
import { putAt, removeAt } from '@/store/writes/primitives'
import '@/books/trash/demoTrash'

/** Their deletions record an audit event of their own, with the document as it was. */
const SELF_AUDITED: readonly DeleteKind[] = ['invoice', 'payment']

export function trashDoc(shop: string, itemId: string): DocumentReference {
  return refAt('users', shop, 'trash', itemId)
}

/** The last step of a deletion. `before` are the books from before its first, in which all its names are found. */
export async function writeTrash(
  before: Books,
  target: DeleteTarget,
  payload: TrashPayload,
  group?: TrashGroup,
): Promise<void> {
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
  await putAt(trashDoc(shop, item.id), item)

  if (group?.quiet || SELF_AUDITED.includes(target.kind)) return
  const { id: docId, label, amount, reason } = item
  recordAudit({ action: 'trash', coll: 'trash', docId, label, amount, reason })
}

export async function clearTrash(kind: DeleteKind, id: RecordId): Promise<void> {
  const shop = shopUid()
  if (shop) await removeAt(trashDoc(shop, trashId(kind, id)))
}
