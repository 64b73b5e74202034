/*
 * Checks that seeding stores a mode only while the device has none.
 */
import { kv } from '@/platform/device/kv'
import { seedThemeMode } from './themeMode'

it("takes the business's mode once, and from then on keeps the device's own", () => {
  // This is already the current mode, so nothing is written and the next seed still counts.
  seedThemeMode('system')
  expect(kv.get('sabrel.theme.mode')).toBeNull()

  seedThemeMode('dark')
  seedThemeMode('light')
  expect(kv.get('sabrel.theme.mode')).toBe('dark')
})
