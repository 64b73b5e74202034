/** When the phone's user is offered reminders: once, and only when his books have something to remind him of. */
import { useEffect, useState } from 'react'

import { GIVES_NOTICES } from '@/platform/device/notifications'
import { readKey, writeKey } from '@/store/base/deviceKeys'
import { isShotsBuild } from '@/store/demo/demoMode'
import { useAreBooksInUse, useWhatsNew } from '@/store/views/prompts'
import { hasPermission } from './permission'

const PROMPTED_KEY = 'notify.prompted'

export function notifyPromptSeen(): boolean {
  return readKey(PROMPTED_KEY) === 'yes'
}

export function markNotifyPromptSeen(): void {
  writeKey(PROMPTED_KEY, 'yes')
}

export function useNotifyPrompt(): { readonly show: boolean; readonly dismiss: () => void } {
  const areInUse = useAreBooksInUse()
  // One sheet at a time: after an update, what is new comes first.
  const isReady = !useWhatsNew().show && areInUse
  const [show, setShow] = useState(false)

  useEffect(() => {
    if (!isReady || !GIVES_NOTICES || notifyPromptSeen() || isShotsBuild()) return
    let isOver = false
    hasPermission().then(
      (isGranted) => {
        if (!isOver && !isGranted) setShow(true)
      },
      (error) => console.warn('reminders', error),
    )
    return () => {
      isOver = true
    }
  }, [isReady])

  const dismiss = () => {
    markNotifyPromptSeen()
    setShow(false)
  }
  return { show, dismiss }
}
