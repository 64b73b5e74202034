/**
 * Files that the app keeps on the device, beyond a restart. A file is there whole or not at all, and one of the same
 * name takes its place. The browser keeps them in IndexedDB; where there is no page, as in tests, they lie in memory.
 */
import { type DeviceFile, fileBody, held } from './files'
import { indexedStore } from './indexedStore'

/** What lies on "copies" can be fetched again, so a device that runs full may clear it. */
export type Shelf = 'pending' | 'copies' | 'pictures' | 'service' | 'restore'

type Files = {
  get(key: string): Promise<Blob | undefined>
  set(key: string, blob: Blob): Promise<void>
  remove(key: string): Promise<void>
  removeUnder(lead: string): Promise<void>
}

const keyOf = (shelf: Shelf, name: string) => `${shelf}/${name}`

export async function keepFile(shelf: Shelf, name: string, file: DeviceFile): Promise<void> {
  const blob = await fileBody(file)
  await files.set(keyOf(shelf, name), new Blob([blob], { type: file.mimeType }))
}

/** Discard it after use: a browser holds it in memory until then. */
export async function keptFile(shelf: Shelf, name: string): Promise<DeviceFile | undefined> {
  const blob = await files.get(keyOf(shelf, name))
  return blob && held(name.slice(name.lastIndexOf('/') + 1), blob)
}

/** It is no failure that there is none. */
export function removeKeptFile(shelf: Shelf, name: string): Promise<void> {
  return files.remove(keyOf(shelf, name))
}

/** All that lies in one folder of a shelf, or on the whole shelf. */
export function removeKeptFiles(shelf: Shelf, folder?: string): Promise<void> {
  return files.removeUnder(keyOf(shelf, folder ? `${folder}/` : ''))
}

const files: Files = 'document' in globalThis ? inBrowser() : inMemory()

function inMemory(): Files {
  const blobs = new Map<string, Blob>()
  return {
    get: async (key) => blobs.get(key),
    set: async (key, blob) => void blobs.set(key, blob),
    remove: async (key) => void blobs.delete(key),
    async removeUnder(lead) {
      for (const key of blobs.keys()) if (key.startsWith(lead)) blobs.delete(key)
    },
  }
}

function inBrowser(): Files {
  const perform = indexedStore('kept-files', 'files')
  return {
    get: (key) => perform<Blob | undefined>('readonly', (store) => store.get(key)),
    set: async (key, blob) => void (await perform('readwrite', (store) => store.put(blob, key))),
    remove: (key) => perform('readwrite', (store) => store.delete(key)),
    async removeUnder(lead) {
      const keys = IDBKeyRange.bound(lead, `${lead}\uffff`)
      await perform('readwrite', (store) => store.delete(keys))
    },
  }
}
