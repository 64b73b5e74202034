/**
 * The store's own keys on the device. They only spare work or restore a display, so a device that
 * refuses them must not stop a sale: what cannot be read is missing, what cannot be written is dropped.
 */
import { isPositive } from '@/core/values/numbers'
import { isPlainMap, type PlainMap } from '@/core/values/plainMap'
import { kv } from '@/platform/device/kv'
import { writeThrough } from '@/platform/device/latestTexts'

export function readKey(key: string): string | undefined {
  try {
    return kv.get(key) ?? undefined
  } catch {
    return undefined
  }
}

/** Without a value, the key is removed. False where the device refuses, as when it is full. */
export function writeKey(key: string, value: string | undefined): boolean {
  try {
    if (value === undefined) kv.remove(key)
    else kv.set(key, value)
    return true
  } catch (error) {
    console.warn('[store] the device did not keep a key', error)
    return false
  }
}

/** For the user's own work: it outlives also a dead battery in the next moment. */
export function writeLastingKey(key: string, value: string | undefined): boolean {
  if (value === undefined && readKey(key) === undefined) return true
  const isKept = writeKey(key, value)
  writeThrough(key)
  return isKept
}

export function keysUnder(prefix: string): string[] {
  try {
    return kv.keys().filter((key) => key.startsWith(prefix))
  } catch {
    return []
  }
}

/** Nothing unless the key holds a number above 0. */
export function readPositiveKey(key: string): number | undefined {
  const value = Number(readKey(key))
  return isPositive(value) ? value : undefined
}

/** Nothing unless the key holds a JSON list. */
export function readListKey(key: string): unknown[] | undefined {
  const value = readJsonKey(key)
  return Array.isArray(value) ? value : undefined
}

/** Nothing unless the key holds a JSON object. */
export function readMapKey(key: string): PlainMap | undefined {
  const value = readJsonKey(key)
  return isPlainMap(value) ? value : undefined
}

function readJsonKey(key: string): unknown {
  try {
    return JSON.parse(readKey(key) ?? 'null')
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
