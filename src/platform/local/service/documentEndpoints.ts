/** The documents attached to records. Their bytes are kept by digest, so the same file takes room once. */

import { capFor, DEFAULT_QUOTA_BYTES, FILE_MAX_BYTES } from '@/core/attachments/fileTypes'
import { canDeleteDocument, canSeeDocument } from '@/core/attachments/references'
import { type SniffResult, sniffDocument } from '@/core/attachments/sniffDocument'
import type { Attachment } from '@/core/records/attachment'
import type { Member } from '@/core/team/accessWords'
import { DAY_MS, type IsoTime, isoTime } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { sha256Hex } from '@/platform/device/random'
import { newToken } from '@/platform/local/accounts/randomText'
import type { PrivilegedReader } from '@/platform/local/database/accessRules'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { isUid, requireMember, requireSignedIn } from './caller'
import { type Call, type Endpoints, ServiceRefusal, textField } from './endpoint'
import { fileAnswer, removeFile, type StoredFile, storedFile, storeFile, usageOf } from './storedFiles'

/** A business that was given another amount of room has a row of its own. */
const roomPath = (shop: string) => `storedFiles/${shop}`

/**
 * A row without `quota` leaves the business with the default amount.
 */
type Room = { readonly quota?: number }

/**
 * Finds the caller's place in the business named by X-Shop, or in his own where the header is
 * missing. An outsider is refused with 'not_a_member' in place of the usual 'forbidden'.
 */
async function memberOf(call: Call): Promise<Member> {
  const signedIn = await requireSignedIn(call)
  return privilegedDb.read((documents) =>
    requireMember(documents, signedIn, call.headers.get('X-Shop'), 'not_a_member'),
  )
}

/**
 * Because of `??`, a quota of 0 stays 0 and does not fall back to the default.
 */
function quotaOf(documents: PrivilegedReader, shop: string): number {
  return (documents.get(roomPath(shop)) as Room | undefined)?.quota ?? DEFAULT_QUOTA_BYTES
}

/**
 * Stores the bytes and answers with the path by which `download` and `share` take them. It writes
 * no record, and until one carries this digest `readableFile` answers 'not_found'.
 */
async function upload(call: Call) {
  const { shop } = await memberOf(call)
  const bytes = await bytesOf(call)
  // The general limit comes before the type is sniffed. The limit of the kind can only be applied
  // afterwards, when the kind is known.
  if (bytes.length > FILE_MAX_BYTES) throw new ServiceRefusal(413, 'too_large')
  const { ext, mime, kind } = requireType(bytes, call.headers)
  if (bytes.length > capFor(kind)) throw new ServiceRefusal(413, 'too_large')

  const sha256 = await sha256Hex(bytes)
  const size = bytes.length
  // Room matters only for bytes that are not kept yet. With 95 of 100 units used, a new file of 10
  // is refused, while a file of 10 that is already stored is answered with its path and adds
  // nothing.
  const [isKept, fits] = await privilegedDb.read((documents) => [
    storedFile(documents, shop, sha256),
    usageOf(documents, shop).used + size <= quotaOf(documents, shop),
  ])
  if (!isKept && !fits) throw new ServiceRefusal(413, 'quota_exceeded')
  if (!isKept) await storeFile(shop, { id: sha256, mime, size }, bytes)
  return { path: `${shop}/${sha256}.${ext}`, sha256, size, mime, kind }
}

/**
 * A missing body, or one that is plain text, reads as no bytes, which then fails as 'empty'.
 */
async function bytesOf({ body }: Call): Promise<Uint8Array<ArrayBuffer>> {
  if (typeof body !== 'object' || !body || !('arrayBuffer' in body)) return new Uint8Array()
  return new Uint8Array(await body.arrayBuffer())
}

/**
 * The name and type that the sender claims are handed over along with the bytes. An empty file is
 * a bad request (400), and any other refusal is an unsupported type (415).
 */
function requireType(bytes: Uint8Array, headers: Headers): Extract<SniffResult, { ok: true }> {
  const found = sniffDocument(bytes, {
    name: decoded(headers.get('x-name') ?? ''),
    mime: headers.get('Content-Type') ?? '',
  })
  if (!found.ok) throw new ServiceRefusal(found.error === 'empty' ? 400 : 415, found.error)
  return found
}

/**
 * A name such as "100%" is no valid percent-encoding and makes `decodeURIComponent` throw. It is
 * then taken as it stands, so an odd name does not fail the upload.
 */
function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/**
 * Several records may carry one digest, since equal files share their bytes.
 */
function recordsOf(documents: PrivilegedReader, shop: string, sha256: string): Attachment[] {
  const found = documents.list(`users/${shop}/documents`, {
    field: 'sha256',
    operator: '==',
    value: sha256,
  })
  return found.map(({ data }) => data as Attachment)
}

async function download(call: Call) {
  const { shop, row } = await readableFile(call, call.query.get('path') ?? '')
  return fileAnswer(shop, row)
}

/** Whoever may see one of the records that carry it may have the file, and may hand it on. */
async function readableFile(call: Call, path: string): Promise<{ shop: string; row: StoredFile }> {
  const { shop, can } = await memberOf(call)
  // "u1/<digest>.pdf" gives the business "u1" and the digest. The extension is dropped, so it
  // plays no part in finding the file.
  const [shopOfPath = '', name = ''] = path.split('/')
  if (shopOfPath !== shop) throw new ServiceRefusal(403, 'forbidden')
  const sha256 = requireDigest(name.split('.')[0])

  // One visible record is enough, even if others with the same digest are hidden. Records that are
  // all hidden give 403, and no record at all gives 404, even where the bytes are kept.
  const row = await privilegedDb.read((documents) => {
    const records = recordsOf(documents, shop, sha256)
    if (records.length > 0 && !records.some((record) => canSeeDocument(record, can))) {
      throw new ServiceRefusal(403, 'forbidden')
    }
    return records.length > 0 ? storedFile(documents, shop, sha256) : undefined
  })
  if (!row) throw new ServiceRefusal(404, 'not_found')
  return { shop, row }
}

/**
 * Holds all that is needed to open the file without a member: where the bytes are, the name to
 * show, and the end of the link.
 */
type FileLink = {
  readonly shop: string
  readonly sha256: string
  readonly name: string
  readonly expiresAt: IsoTime
}

const linkPath = (token: string) => `fileLinks/${token}`

const LINK_DAYS = 7

/** The address has no host: whoever asks knows under which one the app is open. */
async function share(call: Call) {
  const { shop, row } = await readableFile(call, textField(call, 'path'))
  const token = newToken()
  const expiresAt = isoTime(now() + LINK_DAYS * DAY_MS)
  const link: FileLink = { shop, sha256: row.id, name: textField(call, 'name'), expiresAt }
  await privilegedDb.transact((documents) => documents.set(linkPath(token), link))
  return { url: `/d/?f=${token}`, expiresAt }
}

/** For anybody. One answer for a link that has run out, one whose file is gone, and one that never was. */
async function openShared({ params }: Call) {
  const token = params.get('token') ?? ''
  const found = await privilegedDb.read((documents) => {
    // The token becomes part of a path, so it must have the form that `isUid` accepts before
    // anything is read.
    const link = isUid(token) ? (documents.get(linkPath(token)) as FileLink | undefined) : undefined
    const row = link && storedFile(documents, link.shop, link.sha256)
    // ISO times compare as text in the order of time. At exactly `expiresAt` the link is over.
    return row && link.expiresAt > isoTime(now()) ? { ...link, row } : undefined
  })
  if (!found) throw new ServiceRefusal(404, 'not_found')
  const answer = await fileAnswer(found.shop, found.row)
  // Header values cannot hold letters such as Arabic ones, so the name travels percent-encoded.
  answer.headers.set('x-name', encodeURIComponent(found.name))
  return answer
}

/** It goes into a path. */
function requireDigest(text = ''): string {
  // A SHA-256 digest is 64 hex digits, here in lower case only. Anything else cannot name a file
  // and reads as not found.
  if (!/^[\da-f]{64}$/.test(text)) throw new ServiceRefusal(404, 'not_found')
  return text
}

/** The bytes stay for as long as another record carries them. */
async function forget(call: Call) {
  const { shop, uid, can } = await memberOf(call)
  const id = textField(call, 'id')
  const sha256 = requireDigest(textField(call, 'sha256'))
  const records = await privilegedDb.read((documents) => recordsOf(documents, shop, sha256))
  // The deletion of the record itself may still be on its way.
  const own = records.find((record) => record.id === id)
  // Where the record is already gone there is nothing to check the right against, and only the
  // next condition decides.
  if (own && !canDeleteDocument(own, can, uid)) throw new ServiceRefusal(403, 'forbidden')
  // `every` is also true of an empty list. So the bytes go when no record is left or only the
  // caller's own, and stay if a second record has the same digest.
  if (records.every((record) => record === own)) await removeFile(shop, sha256)
  return { ok: true }
}

async function tellUsage(call: Call) {
  const { shop } = await memberOf(call)
  return privilegedDb.read((documents) => ({
    ...usageOf(documents, shop),
    quota: quotaOf(documents, shop),
    diskLow: false,
  }))
}

/**
 * `openShared` alone asks for no sign-in. The others go through `memberOf`, `download` and `share`
 * by way of `readableFile`.
 */
export const DOCUMENT_ENDPOINTS: Endpoints = {
  'POST /api/docs/upload': upload,
  'GET /api/docs/file': download,
  'DELETE /api/docs/file': forget,
  'POST /api/docs/share': share,
  'GET /api/docs/shared/:token': openShared,
  'GET /api/docs/usage': tellUsage,
}
