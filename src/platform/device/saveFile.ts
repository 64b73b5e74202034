import { writeTemporaryFile } from './files'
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
  await shareFile(await writeTemporaryFile(name, mimeType, content))
  return 'shared'
}
