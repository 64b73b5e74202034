/** The files that the service keeps for a business: their bytes on the device's shelf, and one row for each. */
import { discardFile, readBytes, writeTemporaryFile } from '@/platform/device/files'
import { keepFile, keptFile, removeKeptFile, removeKeptFiles } from '@/platform/device/keptFiles'
import type { PrivilegedReader } from '@/platform/local/database/accessRules'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { ServiceRefusal } from './endpoint'

export type StoredFile = {
  /** The digest of a document, the random id of a picture. */
  readonly id: string
  readonly mime: string
  readonly size: number
  /** Pictures of records and stamps do not use up the room for documents. */
  readonly isPicture?: boolean
}

type Bytes = Uint8Array<ArrayBuffer>

export const storedFilesPath = (shop: string) => `storedFiles/${shop}/files`

const rowPath = (shop: string, id: string) => `${storedFilesPath(shop)}/${id}`

export function storedFile(documents: PrivilegedReader, shop: string, id: string): StoredFile | undefined {
  return documents.get(rowPath(shop, id)) as StoredFile | undefined
}

/** What its documents take up. */
export function usageOf(documents: PrivilegedReader, shop: string): { used: number; files: number } {
  const rows = documents.list(storedFilesPath(shop)).map(({ data }) => data as StoredFile)
  const kept = rows.filter(({ isPicture }) => !isPicture)
  return { used: kept.reduce((sum, { size }) => sum + size, 0), files: kept.length }
}

export async function storeFile(shop: string, row: StoredFile, bytes: Bytes): Promise<void> {
  const file = await writeTemporaryFile(row.id, row.mime, bytes)
  try {
    await keepFile('service', `${shop}/${row.id}`, file)
  } catch (error) {
    console.warn('[service] a file was not kept', error)
    throw new ServiceRefusal(507, 'disk_low')
  } finally {
    discardFile(file)
  }
  await privilegedDb.transact((documents) => documents.set(rowPath(shop, row.id), row))
}

/** The row goes first: bytes without one take room, a row without bytes would be a file that does not open. */
export async function removeFile(shop: string, id: string): Promise<void> {
  await privilegedDb.transact((documents) => documents.delete(rowPath(shop, id)))
  await removeKeptFile('service', `${shop}/${id}`)
}

export async function fileAnswer(shop: string, { id, mime }: StoredFile): Promise<Response> {
  const file = await keptFile('service', `${shop}/${id}`)
  if (!file) throw new ServiceRefusal(404, 'not_found')
  try {
    return new Response((await readBytes(file)) as Bytes, { headers: { 'Content-Type': mime } })
  } finally {
    discardFile(file)
  }
}

/** With a business go its files, and what this device holds of any business to open files without a line. */
export async function eraseFiles(shops: readonly string[]): Promise<void> {
  for (const shop of shops) await removeKeptFiles('service', shop)
  await removeKeptFiles('copies')
  await removeKeptFiles('pictures')
}
