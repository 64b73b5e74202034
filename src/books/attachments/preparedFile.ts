/** Makes a picked file ready to be sent: photos smaller and with a thumbnail, all others as they are. */
import { DocumentError } from '@/core/attachments/documentErrors'
import {
  extOf,
  FILE_MAX_BYTES,
  IMAGE_EDGE,
  IMAGE_MAX_BYTES,
  IMAGE_QUALITY,
  NAMELESS_FILE,
  THUMB_MAX_CHARS,
  THUMB_STEPS,
  withoutExtension,
} from '@/core/attachments/fileTypes'
import type { PreparedFile } from '@/core/attachments/pendingRow'
import { SNIFF_HEAD_BYTES, sniffDocument } from '@/core/attachments/sniffDocument'
import type { Attachment } from '@/core/records/attachment'
import { cleanText, type RecordId } from '@/core/records/record'
import { clockOf, isoDay } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { type DeviceFile, discardFile, readBytes, readDataUrl } from '@/platform/device/files'
import { type ImageSize, type OpenImage, openImage } from '@/platform/device/images'
import { keepFile, removeKeptFiles } from '@/platform/device/keptFiles'
import { deviceProblem } from '@/store/writes/refusalCode'

type Source = Attachment['source']

/** The second try, for a photo that the first one leaves too large. */
const SMALLER = { edge: 1600, quality: 0.6 }

export type Prepared = PreparedFile & {
  /** Its name on the shelf of pending files. */
  readonly file: string
}

/** Without the marks that turn a name around, by which "exe.png" can be read where "gnp.exe" stands. */
export function displayName({ name, uri }: DeviceFile): string {
  return cleanText(name) ?? cleanText(lastSegment(uri)) ?? NAMELESS_FILE
}

function lastSegment(uri: string): string {
  const segment = uri.slice(uri.lastIndexOf('/') + 1)
  try {
    return decodeURIComponent(segment)
  } catch {
    return segment
  }
}

/** Fails with a `DocumentError` for a file that cannot be attached. */
export async function prepareFile(file: DeviceFile, id: RecordId, source: Source): Promise<Prepared> {
  try {
    return await prepare(file, id, source)
  } catch (error) {
    if (error instanceof DocumentError) throw error
    throw new DocumentError('unreadable', deviceProblem(error))
  }
}

async function prepare(file: DeviceFile, id: RecordId, source: Source): Promise<Prepared> {
  const name = displayName(file)
  const hints = { name, mime: file.mimeType }
  if (file.size === 0) throw new DocumentError('empty')
  const head = sniffDocument(await readBytes(file, SNIFF_HEAD_BYTES), hints)
  if (head.ok && head.kind === 'image') return preparePhoto(file, id, photoName(name, source))

  if (file.size > FILE_MAX_BYTES) throw new DocumentError('too_large')
  const found = sniffDocument(await readBytes(file), hints)
  if (!found.ok) throw new DocumentError(found.error)
  const { ext, mime, kind } = found
  const kept = `${id}.${ext}`
  await keepPending(kept, file)
  return {
    ...{ id, mime, kind, size: file.size, file: kept },
    name: extOf(name) === ext ? name : `${withoutExtension(name)}.${ext}`,
  }
}

/** Cameras and some pickers give every photo the same name, by which nobody finds it again. */
function photoName(name: string, source: Source): string {
  const base = withoutExtension(name)
  const isTelling = source !== 'camera' && base !== '' && !/^(image|photo)$/i.test(base)
  return `${isTelling ? base : `صورة ${isoDay(now())} ${clockOf(now()).replace(':', '.')}`}.jpg`
}

async function preparePhoto(file: DeviceFile, id: RecordId, name: string): Promise<Prepared> {
  const picture = await openImage(file)
  try {
    const { copy, size } = await storedCopy(picture)
    const kept = `${id}.jpg`
    try {
      await keepPending(kept, copy)
    } finally {
      discardFile(copy)
    }
    const thumb = await thumbnailOf(picture)
    return { id, name, file: kept, mime: 'image/jpeg', kind: 'image', size: copy.size, thumb, ...size }
  } finally {
    picture.release()
  }
}

async function storedCopy(picture: OpenImage): Promise<{ copy: DeviceFile; size: ImageSize }> {
  for (const { edge, quality } of [{ edge: IMAGE_EDGE, quality: IMAGE_QUALITY }, SMALLER]) {
    const size = fittedSize(picture, edge)
    const copy = await picture.save({ resize: size, format: 'jpeg', quality })
    if (copy.size <= IMAGE_MAX_BYTES) return { copy, size }
    discardFile(copy)
  }
  throw new DocumentError('too_large')
}

async function thumbnailOf(picture: OpenImage): Promise<string | undefined> {
  for (const { edge, quality } of THUMB_STEPS) {
    const copy = await picture.save({ resize: fittedSize(picture, edge), format: 'jpeg', quality })
    const thumb = await readDataUrl(copy)
    discardFile(copy)
    if (thumb.length <= THUMB_MAX_CHARS) return thumb
  }
  return undefined
}

/** With its longest side at `edge`, and never larger than it is. */
function fittedSize({ width, height }: ImageSize, edge: number): ImageSize {
  const scale = Math.min(1, edge / Math.max(width, height))
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) }
}

/** A full device gives up the copies of what the service has anyway, before it refuses something new. */
async function keepPending(name: string, file: DeviceFile): Promise<void> {
  try {
    await keepFile('pending', name, file)
  } catch {
    await removeKeptFiles('copies')
    await keepFile('pending', name, file)
  }
}
