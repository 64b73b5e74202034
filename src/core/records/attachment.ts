/** An attachment: the record that ties a stored file or photo to records of the books. */
import type { RecordId, StoredRecord } from './record'

export type RefKind =
  | 'invoice'
  | 'expense'
  | 'purchase'
  | 'payment'
  | 'customer'
  | 'supplier'
  | 'product'
  | 'cheque'
  | 'employee'
  | 'ruzmal'
  | 'diary'
  | 'pftxn'

/** A kind of record, a colon and the record's id. */
export type RecordRef = `${RefKind}:${string}`

export type DocumentKind = 'image' | 'pdf' | 'sheet' | 'doc' | 'other'

export type DocumentErrorCode =
  | 'signed_out'
  | 'offline'
  | 'empty'
  | 'too_large'
  | 'bad_type'
  | 'unreadable'
  | 'macros'
  | 'encrypted'
  | 'quota'
  | 'disk_low'
  | 'forbidden'
  | 'rate_limited'
  | 'not_found'
  | 'not_here'
  | 'server'

export type Attachment = StoredRecord & {
  readonly name: string
  readonly mime: string
  /** In bytes. */
  readonly size: number
  readonly kind: DocumentKind
  /** The digest of the stored bytes and their path on the service; both empty until the upload is ready. */
  readonly sha256: string
  readonly path: string
  /** Photos only: a small JPEG as a data URL, and the size of the whole picture in pixels. */
  readonly thumb?: string
  readonly width?: number
  readonly height?: number
  /** The records it is attached to; may be none. */
  readonly refs: readonly RecordRef[]
  readonly note?: string
  /** "ruzmal" is a file handed over in a conversation with the assistant, "generated" one that the app made. */
  readonly source: 'upload' | 'camera' | 'ruzmal' | 'generated'
  readonly status: 'pending' | 'ready' | 'failed'
  /** Why it failed, or why a pending upload waits. */
  readonly error?: DocumentErrorCode
}

export function docRef(kind: RefKind, id: RecordId): RecordRef {
  return `${kind}:${id}`
}
