/**
 * The store's own keys on the device. They only spare work or restore a display, so a device that
 * refuses them must not stop a sale: what cannot be read is missing, what cannot be written is dropped.
 */
import { isPositive } from '@/core/values/numbers'
import { kv } from '@/platform/device/kv'

export function readKey(key: string): string | undefined {
  try {
    return kv.get(key) ?? undefined
  } catch {
    return undefined
  }
}

/** Without a value, the key is removed. */
export function writeKey(key: string, value: string | undefined): void {
  try {
    if (value === undefined) kv.remove(key)
    else kv.set(key, value)
  } catch (error) {
    console.warn('[store] the device did not keep a key', error)
  }
}

/** Nothing unless the key holds a number above 0. */
export function readPositiveKey(key: string): number | undefined {
  const value = Number(readKey(key))
  return isPositive(value) ? value : undefined
}

/** Nothing unless the key holds a JSON list. */
export function readListKey(key: string): unknown[] | undefined {
  try {
    const value: unknown = JSON.parse(readKey(key) ?? 'null')
    return Array.isArray(value) ? value : undefined
  } catch {
    return undefined
  }
}

export function readFlagKey(key: string): boolean {
  return readKey(key) === '1'
}

export function writeFlagKey(key: string, isSet = true): void {
  writeKey(key, isSet ? '1' : undefined)
}
