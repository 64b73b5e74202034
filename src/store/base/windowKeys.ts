/**
 * The store's own keys of one window: they outlive a reload, and another tab has its own. What cannot be read is missing,
 * what cannot be written is dropped, and a phone, which has one window, keeps none.
 */
import { windowStore } from '@/platform/device/windowStore'

export function readWindowKey(key: string): string | undefined {
  try {
    return windowStore()?.getItem(key) ?? undefined
  } catch {
    return undefined
  }
}

/** Without a value, the key is removed. */
export function writeWindowKey(key: string, value: string | undefined): void {
  try {
    if (value === undefined) windowStore()?.removeItem(key)
    else windowStore()?.setItem(key, value)
  } catch {
    // Whoever reads it does without.
  }
}
