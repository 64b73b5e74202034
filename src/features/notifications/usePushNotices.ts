/** Keeps this phone on the open business's list for pushes, with the kinds that the business wants. */
import { useEffect, useReducer } from 'react'

import { type NotifyPrefs, notifyOf } from '@/core/settings/notifications'
import { watchForeground } from '@/platform/device/foreground'
import { beforeSignOut } from '@/store/session/signOut'
import { useSetting } from '@/store/views/settings'
import { PUSH_KINDS, type PushWants } from './devices'
import { hasPermission, onPermissionGranted } from './permission'
import { dropTokenOfOthers, startPush, stopPush } from './pushRegistration'

function wantsOf(prefs: NotifyPrefs): PushWants {
  return Object.fromEntries(PUSH_KINDS.map((kind) => [kind, prefs[kind]])) as PushWants
}

/** Rises each time that the phone begins to allow notices, in the app's own question or in the system's settings. */
function useTimesPermitted(): number {
  const [times, count] = useReducer((before: number) => before + 1, 0)
  useEffect(() => {
    let isOver = false
    let wasGranted: boolean | undefined
    async function look() {
      const isGranted = await hasPermission().catch(() => false)
      if (isOver) return
      if (isGranted && wasGranted === false) count()
      wasGranted = isGranted
    }
    void look()
    const stops = [onPermissionGranted(count), watchForeground((isInFront) => isInFront && void look())]
    return () => {
      isOver = true
      for (const stop of stops) stop()
    }
  }, [])
  return times
}

/** Ends with the phone off the list, also where the start has not yet ended. */
export function keepRegistered(shop: string, wants: PushWants, digestHour: number): () => void {
  let isOver = false
  let stopWatching: (() => void) | undefined
  startPush(shop, wants, digestHour).then(
    (stop) => {
      if (isOver) stop()
      else stopWatching = stop
    },
    (error) => console.warn('push', error),
  )
  return () => {
    isOver = true
    stopWatching?.()
    void stopPush(shop)
  }
}

/** While he is still allowed to. */
export async function silencePhone(): Promise<void> {
  await Promise.all([stopPush(), dropTokenOfOthers()])
}

/** Without a business, the phone is on no list. */
export function usePushNotices(shop: string | undefined): void {
  const timesPermitted = useTimesPermitted()
  const prefs = notifyOf({ notify: useSetting('notify') })
  const { digestHour } = prefs
  // As text, it stays the same while other switches are turned.
  const wants = JSON.stringify(wantsOf(prefs))

  // biome-ignore lint/correctness/useExhaustiveDependencies: a phone that has just been permitted to show notices starts again
  useEffect(
    () => (shop ? keepRegistered(shop, JSON.parse(wants), digestHour) : undefined),
    [shop, wants, digestHour, timesPermitted],
  )
  useEffect(() => beforeSignOut(silencePhone), [])
}
