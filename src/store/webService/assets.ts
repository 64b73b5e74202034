/**
 * The pictures that records carry by their id: photos, stamps, signatures. An id always names the same picture, so one
 * that this device has once seen is never asked for again.
 */
import { AssetError, assetFailureFor } from '@/core/attachments/assetErrors'
import {
  type DeviceFile,
  discardFile,
  readBytes,
  readDataUrl,
  writeTemporaryFile,
} from '@/platform/device/files'
import { keepFile, keptFile, removeKeptFile } from '@/platform/device/keptFiles'
import { inTime, sendToService, uploadLimit } from '@/platform/service'
import { isDemo } from '@/store/demo/demoMode'
import { apiFetch } from '@/store/service'
import { shopUid } from '@/store/writes/paths'
import { credentialsFor, ServiceError } from './askService'

const addressOf = (assetId: string) => `/api/assets/${encodeURIComponent(assetId)}`

/** An id may hold anything, and must not lead out of the folder. */
const nameOf = (assetId: string) => `${encodeURIComponent(assetId).replace(/\./g, '%2E')}.txt`

async function credentials(): Promise<Record<string, string>> {
  try {
    return await credentialsFor(shopUid())
  } catch (error) {
    const isSignedOut = error instanceof ServiceError && error.message === 'unauthenticated'
    throw new AssetError(isSignedOut ? 'signed_out' : 'offline')
  }
}

/** Gives the id of the stored picture. Every failure is an `AssetError`. */
export async function uploadAsset(dataUrl: string): Promise<string> {
  const headers = { 'Content-Type': 'application/json', ...(await credentials()) }
  const request = { method: 'POST', headers, body: JSON.stringify({ dataUrl }) }
  const response = await inTime(
    (signal) => apiFetch('/api/assets', { ...request, signal }),
    uploadLimit(dataUrl.length),
  ).catch(() => {
    throw new AssetError('offline')
  })
  if (!response.ok) throw new AssetError(assetFailureFor(response.status))
  const { id }: { id?: unknown } = (await response.json().catch(() => undefined)) ?? {}
  // Without it the old picture would be given up for none.
  if (typeof id !== 'string' || !id) throw new AssetError('server')
  await keep(id, dataUrl)
  return id
}

/** The picture as a data URL, or nothing where it cannot be had. Never fails. */
export async function loadAsset(assetId: string): Promise<string | undefined> {
  const kept = await fromDevice(assetId).catch(() => undefined)
  if (kept || isDemo()) return kept || undefined
  try {
    const headers = await credentials()
    const response = await inTime((signal) => sendToService(addressOf(assetId), { headers, signal }))
    const bytes = response.ok ? new Uint8Array(await response.arrayBuffer()) : new Uint8Array()
    if (bytes.length === 0) return undefined
    const mime = response.headers.get('Content-Type')?.split(';')[0]?.trim() || 'image/png'
    const dataUrl = await using(await writeTemporaryFile('picture', mime, bytes), readDataUrl)
    await keep(assetId, dataUrl)
    return dataUrl
  } catch {
    return undefined
  }
}

/** One that the service did not hear of stays there, unused. Never fails. */
export async function deleteAsset(assetId: string): Promise<void> {
  await removeKeptFile('pictures', nameOf(assetId)).catch(() => {})
  try {
    await apiFetch(addressOf(assetId), { method: 'DELETE', headers: await credentials() })
  } catch {
    // As if the service had refused.
  }
}

async function fromDevice(assetId: string): Promise<string | undefined> {
  const file = await keptFile('pictures', nameOf(assetId))
  return file && using(file, async (text) => new TextDecoder().decode(await readBytes(text)))
}

async function keep(assetId: string, dataUrl: string): Promise<void> {
  const text = await writeTemporaryFile('picture.txt', 'text/plain', dataUrl)
  await using(text, (file) => keepFile('pictures', nameOf(assetId), file)).catch(() => {})
}

async function using<Result>(
  file: DeviceFile,
  action: (file: DeviceFile) => Promise<Result>,
): Promise<Result> {
  try {
    return await action(file)
  } finally {
    discardFile(file)
  }
}
