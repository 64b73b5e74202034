import { Directory, File, Paths } from 'expo-file-system'
import { isAvailableAsync, shareAsync } from 'expo-sharing'

import type * as Saving from './saveFile'

export const saveFile: typeof Saving.saveFile = async (name, content, mimeType = 'application/json') => {
  const folder = new Directory(Paths.document, 'exports')
  folder.create({ intermediates: true, idempotent: true })
  // Names are made of what people typed, and must not lead out of the folder.
  const file = new File(folder, name.replace(/[/\\]|^\.+/g, '-'))
  file.create({ overwrite: true })
  file.write(content)
  if (await isAvailableAsync()) await shareAsync(file.uri, { mimeType, dialogTitle: name })
  return 'shared'
}
