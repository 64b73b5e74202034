/*
 * Turns a shelf and a name into a file below the app's document or cache directory, and copies,
 * finds or deletes it there. What is missing is no failure: a lookup gives undefined and a removal
 * does nothing.
 */
import { Directory, File, Paths } from 'expo-file-system'

import { described } from './files.native'
import type * as KeptFiles from './keptFiles'

/** The system may clear the cache. All else stays until the app removes it. */
const FOLDERS: Readonly<Record<KeptFiles.Shelf, () => Directory>> = {
  pending: () => new Directory(Paths.document, 'documents-pending'),
  copies: () => new Directory(Paths.cache, 'documents'),
  pictures: () => new Directory(Paths.document, 'stamp-assets'),
  service: () => new Directory(Paths.document, 'service-files'),
  restore: () => new Directory(Paths.document, 'restore'),
}

/**
 * Slashes make folders: 'a/b.pdf' on "copies" is b.pdf in folder a of the cache's "documents".
 */
const fileAt = (shelf: KeptFiles.Shelf, name: string) => new File(FOLDERS[shelf](), ...name.split('/'))

export const keepFile: typeof KeptFiles.keepFile = async (shelf, name, { uri }) => {
  const place = fileAt(shelf, name)
  place.parentDirectory.create({ intermediates: true, idempotent: true })
  // Half a copy must not stand under the name, so it is made beside it.
  const copy = new File(`${place.uri}.part`)
  // An earlier copy that was broken off may have left its part behind.
  if (copy.exists) copy.delete()
  await new File(uri).copy(copy)
  // The old file stays until the new copy is complete, so a copy that fails leaves it untouched.
  if (place.exists) place.delete()
  await copy.move(place)
}

export const keptFile: typeof KeptFiles.keptFile = async (shelf, name) => {
  const file = fileAt(shelf, name)
  if (!file.exists) return undefined
  // Without a slash `lastIndexOf` gives -1, and the slice from 0 keeps the whole name.
  return { ...described(name.slice(name.lastIndexOf('/') + 1), file), isKept: true }
}

export const removeKeptFile: typeof KeptFiles.removeKeptFile = async (shelf, name) => {
  const file = fileAt(shelf, name)
  if (file.exists) file.delete()
}

export const removeKeptFiles: typeof KeptFiles.removeKeptFiles = async (shelf, folder) => {
  const whole = FOLDERS[shelf]()
  const place = folder ? new Directory(whole, folder) : whole
  if (place.exists) place.delete()
}
