/** The records of attachments: what ties them to other records, what their upload makes of them, and their deletion. */
import { inTurn } from '@/books/frame/turns'
import { cleanRefs, documentsFor } from '@/core/attachments/references'
import type { Attachment, DocumentErrorCode, RecordRef } from '@/core/records/attachment'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { isDemo } from '@/store/demo/demoMode'
import { readDoc } from '@/store/live/reads'
import { getData, storedRow } from '@/store/state/snapshot'
import { fieldDelete } from '@/store/writes/fieldValues'
import { currentUid, requireShopUid, userDoc } from '@/store/writes/paths'
import { removeDoc, updateDoc } from '@/store/writes/primitives'
import type { StoredBytes } from './documentService'
import { deleteBytes } from './fileDeletes'

export function markReady(shop: string, id: RecordId, stored: StoredBytes): Promise<void> {
  const { path, sha256, size, mime, kind } = stored
  const fields = { status: 'ready', path, sha256, size, mime, kind, error: fieldDelete() }
  return updateDoc(userDoc('documents', id, shop), fields)
}

export function markProblem(
  shop: string,
  id: RecordId,
  error: DocumentErrorCode,
  status: 'pending' | 'failed',
): Promise<void> {
  return updateDoc(userDoc('documents', id, shop), { status, error })
}

/** Somebody deleted it, on this device or, as the server tells, on another. A record that cannot be read counts as there. */
export async function rowGone(shop: string, id: RecordId, read = readDoc): Promise<boolean> {
  const found = await read(userDoc('documents', id, shop))
  return found !== undefined && !found.exists()
}

/** Ties a document to further records. */
export function linkDocument(id: RecordId, refs: readonly RecordRef[]): Promise<void> {
  return changeRefs(id, (stored) => cleanRefs([...stored, ...refs]))
}

/** One that is tied to no record any more is still found in the library. */
export function unlinkDocument(id: RecordId, refs: readonly RecordRef[]): Promise<void> {
  return changeRefs(id, (stored) => stored.filter((ref) => !refs.includes(ref)))
}

/** Photos take a while: some may still be on their way when the record is saved for which they were taken. */
const movedTo = new Map<RecordRef, RecordRef>()

/** The records to which these lead by now. */
export function currentRefs(refs: readonly RecordRef[]): readonly RecordRef[] {
  return cleanRefs(refs.map((ref) => movedTo.get(ref) ?? ref))
}

/** What was attached while a record was still being written follows it to the id under which it was saved. */
export async function retieDocuments(from: RecordRef, to: RecordRef): Promise<void> {
  if (from === to) return
  movedTo.set(from, to)
  await inTurn(async () => {
    for (const { id, refs } of documentsFor(getData().documents ?? NO_ROWS, from)) {
      await updateDoc(userDoc('documents', id), { refs: currentRefs(refs) })
    }
  })
}

async function changeRefs(
  id: RecordId,
  change: (refs: readonly RecordRef[]) => readonly RecordRef[],
): Promise<void> {
  const stored = storedRow('documents', id)
  if (!stored) return
  const refs = change(stored.refs)
  if (refs.length !== stored.refs.length) await updateDoc(userDoc('documents', id), { refs })
}

export async function removeRowAndBytes(record: Attachment): Promise<void> {
  const shop = requireShopUid()
  const by = currentUid()
  // The screen may have drawn it before its upload ended.
  const { id, sha256 } = storedRow('documents', record.id) ?? record
  await inTurn(() => removeDoc('documents', id))
  if (sha256 && by && !isDemo()) await deleteBytes({ shop, by, id, sha256 })
}
