import { useEffect, useEffectEvent } from 'react'
import { Keyboard } from 'react-native'

import { watchForeground } from '@/platform/device/foreground'
import { usePageNavigation } from '@/ui/page/pageNavigation'
import { isTyping, kb, onKeyboard } from './keyboard'
import { firstOf, holdRemoval } from './pageChange'

type PageField = {
  /** Takes the focus from the page's field. */
  readonly release: () => void
  /** Whether that field has the focus. */
  readonly holds: () => boolean
}

const LONGEST_HOLD_MS = 50
const TWO_FRAMES_MS = 32

/** Makes a page's field let go of the keyboard before the page leaves. */
export function useKeyboardLeaves(field: PageField): void {
  const navigation = usePageNavigation()
  const release = useEffectEvent(() => field.release())
  const holds = useEffectEvent(() => field.holds())

  useEffect(() => {
    let passing = false
    let cancelWait: (() => void) | undefined

    const pass = (leave: () => void) => {
      cancelWait = undefined
      passing = true
      try {
        leave()
      } finally {
        passing = false
      }
    }

    const stops = [
      navigation?.addListener('beforeRemove', (event) => {
        const mustWait = holdRemoval({ fieldFocused: holds() || isTyping(), keyboardUp: kb.visible, passing })
        // The field has let go by the time of a second press, which would then close a second page.
        if (mustWait || cancelWait) event.preventDefault()
        if (!mustWait || cancelWait) return
        release()
        Keyboard.dismiss()
        const leave = () => navigation.dispatch(event.data.action)
        cancelWait = firstOf(whenKeyboardIsDown, LONGEST_HOLD_MS, () => pass(leave))
      }),
      navigation?.addListener('blur', () => release()),
      navigation?.addListener('transitionStart', ({ data }) => data.closing && release()),
      watchForeground((isInFront) => !isInFront && release()),
    ]

    return () => {
      for (const stop of stops) stop?.()
      cancelWait?.()
    }
  }, [navigation])
}

function whenKeyboardIsDown(signal: () => void): () => void {
  if (kb.visible) return onKeyboard(() => !kb.visible && signal())
  const timer = setTimeout(signal, TWO_FRAMES_MS)
  return () => clearTimeout(timer)
}
