/**
 * The files that wait on this device to be sent. Each lies on the shelf of pending files, and its entry here tells to
 * whom it belongs. Every change reads the stored list and writes it back in one step, so none is lost to another.
 */
import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import type { IsoTime } from '@/core/values/days'
import { removeKeptFile } from '@/platform/device/keptFiles'
import { kv } from '@/platform/device/kv'
import { writeThrough } from '@/platform/device/latestTexts'
import { readListKey } from '@/store/base/deviceKeys'

export type DocumentQueueEntry = {
  /** The attachment's id. */
  readonly id: RecordId
  /** The business that it belongs to, which need not be the open one. */
  readonly shop: string
  /** Who attached it. Nobody else on this device sends it. */
  readonly by: string
  /** Its name on the shelf of pending files. */
  readonly file: string
  readonly name: string
  readonly mime: string
  /** "failed" waits for the user to try again, and has its sentence in `reason`. */
  readonly state: 'queued' | 'failed'
  readonly at: IsoTime
  readonly reason?: string
}

const KEY = 'sabrel-document-queue'

export function uploadQueue(): readonly DocumentQueueEntry[] {
  return (readListKey(KEY) ?? []) as DocumentQueueEntry[]
}

export function queuedUpload(id: RecordId): DocumentQueueEntry | undefined {
  return uploadQueue().find((entry) => entry.id === id)
}

/** The uploads of one user that a pass is to send, in the order in which he attached them. */
export function uploadsOf(uid: string): readonly DocumentQueueEntry[] {
  return uploadQueue()
    .filter(({ by, state }) => by === uid && state === 'queued')
    .sort((a, b) => compareText(a.at, b.at))
}

/** Takes the place of an earlier entry of the same id. It fails where the device refuses, or the file would be lost. */
export function putUpload(entry: DocumentQueueEntry): void {
  write([...uploadQueue().filter(({ id }) => id !== entry.id), entry])
}

export async function dropUpload(id: RecordId): Promise<void> {
  const entry = queuedUpload(id)
  if (!entry) return
  write(uploadQueue().filter((other) => other.id !== id))
  await removeKeptFile('pending', entry.file).catch(() => {})
}

function write(entries: readonly DocumentQueueEntry[]): void {
  if (entries.length > 0) kv.set(KEY, JSON.stringify(entries))
  else kv.remove(KEY)
  writeThrough(KEY)
}
