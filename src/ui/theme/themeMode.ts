/** Light, dark or as the phone is: the choice of this device, kept between runs. */
import { useSyncExternalStore } from 'react'

import { overrideAppearance } from '@/platform/device/appearance'
import { kv } from '@/platform/device/kv'

export type ThemeMode = 'light' | 'dark' | 'system'

const KEY = 'sabrel.theme.mode'
const listeners = new Set<() => void>()

let current = storedMode()
applyToPlatform()

function storedMode(): ThemeMode {
  const stored = kv.get(KEY)
  return stored === 'light' || stored === 'dark' ? stored : 'system'
}

function applyToPlatform(): void {
  overrideAppearance(current === 'system' ? 'unspecified' : current)
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

export function setThemeMode(mode: ThemeMode): void {
  if (mode === current) return
  current = mode
  kv.set(KEY, mode)
  applyToPlatform()
  for (const listener of listeners) listener()
}

/** Takes the business's mode, but only on a device that has never had one of its own. */
export function seedThemeMode(mode: ThemeMode): void {
  if (!kv.get(KEY)) setThemeMode(mode)
}

export function useThemeMode(): ThemeMode {
  return useSyncExternalStore(subscribe, () => current)
}
