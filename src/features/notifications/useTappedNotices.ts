/** Opens what a tapped notice speaks of, and shows the pushes that come while the app is in front. */
import { router } from 'expo-router'
import { useEffect, useRef } from 'react'

import { now } from '@/platform/device/clock'
import type { PushMessage } from '@/platform/device/noPush'
import { giveNotice, type NoticeData, onNoticeTap } from '@/platform/device/notifications'
import { push } from '@/platform/device/push'
import { getActingRole, getCapabilities, useActingRole, useCapabilities } from '@/store/team/capabilities'
import { alreadySaid, notePushedNotice } from './handedNotices'
import { noticeTarget } from './openNotice'
import { CHANNEL } from './permission'

/** Gives whether this phone has said the same by itself. */
function noteArrival({ id, day }: NoticeData): boolean {
  if (typeof id !== 'string' || typeof day !== 'string') return false
  const isKnown = alreadySaid(id, day)
  notePushedNotice(id, day)
  return isKnown
}

/** In front, the system shows no push by itself. */
async function showInFront({ data, title, body = '' }: PushMessage): Promise<void> {
  if (noteArrival(data) || !title) return
  const { route, id } = data
  await giveNotice({ id: `push-${id ?? now()}`, title, body, data: { route, id } }, CHANNEL.id)
}

/** What was tapped before it is known what the member may open waits for that; the last tap counts. */
export function useTappedNotices(): void {
  const held = useRef<unknown>(undefined)
  const { roleKnown } = useActingRole()
  const can = useCapabilities()

  useEffect(() => {
    const route = held.current
    if (!roleKnown || route === undefined) return
    held.current = undefined
    open(route, can)
  }, [roleKnown, can])

  useEffect(() => {
    function openWhenKnown({ route }: NoticeData) {
      if (getActingRole().roleKnown) open(route, getCapabilities())
      else held.current = route
    }
    function openPush({ data }: PushMessage) {
      noteArrival(data)
      openWhenKnown(data)
    }
    const stops = [
      onNoticeTap(openWhenKnown),
      push.onOpened(openPush),
      push.onMessage((message) => {
        showInFront(message).catch((error) => console.warn('push', error))
      }),
    ]
    push.thatLaunched().then(
      (message) => message && openPush(message),
      (error) => console.warn('push', error),
    )
    return () => {
      for (const stop of stops) stop()
    }
  }, [])
}

function open(route: unknown, can: Parameters<typeof noticeTarget>[1]): void {
  const target = noticeTarget(route, can)
  if (target) router.navigate(target)
}
