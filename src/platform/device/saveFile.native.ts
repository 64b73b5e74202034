/*
 * Puts a file into the app's exports folder, written from content or moved from elsewhere, and
 * then offers it in the share sheet. A file of the same name is replaced.
 */
import { Directory, File, Paths } from 'expo-file-system'
import { isAvailableAsync, shareAsync } from 'expo-sharing'

import type * as Saving from './saveFile'

export const saveFile: typeof Saving.saveFile = async (name, content, mimeType = 'application/json') => {
  const file = exported(name)
  file.create({ overwrite: true })
  file.write(content)
  return share(file, name, mimeType)
}

export const saveMadeFile: typeof Saving.saveMadeFile = async ({ name, mimeType, uri }) => {
  const file = exported(name)
  if (file.exists) file.delete()
  await new File(uri).move(file)
  return share(file, name, mimeType)
}

/**
 * For example, "../a/b" becomes "--a-b".
 */
function exported(name: string): File {
  const folder = new Directory(Paths.document, 'exports')
  folder.create({ intermediates: true, idempotent: true })
  // Names are made of what people typed, and must not lead out of the folder.
  return new File(folder, name.replace(/[/\\]|^\.+/g, '-'))
}

async function share(file: File, name: string, mimeType: string): Promise<'shared'> {
  // The sheet does not tell what the user chose, so "shared" says only that this step is over.
  if (await isAvailableAsync()) await shareAsync(file.uri, { mimeType, dialogTitle: name })
  return 'shared'
}
