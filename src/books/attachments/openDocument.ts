/** What a user does with an attachment: he opens it, hands it on, deletes it, or has it sent again. */
import { DocumentError } from '@/core/attachments/documentErrors'
import { fileNameFor, pathSafeName } from '@/core/attachments/fileTypes'
import { documentsFor } from '@/core/attachments/references'
import { type Attachment, docRef } from '@/core/records/attachment'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type DeviceFile, writeTemporaryFile } from '@/platform/device/files'
import { keepFile, keptFile } from '@/platform/device/keptFiles'
import { shareFile } from '@/platform/device/share'
import { getData, hasLoaded, storedRow, whenData } from '@/store/state/snapshot'
import { requireShopUid } from '@/store/writes/paths'
import { markProblem, removeRowAndBytes } from './documentRecords'
import { requestFile } from './documentService'
import { flushPendingDocuments } from './uploadPass'
import { dropUpload, putUpload, queuedUpload } from './uploadQueue'

/** A photo is for the app to show. All else has been handed to another app. */
export type Opened = { readonly shown: 'image'; readonly file: DeviceFile } | { readonly shown: 'shared' }

export async function openDocument(record: Attachment): Promise<Opened> {
  const file = await loadDocumentBlob(record)
  if (record.kind === 'image') return { shown: 'image', file }
  await hand(file, record)
  return { shown: 'shared' }
}

export async function shareDocument(record: Attachment): Promise<void> {
  await hand(await loadDocumentBlob(record), record)
}

async function hand(file: DeviceFile, record: Attachment): Promise<void> {
  try {
    await shareFile({ ...file, name: fileNameFor(record), mimeType: record.mime })
  } catch {
    throw new DocumentError('server')
  }
}

/** The file itself: as it waits here, as it was opened before, or from the service. */
export async function loadDocumentBlob(record: Attachment): Promise<DeviceFile> {
  const waiting = queuedUpload(record.id)
  const pending = waiting && (await keptFile('pending', waiting.file))
  if (pending) return pending
  if (!record.path) throw new DocumentError(record.status === 'pending' ? 'not_here' : 'not_found')

  const place = placeOfCopy(record)
  const kept = await keptFile('copies', place).catch(() => undefined)
  if (kept?.size) return kept

  const fetched = await writeTemporaryFile(
    pathSafeName(fileNameFor(record)),
    record.mime,
    await requestFile(record),
  )
  // Without room for a copy, the file is still opened.
  await keepFile('copies', place, fetched).catch(() => {})
  return fetched
}

/** Any member can write what a record says of itself, and none of it may lead out of the folder. */
function placeOfCopy(record: Attachment): string {
  const isDigest = /^[\da-f]{64}$/i.test(record.sha256)
  const folder = isDigest ? record.sha256 : encodeURIComponent(record.id).replace(/\./g, '%2E')
  return `${folder}/${pathSafeName(fileNameFor(record))}`
}

export async function deleteDocument(record: Attachment): Promise<void> {
  await removeRowAndBytes(record)
  await dropUpload(record.id)
}

const WRITTEN_TO = { expense: 'expenses', purchase: 'purchases', pftxn: 'pfTxns' } as const

/** Deletes what was attached to a new record that its user gives up. One that was written keeps its files. */
export async function discardFilesOf(kind: keyof typeof WRITTEN_TO, id: RecordId): Promise<void> {
  const list = WRITTEN_TO[kind]
  const hasBooks = await whenData(() => hasLoaded(list) && hasLoaded('documents'))
  if (!hasBooks || storedRow(list, id)) return
  try {
    const files = documentsFor(getData().documents ?? NO_ROWS, docRef(kind, id))
    for (const file of files) await deleteDocument(file)
  } catch (error) {
    // The library still shows them.
    console.warn('[attachments] files stayed behind', error)
  }
}

/** Whether its file still waits on this device to be sent. */
export function heldHere(id: RecordId): boolean {
  return queuedUpload(id) !== undefined
}

export async function retryDocument({ id }: Attachment): Promise<void> {
  const entry = queuedUpload(id)
  if (!entry) throw new DocumentError('not_here')
  const { reason, ...waiting } = entry
  putUpload({ ...waiting, state: 'queued' })
  await markProblem(requireShopUid(), id, 'server', 'pending')
  await flushPendingDocuments()
}
