/** The pictures of records, stamps and paper: each is kept under an id of its own, and never changed. */

import { newUid } from '@/platform/local/accounts/randomText'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { isUid, requireMember, requireSignedIn } from './caller'
import { type Call, type Endpoints, ServiceRefusal } from './endpoint'
import { fileAnswer, removeFile, storedFile, storeFile } from './storedFiles'

/** In bytes. */
const LARGEST_PICTURE = 2_000_000

/**
 * The business comes from the `X-Shop` header, and nothing is read or stored before the caller is
 * known to be its member.
 */
async function memberOf(call: Call) {
  const signedIn = await requireSignedIn(call)
  return privilegedDb.read((documents) => requireMember(documents, signedIn, call.headers.get('X-Shop')))
}

/**
 * Takes the picture as a data URL. Anything but base64 PNG, JPEG or WebP, a value that is no text
 * included, leaves `mime` and `base64` undefined and is refused with 415.
 */
async function keepPicture(call: Call) {
  const { shop } = await memberOf(call)
  const { dataUrl } = call.fields
  const [, mime, base64] =
    /^data:(image\/(?:png|jpeg|webp));base64,([A-Za-z\d+/]+=*)$/.exec(
      typeof dataUrl === 'string' ? dataUrl : '',
    ) ?? []
  if (!mime || !base64) throw new ServiceRefusal(415, 'bad_type')
  // Four base64 characters carry three bytes, so the size is known before decoding: 2,666,668
  // characters count as 2,000,001 bytes and are refused. Padding is counted as well, which can put
  // the estimate two bytes too high.
  if (base64.length * 0.75 > LARGEST_PICTURE) throw new ServiceRefusal(413, 'too_large')

  // `atob` returns one character for each byte, with codes from 0 to 255.
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0))
  const id = newUid()
  await storeFile(shop, { id, mime, size: bytes.length, isPicture: true }, bytes)
  return { id }
}

/**
 * Looks only in the caller's own business. A malformed id, an unknown one and a stored file that
 * is no picture all get the same 404.
 */
async function pictureAsked(call: Call) {
  const member = await memberOf(call)
  const id = call.params.get('id') ?? ''
  const row = await privilegedDb.read((documents) =>
    isUid(id) ? storedFile(documents, member.shop, id) : undefined,
  )
  if (!row?.isPicture) throw new ServiceRefusal(404, 'not_found')
  return { member, row }
}

async function showPicture(call: Call) {
  const { member, row } = await pictureAsked(call)
  return fileAnswer(member.shop, row)
}

/** Whoever may change a record may change its photo. What is printed on every document takes more. */
async function removePicture(call: Call) {
  const { member, row } = await pictureAsked(call)
  const { shop, can } = member
  // A stamp points to its picture by `assetId`. One such stamp is enough to require the right to
  // manage settings.
  const stamps = await privilegedDb.read((documents) =>
    documents.list(`users/${shop}/stamps`, { field: 'assetId', operator: '==', value: row.id }),
  )
  if (stamps.length > 0 && !can.manageSettings) throw new ServiceRefusal(403, 'forbidden')
  await removeFile(shop, row.id)
  return { ok: true }
}

export const ASSET_ENDPOINTS: Endpoints = {
  'POST /api/assets': keepPicture,
  'GET /api/assets/:id': showPicture,
  'DELETE /api/assets/:id': removePicture,
}
