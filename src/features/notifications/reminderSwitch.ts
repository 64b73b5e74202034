/** The one switch over all reminders of this phone, whichever business they come from. */
import { readKey, writeKey } from '@/store/base/deviceKeys'

const KEY = 'notify.reminders'

export function remindersEnabled(): boolean {
  return readKey(KEY) !== 'off'
}

export function setRemindersEnabled(isOn: boolean): void {
  writeKey(KEY, isOn ? 'on' : 'off')
}
