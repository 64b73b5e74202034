/** What the web service does for attachments. Every failure is a `DocumentError`. */
import { DocumentError, failureFor } from '@/core/attachments/documentErrors'
import { DEFAULT_QUOTA_BYTES, fileNameFor } from '@/core/attachments/fileTypes'
import type { Attachment, DocumentErrorCode, DocumentKind } from '@/core/records/attachment'
import { NO_ROWS } from '@/core/records/lists'
import { isPlainMap, type PlainMap } from '@/core/values/plainMap'
import { inTime, type ServiceRequest, sendToService } from '@/platform/service'
import { isDemo } from '@/store/demo/demoMode'
import { apiFetch, publicOrigin } from '@/store/service'
import { getData } from '@/store/state/snapshot'
import { credentialsFor, ServiceError } from '@/store/webService/askService'
import { shopUid } from '@/store/writes/paths'

export type StoredBytes = {
  readonly path: string
  readonly sha256: string
  readonly size: number
  readonly mime: string
  readonly kind: DocumentKind
}

export type UploadAnswer =
  | { readonly ok: true; readonly value: StoredBytes }
  | { readonly ok: false; readonly error: DocumentErrorCode }

/** In bytes. `diskLow`: the service itself is short of room, and takes nothing for a while. */
export type DocumentUsage = {
  readonly used: number
  readonly quota: number
  readonly files: number
  readonly diskLow: boolean
}

export async function authHeaders(shop: string | undefined): Promise<Record<string, string>> {
  try {
    return await credentialsFor(shop)
  } catch (error) {
    const isOffline = error instanceof ServiceError && error.message === 'offline'
    throw new DocumentError(isOffline ? 'offline' : 'signed_out')
  }
}

/** The business in whose store the file lies. */
export function shopOfDocument({ path }: Pick<Attachment, 'path'>): string | undefined {
  return path.split('/', 1)[0] || shopUid()
}

export function fileRoute(record: Attachment, { download = false } = {}): string {
  const query = { shop: shopOfDocument(record) ?? '', path: record.path, name: fileNameFor(record) }
  const named = Object.entries(query).map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
  return `/api/docs/file?${named.join('&')}${download ? '&download=1' : ''}`
}

export function answerOf(status: number, body: string): UploadAnswer {
  const answer = fieldsOf(body)
  const isKept = typeof answer.path === 'string' && typeof answer.sha256 === 'string'
  if (status >= 200 && status < 300 && isKept) return { ok: true, value: answer as StoredBytes }
  return { ok: false, error: failureFor(status, answer.error) }
}

/** A link with which anybody can open the file for a while. */
export async function documentLink(
  record: Attachment,
): Promise<{ readonly url: string; readonly expiresAt: string }> {
  if (isDemo()) throw new DocumentError('not_found')
  if (!record.path) throw new DocumentError(record.status === 'pending' ? 'not_here' : 'not_found')
  const { url, expiresAt = '' } = await ask(
    '/api/docs/share',
    shopOfDocument(record),
    { path: record.path, name: fileNameFor(record) },
    ({ url }) => typeof url === 'string',
  )
  const address = String(url)
  // The built-in service names only the page: it runs inside the app.
  return { url: address.startsWith('/') ? publicOrigin() + address : address, expiresAt: String(expiresAt) }
}

/** What the open business has stored, and how much it may. */
export async function documentUsage(): Promise<DocumentUsage> {
  if (isDemo()) {
    const documents = getData().documents ?? NO_ROWS
    const used = documents.reduce((sum, { size }) => sum + size, 0)
    return { used, quota: DEFAULT_QUOTA_BYTES, files: documents.length, diskLow: false }
  }
  const usage = await ask('/api/docs/usage', shopUid(), undefined, ({ used }) => typeof used === 'number')
  return usage as DocumentUsage
}

async function ask(
  path: string,
  shop: string | undefined,
  body: object | undefined,
  isAnswer: (answer: PlainMap) => boolean,
): Promise<PlainMap> {
  const headers = await authHeaders(shop)
  const request: ServiceRequest = body
    ? {
        method: 'POST',
        headers: { 'Content-Type': 'application/json', ...headers },
        body: JSON.stringify(body),
      }
    : { headers }
  const response = await inTime((signal) => apiFetch(path, { ...request, signal })).catch(() => {
    throw new DocumentError('offline')
  })
  const answer = fieldsOf(await response.text())
  if (response.ok && isAnswer(answer)) return answer
  throw new DocumentError(failureFor(response.status, answer.error))
}

/** Straight to the service: the answer is the file itself. */
export async function requestFile(record: Attachment): Promise<Uint8Array<ArrayBuffer>> {
  const headers = await authHeaders(shopOfDocument(record))
  try {
    // Only its beginning has a limit: a large file takes long on a poor line.
    const response = await inTime((signal) => sendToService(fileRoute(record), { headers, signal }))
    // Anything but the whole file would be opened in its place from then on.
    const bytes = response.ok ? new Uint8Array(await response.arrayBuffer()) : new Uint8Array()
    if (bytes.length > 0) return bytes
  } catch {
    // Told below.
  }
  throw new DocumentError('offline')
}

function fieldsOf(body: string): PlainMap {
  try {
    const fields: unknown = JSON.parse(body)
    return isPlainMap(fields) ? fields : {}
  } catch {
    return {}
  }
}
