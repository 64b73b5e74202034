/*
 * Picks, writes, downloads and reads files on a phone's disk. A `DeviceFile` carries only the
 * address and a few facts, so each function opens the file anew from its `uri`. Files made here go
 * through `temporary` into the cache and stay there until `discardFile` removes them.
 */
import { getDocumentAsync } from 'expo-document-picker'
import { Directory, File, Paths } from 'expo-file-system'

import type * as Files from './files'
import { randomUuid } from './random'

export const pickFile: typeof Files.pickFile = async (mimeTypes) => {
  const { assets } = await getDocumentAsync({ type: [...mimeTypes] })
  const picked = assets?.[0]
  return picked ? described(picked.name, new File(picked.uri), picked.mimeType) : null
}

export const pickFiles: typeof Files.pickFiles = async () => {
  // The copy in the cache gives the app a file that it can read at once.
  const { assets } = await getDocumentAsync({ type: '*/*', multiple: true, copyToCacheDirectory: true })
  return (assets ?? []).map(({ name, uri, mimeType }) => described(name, new File(uri), mimeType))
}

export const writeTemporaryFile: typeof Files.writeTemporaryFile = async (name, mimeType, content) => {
  const file = temporary(name)
  file.write(content)
  return described(name, file, mimeType)
}

export const writeFileInPieces: typeof Files.writeFileInPieces = async (name, mimeType, pieces) => {
  const file = temporary(name)
  file.create()
  const handle = file.open()
  const encoder = new TextEncoder()
  // The source of the pieces may fail midway. The handle is then closed, the half-written file
  // deleted, and the caller gets the error.
  try {
    for await (const piece of pieces) handle.writeBytes(encoder.encode(piece))
  } catch (error) {
    handle.close()
    file.delete()
    throw error
  }
  handle.close()
  return described(name, file, mimeType)
}

export const downloadTemporaryFile: typeof Files.downloadTemporaryFile = async (name, url, headers) => {
  const file = temporary(name)
  await File.downloadFileAsync(url, file, { headers })
  return described(name, file)
}

export const discardFile: typeof Files.discardFile = ({ uri, isKept }) => {
  const file = new File(uri)
  // Kept files stay, and discarding a file twice does no harm.
  if (file.exists && !isKept) file.delete()
}

export const fileBody: typeof Files.fileBody = async ({ uri }) => new File(uri)

export const readBytes: typeof Files.readBytes = async ({ uri, size }, count) => {
  const file = new File(uri)
  if (count === undefined) return file.bytes()

  const handle = file.open()
  try {
    // Asks for no more than the file holds: 1,000 bytes of a file of 300 become 300.
    return handle.readBytes(Math.min(count, size))
  } finally {
    handle.close()
  }
}

const PIECE_BYTES = 1_000_000

export const readInPieces: typeof Files.readInPieces = async function* ({ uri }) {
  const handle = new File(uri).open()
  try {
    const size = handle.size ?? 0
    // A file of 2,500,000 bytes comes as two pieces of 1,000,000 and one of 500,000. An unknown
    // size or offset ends the loop.
    while ((handle.offset ?? size) < size) yield handle.readBytes(PIECE_BYTES)
  } finally {
    // Also runs when the reader stops before the end.
    handle.close()
  }
}

export const readDataUrl: typeof Files.readDataUrl = async ({ uri, mimeType }) =>
  `data:${mimeType};base64,${await new File(uri).base64()}`

/** In a folder of its own, so that the file keeps the name that its receiver will see. */
function temporary(name: string): File {
  // A random folder keeps files of the same name apart. The name `../a/b.pdf` becomes `--a-b.pdf`.
  const folder = new Directory(Paths.cache, randomUuid())
  folder.create()
  // Names are made of what people typed, and must not lead out of the folder.
  return new File(folder, name.replace(/[/\\]|^\.+/g, '-'))
}

/**
 * The size is read at this moment, so describe a file only once its content is written.
 */
export function described(name: string, file: File, mimeType = file.type): Files.DeviceFile {
  return { name, mimeType, size: file.size, uri: file.uri }
}
