/** Whether this phone may show notices, and the one time that its user is asked. */
import { askNoticePermission, keepNoticeChannel, noticePermission } from '@/platform/device/notifications'
import { readKey, writeKey } from '@/store/base/deviceKeys'

const ASKED_KEY = 'notify.asked'

export const CHANNEL = { id: 'reminders', name: 'التذكيرات' } as const

const listeners = new Set<() => void>()

export function ensureChannel(): Promise<void> {
  return keepNoticeChannel(CHANNEL)
}

export async function hasPermission(): Promise<boolean> {
  return (await noticePermission()).granted
}

/** Whether he allows it. The system's question comes once; after a refusal only its own settings help. */
export async function askOnce(): Promise<boolean> {
  const { granted, canAskAgain } = await noticePermission()
  if (granted) return true
  if (!canAskAgain || readKey(ASKED_KEY) === 'yes') return false

  writeKey(ASKED_KEY, 'yes')
  // Android asks nothing for an app without a channel.
  await ensureChannel()
  const answer = await askNoticePermission()
  if (answer.granted) for (const listener of [...listeners]) listener()
  return answer.granted
}

/** Hears when `askOnce` obtains it. Gives the function that ends this. */
export function onPermissionGranted(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}
