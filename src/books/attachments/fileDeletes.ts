/** Stored bytes that are no longer wanted. A deletion that does not reach the service waits for a later pass. */
import type { RecordId } from '@/core/records/record'
import { inTime } from '@/platform/service'
import { readListKey, writeLastingKey } from '@/store/base/deviceKeys'
import { apiFetch } from '@/store/service'
import { authHeaders } from './documentService'

export type FileDeleteRequest = {
  readonly shop: string
  /** Who deleted the record. */
  readonly by: string
  readonly id: RecordId
  readonly sha256: string
}

const KEY = 'sabrel-document-deletes'

export async function deleteBytes(request: FileDeleteRequest): Promise<void> {
  if ((await requestFileDelete(request)) === 'later') write([...waiting(), request])
}

/** Those of one user, in their order. The first that does not get through ends it. */
export async function flushDeletes(uid: string): Promise<void> {
  for (const request of waiting().filter(({ by }) => by === uid)) {
    if ((await requestFileDelete(request)) === 'later') return
    write(waiting().filter(({ id, shop }) => id !== request.id || shop !== request.shop))
  }
}

/** A refusal ends it as well: asked again, the service would say the same. */
async function requestFileDelete({ shop, id, sha256 }: FileDeleteRequest): Promise<'done' | 'later'> {
  try {
    const { status } = await inTime(async (signal) => {
      const headers = { 'Content-Type': 'application/json', ...(await authHeaders(shop)) }
      const body = JSON.stringify({ id, sha256 })
      return apiFetch('/api/docs/file', { method: 'DELETE', headers, body, signal })
    })
    return status >= 500 || status === 429 || status === 401 ? 'later' : 'done'
  } catch {
    return 'later'
  }
}

function waiting(): readonly FileDeleteRequest[] {
  return (readListKey(KEY) ?? []) as FileDeleteRequest[]
}

function write(requests: readonly FileDeleteRequest[]): void {
  writeLastingKey(KEY, requests.length > 0 ? JSON.stringify(requests) : undefined)
}
