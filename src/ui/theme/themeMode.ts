/** Light, dark or as the phone is: the choice of this device, kept between runs. */
import { overrideAppearance } from '@/platform/device/appearance'
import { kv } from '@/platform/device/kv'
import { createCell, useCell } from '@/store/base/cell'

export type ThemeMode = 'light' | 'dark' | 'system'

const KEY = 'sabrel.theme.mode'

const current = createCell(storedMode())
applyToPlatform(current.get())

function storedMode(): ThemeMode {
  const stored = kv.get(KEY)
  return stored === 'light' || stored === 'dark' ? stored : 'system'
}

function applyToPlatform(mode: ThemeMode): void {
  overrideAppearance(mode === 'system' ? 'unspecified' : mode)
}

export function setThemeMode(mode: ThemeMode): void {
  if (mode === current.get()) return
  kv.set(KEY, mode)
  applyToPlatform(mode)
  current.set(mode)
}

/** Takes the business's mode, but only on a device that has never had one of its own. */
export function seedThemeMode(mode: ThemeMode): void {
  if (!kv.get(KEY)) setThemeMode(mode)
}

export function useThemeMode(): ThemeMode {
  return useCell(current)
}
