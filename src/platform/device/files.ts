/** Files on the device: picked by the user, made by the app, or downloaded for a while. */

export type DeviceFile = {
  readonly name: string
  readonly mimeType: string
  /** In bytes. */
  readonly size: number
  /** Where it lies. In a browser that is only until the page is closed. */
  readonly uri: string
  /** It lies on a shelf of `keptFiles`, and outlives whoever has read it. */
  readonly isKept?: true
}

/** Lets the user choose a file of one of these types; null when he backs out. */
export async function pickFile(mimeTypes: readonly string[]): Promise<DeviceFile | null> {
  const [picked] = await askForFiles({ accept: mimeTypes.join() })
  return picked ?? null
}

/** Lets the user choose any number of files. `accept` narrows what a browser offers; none when he backs out. */
export function pickFiles(accept: string): Promise<readonly DeviceFile[]> {
  return askForFiles({ accept, multiple: true })
}

type FileField = { readonly accept: string; readonly multiple?: boolean; readonly capture?: 'environment' }

/** For the browser's other pickers, which are fields for files as well. */
export function askForFiles(field: FileField): Promise<readonly DeviceFile[]> {
  return new Promise((resolve) => {
    const input = Object.assign(document.createElement('input'), { ...field, type: 'file' })
    input.onchange = () => resolve(Array.from(input.files ?? [], (file) => held(file.name, file)))
    input.oncancel = () => resolve([])
    input.click()
  })
}

export async function writeTemporaryFile(
  name: string,
  mimeType: string,
  content: string | Uint8Array<ArrayBuffer>,
): Promise<DeviceFile> {
  return held(name, new Blob([content], { type: mimeType }))
}

/** For a file that is too large to be one text. */
export async function writeFileInPieces(
  name: string,
  mimeType: string,
  pieces: AsyncIterable<string>,
): Promise<DeviceFile> {
  const parts: Blob[] = []
  // The browser moves large ones out of memory, which it cannot do with texts.
  for await (const piece of pieces) parts.push(new Blob([piece]))
  return held(name, new Blob(parts, { type: mimeType }))
}

/** Fails unless the whole file came with a status of success. */
export async function downloadTemporaryFile(
  name: string,
  url: string,
  headers: Record<string, string> = {},
): Promise<DeviceFile> {
  const response = await fetch(url, { headers })
  if (!response.ok) throw new Error(`The download was answered with ${response.status}.`)
  return held(name, await response.blob())
}

export function discardFile(file: DeviceFile): void {
  URL.revokeObjectURL(file.uri)
  blobs.delete(file.uri)
}

/** The file as the body of a request. */
export async function fileBody(file: DeviceFile): Promise<Blob> {
  return blobs.get(file.uri) ?? (await fetch(file.uri)).blob()
}

/** The whole file, or no more than its first `count` bytes. */
export async function readBytes(file: DeviceFile, count?: number): Promise<Uint8Array> {
  const body = await fileBody(file)
  return new Uint8Array(await body.slice(0, count).arrayBuffer())
}

const PIECE_BYTES = 1_000_000

/** The whole file in its order, some of it at a time. */
export async function* readInPieces(file: DeviceFile): AsyncGenerator<Uint8Array> {
  const body = await fileBody(file)
  for (let start = 0; start < body.size; start += PIECE_BYTES)
    yield new Uint8Array(await body.slice(start, start + PIECE_BYTES).arrayBuffer())
}

/** The whole file as the text that pictures are sent and shown by. */
export async function readDataUrl(file: DeviceFile): Promise<string> {
  let text = ''
  for (const byte of await readBytes(file)) text += String.fromCharCode(byte)
  return `data:${file.mimeType};base64,${btoa(text)}`
}

/** By their addresses. Fetched from there, each would be a copy, for which a full device has no room. */
const blobs = new Map<string, Blob>()

/** For the other modules of the device, which make files in ways of their own. */
export function held(name: string, blob: Blob): DeviceFile {
  const uri = URL.createObjectURL(blob)
  blobs.set(uri, blob)
  return { name, mimeType: blob.type, size: blob.size, uri }
}
