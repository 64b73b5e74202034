/** Removes items from the trash for good. The voids that keep their numbers taken stay. */
import { startLongRun } from '@/books/frame/longRun'
import { trashDoc } from '@/books/frame/writeTrash'
import { docRef, type RecordRef } from '@/core/records/attachment'
import { NO_ROWS } from '@/core/records/lists'
import type { CapabilitySet } from '@/core/team/capabilities'
import { trashRightProblem } from '@/core/trash/restoreChecks'
import { binSummary } from '@/core/trash/runSummaries'
import type { TrashItem } from '@/core/trash/trashItem'
import { getData } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { currentUid, shopUid, userDoc } from '@/store/writes/paths'
import { removeAt, updateDoc } from '@/store/writes/primitives'
import { refuseWhileViewing } from '@/store/writes/viewAs'
import type { RefusedItem, TrashRunResult } from './runs'

/** Only a missing right stops it: purging changes no figure, so a closed period is no bar. */
export async function purgeTrash(items: readonly TrashItem[], can: CapabilitySet): Promise<TrashRunResult> {
  refuseWhileViewing()
  const shop = shopUid()
  const done: TrashItem[] = []
  const refused: RefusedItem[] = []
  if (!shop) return { done, refused }

  for (const item of items) {
    const message = trashRightProblem(item, can, currentUid())
    if (message) refused.push({ item, message })
    else done.push(item)
  }
  const nextStep = startLongRun()
  for (const { id } of done) {
    await nextStep()
    await removeAt(trashDoc(shop, id))
  }
  if (can.deleteDocuments) await detachFiles(done)

  const summary = binSummary('purge', done)
  if (summary) recordAudit(summary)
  return { done, refused }
}

/** The files themselves stay, and so do their ties to other records. */
async function detachFiles(purged: readonly TrashItem[]): Promise<void> {
  const deadRefs = new Set(purged.map(refOf))
  for (const { id, refs } of getData().documents ?? NO_ROWS) {
    const kept = refs.filter((ref) => !deadRefs.has(ref))
    if (kept.length < refs.length) await updateDoc(userDoc('documents', id), { refs: kept })
  }
}

function refOf({ kind, docId }: TrashItem): RecordRef | undefined {
  return kind === 'closing' || kind === 'entry' || kind === 'product' ? undefined : docRef(kind, docId)
}
