import { useEffect, useEffectEvent, useRef } from 'react'
import { Keyboard, Platform, type TextInput } from 'react-native'

import { usePageFocus } from '@/ui/page/pageNavigation'

type Reader = {
  /** False while a sheet has a use for the keys. */
  readonly isWanted: () => boolean
  /** `isAnew` where a code had broken off before it, whose keys are still there. */
  readonly onText: (text: string, isAnew: boolean) => void
  /** True when there was something to end. */
  readonly onEnter: () => boolean
  /** A code was read that nobody wanted. */
  readonly onLost: () => void
}

/** Between two keys of a reader lies far less, between those of a person mostly more. */
const READERS_PACE_MS = 100

/** So many keys, each within so short a time of the last, come from no hand. */
const CODE = { keys: 4, paceMs: 35 }

/** No reader rests as long within a code. */
const BETWEEN_CODES_MS = 1_000

/** `text` came while a sheet was open, which may be gone before the code has ended. */
const NO_KEYS = { text: '', at: 0, quickKeys: 0 }

/**
 * A barcode reader types wherever it is: after a tap on a button, and while the payment is still sliding away. A
 * browser tells of those keys too; a phone hands them to the focused field alone.
 */
export function useReader({ isWanted, onText, onEnter, onLost }: Reader): void {
  const isInFront = usePageFocus()
  const latest = useRef(NO_KEYS)
  const take = useEffectEvent((event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, altKey, timeStamp } = event
    if (document.activeElement?.matches('input, textarea')) {
      latest.current = NO_KEYS
      return
    }
    const letter = key.length === 1 && key !== ' ' ? key : ''
    if (ctrlKey || metaKey || altKey || !(letter || key === 'Enter')) return
    const { text, at, quickKeys } = latest.current
    const pause = timeStamp - at
    const before = pause < READERS_PACE_MS ? text : ''
    const typed = before + letter
    const isTaken = isWanted()
    const isAnew = quickKeys >= CODE.keys && pause > BETWEEN_CODES_MS
    latest.current = {
      text: isTaken || !letter ? '' : typed,
      at: timeStamp,
      quickKeys: letter && pause < CODE.paceMs ? quickKeys + 1 : 0,
    }
    if (isTaken && typed) onText(typed, isAnew)
    if (letter) return
    // Else it would also press the button that was tapped last.
    if (isTaken ? onEnter() : before) event.preventDefault()
    if (!isTaken && before) onLost()
  })
  useEffect(() => {
    if (Platform.OS !== 'web' || !isInFront) return
    const listener = (event: KeyboardEvent) => take(event)
    document.addEventListener('keydown', listener, { capture: true })
    return () => document.removeEventListener('keydown', listener, { capture: true })
  }, [isInFront])
}

/**
 * On a phone the search has to keep the focus, or the reader's keys go nowhere. It gets it back from a sheet only where
 * no keyboard stood on the screen, which is so with a reader: nobody else wants one to come up by itself.
 */
export function useFocusReturns(hasSheet: boolean) {
  const box = useRef<TextInput>(null)
  const isReadersField = useRef(false)
  useEffect(() => {
    if (!hasSheet && isReadersField.current) box.current?.focus()
  }, [hasSheet])
  const onBoxBlur = () => {
    isReadersField.current = Platform.OS !== 'web' && !Keyboard.isVisible()
  }
  return { boxRef: box, onBoxBlur }
}
