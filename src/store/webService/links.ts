/**
 * Public links: whoever has one opens its document without an account. The service makes and forgets them; this
 * device remembers a link's token, so that it is known at once the next time. A token is a secret: it is never logged.
 */
import type { LinkKind, PublicDocument } from '@/core/messaging/publicDocument'
import type { RecordId } from '@/core/records/record'
import type { IsoTime } from '@/core/values/days'
import { type DeviceFile, discardFile, readDataUrl, writeTemporaryFile } from '@/platform/device/files'
import { kv } from '@/platform/device/kv'
import { inTime, type ServiceRequest, sendToService } from '@/platform/service'
import { apiFetch, publicOrigin } from '@/store/service'
import { shopUid } from '@/store/writes/paths'
import { refuseWhileViewing } from '@/store/writes/viewAs'
import { credentialsFor } from './askService'

export type PublicLink = {
  readonly token: string
  readonly url: string
  readonly kind: LinkKind
  readonly docId: RecordId
  /** Empty where only this device's memory tells of the link. */
  readonly createdAt: IsoTime
  /** How often its page was opened. */
  readonly views: number
}

type Answered = Omit<PublicLink, 'url'>

const placeOf = (kind: string, docId: RecordId) => `sabrel.link.${shopUid() ?? '-'}.${kind}.${docId}`

export function publicLinkUrl(token: string): string {
  return `${publicOrigin()}/d/?t=${encodeURIComponent(token)}`
}

const publicPath = (token: string) => `/api/public/${encodeURIComponent(token)}`

const withUrl = (link: Answered): PublicLink => ({ ...link, url: publicLinkUrl(link.token) })

function remembered(link: Answered): PublicLink {
  try {
    kv.set(placeOf(link.kind, link.docId), link.token)
  } catch {
    // A full device asks the service again the next time.
  }
  return withUrl(link)
}

export function knownPublicLink(kind: LinkKind, docId: RecordId): PublicLink | undefined {
  const token = kv.get(placeOf(kind, docId))
  return token ? withUrl({ token, kind, docId, createdAt: '', views: 0 }) : undefined
}

/** The document's link; the service makes one where there is none. */
export async function publicLinkFor(kind: LinkKind, docId: RecordId): Promise<PublicLink> {
  refuseWhileViewing()
  return inTime(async (signal) => {
    const headers = { 'Content-Type': 'application/json', ...(await credentialsFor(shopUid())) }
    const body = JSON.stringify({ kind, docId })
    const response = await apiFetch('/api/links', { method: 'POST', headers, body, signal })
    if (!response.ok) throw new Error(`link_${response.status}`)
    return remembered(await response.json())
  })
}

/** None also where it could not be asked for; then what is remembered stays. */
export async function fetchPublicLink(kind: LinkKind, docId: RecordId): Promise<PublicLink | undefined> {
  try {
    const place = placeOf(kind, docId)
    const query = `kind=${encodeURIComponent(kind)}&docId=${encodeURIComponent(docId)}`
    const response = await inTime(async (signal) => {
      const headers = await credentialsFor(shopUid())
      return apiFetch(`/api/links?${query}`, { headers, signal })
    })
    if (!response.ok) return undefined
    const { link }: { link: Answered | null } = await response.json()
    if (link) return remembered(link)
    kv.remove(place)
    return undefined
  } catch {
    return undefined
  }
}

/** One that the service no longer has counts as revoked. */
export async function revokePublicLink({ token, kind, docId }: PublicLink): Promise<void> {
  refuseWhileViewing()
  const place = placeOf(kind, docId)
  const { ok, status } = await inTime(async (signal) => {
    const headers = await credentialsFor(shopUid())
    return apiFetch(`/api/links/${encodeURIComponent(token)}`, { method: 'DELETE', headers, signal })
  })
  if (!ok && status !== 404) throw new Error(`revoke_${status}`)
  kv.remove(place)
}

/** The text that is shared. */
export function publicLinkMessage(caption: string, url: string): string {
  return [caption.trim(), url].filter(Boolean).join('\n')
}

/** In nobody's name. Only the answer's beginning has a limit: it may be a large file. */
function askAsVisitor(path: string, request?: ServiceRequest): Promise<Response> {
  return inTime((signal) => sendToService(path, { ...request, signal }))
}

/** For the page behind a link. Nothing for a link that is closed. */
export async function fetchPublicDocument(token: string): Promise<PublicDocument | undefined> {
  const response = await askAsVisitor(publicPath(token), { cache: 'no-store' })
  if (response.status === 404) return undefined
  if (!response.ok) throw new Error(`public_${response.status}`)
  return response.json()
}

/** The file behind the link of an attachment. Nothing for a link that has run out. */
export async function fetchSharedFile(token: string): Promise<DeviceFile | undefined> {
  const path = `/api/docs/shared/${encodeURIComponent(token)}`
  const response = await askAsVisitor(path, { cache: 'no-store' })
  if (response.status === 404) return undefined
  if (!response.ok) throw new Error(`public_${response.status}`)
  const name = decodeURIComponent(response.headers.get('x-name') ?? '')
  const mime = response.headers.get('Content-Type') ?? ''
  return writeTemporaryFile(name, mime, new Uint8Array(await response.arrayBuffer()))
}

/** The picture of a stamp on it as a data URL, or nothing where it cannot be had. Never fails. */
export async function fetchPublicMark(token: string, kind: string): Promise<string | undefined> {
  try {
    const response = await askAsVisitor(`${publicPath(token)}/asset/${encodeURIComponent(kind)}`)
    if (!response.ok) return undefined
    const mime = response.headers.get('Content-Type') ?? 'image/png'
    const picture = await writeTemporaryFile('mark', mime, new Uint8Array(await response.arrayBuffer()))
    try {
      return await readDataUrl(picture)
    } finally {
      discardFile(picture)
    }
  } catch {
    return undefined
  }
}

export type QuoteAnswer =
  { readonly ok: true; readonly acceptedAt: IsoTime } | { readonly ok: false; readonly error: string }

export async function acceptPublicQuote(token: string): Promise<QuoteAnswer> {
  const response = await askAsVisitor(`${publicPath(token)}/accept`, { method: 'POST' })
  const answer = { ...(await response.json().catch(() => ({}))) }
  if (response.ok) return { ok: true, acceptedAt: answer.acceptedAt }
  return { ok: false, error: answer.error ?? String(response.status) }
}
