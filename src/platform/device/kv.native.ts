/*
 * Keeps the texts in one MMKV store, and gives null where that has undefined for a missing key.
 */
import { createMMKV } from 'react-native-mmkv'

import type { KeyValueStore } from './kv'

const storage = createMMKV({ id: 'sabrel' })

export const kv: KeyValueStore = {
  get: (key) => storage.getString(key) ?? null,
  set: (key, value) => storage.set(key, value),
  remove: (key) => void storage.remove(key),
  keys: () => storage.getAllKeys(),
}
