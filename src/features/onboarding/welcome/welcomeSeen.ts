/** Whether this device has passed the welcome. */
import { whatsNewSeenKey } from '@/core/settings/whatsNew'
import { readFlagKey, writeFlagKey, writeKey } from '@/store/base/deviceKeys'

const KEY = 'sabrel.welcome.seen'

export function hasSeenWelcome(): boolean {
  return readFlagKey(KEY)
}

/** To a newcomer everything is new, so the notes of this release count as read too. */
export function seeWelcome(): void {
  writeFlagKey(KEY)
  writeKey(whatsNewSeenKey(), 'yes')
}
