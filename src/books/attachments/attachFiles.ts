/**
 * Attaching files to records, with or without a line: each is prepared and kept on the device, entered among the
 * waiting uploads, and shown on its records at once.
 */
import { inTurn, pinBusiness } from '@/books/frame/turns'
import { documentErrorMessage, documentErrorText } from '@/core/attachments/documentErrors'
import { pathSafeName } from '@/core/attachments/fileTypes'
import { pendingRow } from '@/core/attachments/pendingRow'
import type { Attachment, RecordRef } from '@/core/records/attachment'
import { newId, type RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { answerWithin } from '@/platform/device/answerWithin'
import { now } from '@/platform/device/clock'
import { type DeviceFile, discardFile, writeTemporaryFile } from '@/platform/device/files'
import { removeKeptFile } from '@/platform/device/keptFiles'
import { isDemo } from '@/store/demo/demoMode'
import { currentActor, currentUid, requireShopUid } from '@/store/writes/paths'
import { putDoc } from '@/store/writes/primitives'
import { refuseWhileViewing } from '@/store/writes/viewAs'
import { currentRefs } from './documentRecords'
import { displayName, prepareFile } from './preparedFile'
import { flushPendingDocuments } from './uploadPass'
import { type DocumentQueueEntry, dropUpload, putUpload, queuedUpload } from './uploadQueue'

type Source = Attachment['source']

/** A dying line may hold an upload for minutes. Nobody waits for that: the files are kept, and go on by themselves. */
const LONGEST_WAIT_MS = 8_000

export type AttachResult =
  | {
      readonly ok: true
      readonly id: RecordId
      readonly status: Attachment['status']
      /** Why it failed. */
      readonly reason?: string
    }
  | { readonly ok: false; readonly name: string; readonly reason: string }

/** One result for each file, in their order. A file that is refused does not stop the others. */
export async function attachFiles(
  files: readonly DeviceFile[],
  refs: readonly RecordRef[],
  source: Source = 'upload',
): Promise<readonly AttachResult[]> {
  refuseWhileViewing()
  const by = currentUid()
  if (!by || isDemo()) {
    const reason = documentErrorText('signed_out')
    return files.map((file) => ({ ok: false, name: displayName(file), reason }))
  }

  // Photos take a while, and the user may have opened another business meanwhile: its books get none of these.
  const assertSameBusiness = pinBusiness()
  const shop = requireShopUid()
  const results: AttachResult[] = []
  for (const file of files) {
    try {
      assertSameBusiness()
      const id = newId()
      const { file: kept, ...prepared } = await prepareFile(file, id, source)
      const at = isoTime(now())
      const row = pendingRow(prepared, refs, source, { uid: by, name: currentActor()?.name }, at)
      const entry: DocumentQueueEntry = {
        ...{ id, shop, by, at, file: kept, name: row.name, mime: row.mime },
        state: 'queued',
      }
      await keepTogether(row, entry, assertSameBusiness)
      results.push({ ok: true, id, status: 'pending' })
    } catch (error) {
      const reason = error instanceof LedgerRefusal ? error.message : documentErrorMessage(error)
      results.push({ ok: false, name: displayName(file), reason })
    }
  }
  if (!results.some(({ ok }) => ok)) return results
  await answerWithin(LONGEST_WAIT_MS, flushPendingDocuments())
  return results.map(afterUpload)
}

/** The file lies on its shelf already. Without an entry and a record it would only take room there. */
async function keepTogether(
  row: Attachment,
  entry: DocumentQueueEntry,
  assertSameBusiness: () => void,
): Promise<void> {
  try {
    assertSameBusiness()
    putUpload(entry)
    await inTurn(() => putDoc('documents', { ...row, refs: currentRefs(row.refs) }))
  } catch (error) {
    await dropUpload(row.id)
    await removeKeptFile('pending', entry.file).catch(() => {})
    throw error
  }
}

function afterUpload(result: AttachResult): AttachResult {
  if (!result.ok) return result
  const entry = queuedUpload(result.id)
  if (!entry) return { ...result, status: 'ready' }
  return entry.state === 'failed' ? { ...result, status: 'failed', reason: entry.reason } : result
}

/** For what the app has made itself or was given as bytes. */
export async function attachBytes(
  bytes: Uint8Array<ArrayBuffer>,
  name: string,
  mime: string,
  refs: readonly RecordRef[],
  source: Source = 'upload',
): Promise<AttachResult | undefined> {
  const scratch = await writeTemporaryFile(pathSafeName(name), mime, bytes)
  try {
    const [result] = await attachFiles([{ ...scratch, name }], refs, source)
    return result
  } finally {
    discardFile(scratch)
  }
}
