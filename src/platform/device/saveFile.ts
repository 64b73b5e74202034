import { type DeviceFile, discardFile, writeTemporaryFile } from './files'
import { shareFile } from './share'

/**
 * Hands a file that the app has made to the user. On a phone it also stays among the app's exports, until the next
 * of the same name, and this ends when the share sheet has closed.
 */
export async function saveFile(
  name: string,
  content: string | Uint8Array<ArrayBuffer>,
  mimeType = 'application/json',
): Promise<'shared'> {
  return saveMadeFile(await writeTemporaryFile(name, mimeType, content))
}

/** A browser fetches what it downloads only after the click. */
const FETCHED_WITHIN_MS = 60_000

/** The same for a file that was made in pieces, which is the user's from then on. */
export async function saveMadeFile(file: DeviceFile): Promise<'shared'> {
  await shareFile(file)
  setTimeout(() => discardFile(file), FETCHED_WITHIN_MS)
  return 'shared'
}
