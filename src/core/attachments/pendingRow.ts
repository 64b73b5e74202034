/** The record of a file that was just attached, and still waits on this device to be sent. */
import type { Attachment, DocumentKind, RecordRef } from '@/core/records/attachment'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { IsoTime } from '@/core/values/days'
import { NAMELESS_FILE } from './fileTypes'
import { cleanRefs } from './references'

export type PreparedFile = {
  readonly id: RecordId
  readonly name: string
  readonly mime: string
  readonly size: number
  readonly kind: DocumentKind
  readonly thumb?: string
  readonly width?: number
  readonly height?: number
  readonly note?: string
}

type Author = { readonly uid?: string; readonly name?: string }

/**
 * Both count UTF-16 units, as slice does; a longer text is cut, not refused.
 */
const LONGEST_NAME = 200
const LONGEST_NOTE = 1000

/**
 * Path and hash start empty and the status is pending. An empty thumb, note or author name becomes
 * undefined before withoutAbsent gets it, so an empty text and a missing one end alike. A name
 * that is empty gives way to NAMELESS_FILE.
 */
export function pendingRow(
  file: PreparedFile,
  refs: readonly RecordRef[],
  source: Attachment['source'],
  author: Author,
  now: IsoTime,
): Attachment {
  const { id, name, mime, size, kind, thumb, width, height, note } = file
  // The sides count only as a pair: 800 by 0, or a width alone, leaves both undefined.
  const isMeasured = Boolean(width && height)
  return withoutAbsent({
    ...{ id, mime, size, kind, source, sha256: '', path: '', status: 'pending' as const },
    name: name.slice(0, LONGEST_NAME) || NAMELESS_FILE,
    thumb: thumb || undefined,
    width: isMeasured ? width : undefined,
    height: isMeasured ? height : undefined,
    refs: cleanRefs(refs),
    note: note?.slice(0, LONGEST_NOTE) || undefined,
    createdBy: author.uid ?? '',
    createdByName: author.name || undefined,
    createdAt: now,
  })
}
