/** Marks on stored documents. They change no figure, so a closed period does not stop them. */

import { getSettings, saveSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { SaleTag } from '@/core/settings/areaSettings'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge, batchMergeAt } from '@/store/writes/batch'
import { requireUid, settingsDoc, userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'

/**
 * The changes to all the documents go out in one batch, which putTag fills.
 */
export async function setInvoicesTag(
  invoiceIds: readonly RecordId[],
  tagId: RecordId,
  isOn: boolean,
): Promise<void> {
  requireUid()
  await together((writes) => putTag(writes, invoiceIds, tagId, isOn))
}

/**
 * Also used by deleteSaleTag, so that the list and the documents change in one batch.
 */
function putTag(writes: WriteBatch, invoiceIds: readonly RecordId[], tagId: RecordId, isOn: boolean): void {
  for (const id of invoiceIds) {
    const invoice = storedRow('invoices', id)
    const carried: readonly RecordId[] = invoice?.tags ?? NO_ROWS
    // Ids without a stored document are skipped, and so are documents already in the wanted state,
    // which spares a write.
    if (!invoice || carried.includes(tagId) === isOn) continue

    const tags = isOn ? [...carried, tagId] : carried.filter((tag) => tag !== tagId)
    // Without its last tag a document loses the field instead of keeping an empty list.
    batchMerge(writes, 'invoices', id, { tags: tags.length > 0 ? tags : undefined })
  }
}

/** The business's whole list. */
export async function saveSaleTags(saleTags: readonly SaleTag[]): Promise<void> {
  requireUid()
  await saveSettings({ saleTags })
}

export function deleteSaleTag(tagId: RecordId): Promise<void> {
  // The whole list is read, shortened and written back. Taken in turn, it does not overwrite what
  // another queued change saved in between.
  return inTurn(async () => {
    requireUid()
    const { saleTags = NO_ROWS } = await getSettings()
    const tagged = getData().invoices?.filter(({ tags }) => tags?.includes(tagId)) ?? NO_ROWS
    // Were these two writes apart, a failure between them could leave documents with a tag that
    // the list no longer has.
    await together((writes) => {
      const kept = saleTags.filter(({ id }) => id !== tagId)
      batchMergeAt(writes, settingsDoc(), { saleTags: kept, key: 'app' })
      putTag(
        writes,
        tagged.map(({ id }) => id),
        tagId,
        false,
      )
    })
  })
}

/** The user has looked at these records, and they are others. */
export async function markNotDuplicate(id: RecordId, otherIds: readonly RecordId[]): Promise<void> {
  requireUid()
  const invoice = storedRow('invoices', id)
  if (!invoice) return
  const marked = invoice.notDuplicateOf ?? NO_ROWS
  // Old marks are kept, and empty or repeated ids fall out.
  const notDuplicateOf = [...new Set([...marked, ...otherIds.filter(Boolean)])]
  // Marks are added here and not taken away, so an equal length means nothing new: ['twin'] given
  // 'twin' again stays at 1 and is not written.
  if (notDuplicateOf.length > marked.length) await mergeDoc(userDoc('invoices', id), { notDuplicateOf })
}

/** Without a project it takes the document out of the one that it is filed under. */
export async function setInvoiceProject(id: RecordId, projectId?: RecordId): Promise<void> {
  requireUid()
  // A document that is not in the snapshot is left alone.
  if (storedRow('invoices', id))
    await mergeDoc(userDoc('invoices', id), { projectId: projectId || undefined })
}
