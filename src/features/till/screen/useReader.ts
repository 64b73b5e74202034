import { useEffect, useEffectEvent, useRef } from 'react'
import { Keyboard, Platform, type TextInput } from 'react-native'

import { usePageFocus } from '@/ui/page/pageNavigation'

type Reader = {
  /** False while a sheet has a use for the keys. */
  readonly isWanted: () => boolean
  readonly onText: (text: string) => void
  /** True when there was something to end. */
  readonly onEnter: () => boolean
  /** A code was read that nobody wanted. */
  readonly onLost: () => void
}

/** Between two keys of a reader lies far less, between those of a person mostly more. */
const READERS_PACE_MS = 100

/**
 * A barcode reader types wherever it is: after a tap on a button, and while the payment is still sliding away. A
 * browser tells of those keys too; a phone hands them to the focused field alone.
 */
export function useReader({ isWanted, onText, onEnter, onLost }: Reader): void {
  const isInFront = usePageFocus()
  /** What came while a sheet was open. The sheet may be gone before the code has ended. */
  const unwanted = useRef({ text: '', at: 0 })
  const take = useEffectEvent((event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, altKey, timeStamp } = event
    if (document.activeElement?.matches('input, textarea') || ctrlKey || metaKey || altKey) return
    const { text, at } = unwanted.current
    const before = timeStamp - at < READERS_PACE_MS ? text : ''
    const typed = before + (key.length === 1 && key !== ' ' ? key : '')
    const isTaken = isWanted()
    unwanted.current = { text: isTaken || key === 'Enter' ? '' : typed, at: timeStamp }
    if (isTaken && typed) onText(typed)
    if (key !== 'Enter') return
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
