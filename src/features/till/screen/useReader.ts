import { useEffect, useEffectEvent, useRef } from 'react'
import { Keyboard, Platform, type TextInput } from 'react-native'

import { usePageFocus } from '@/ui/page/pageNavigation'

type Reader = {
  /** False while a sheet has a use for the keys. */
  readonly isWanted: () => boolean
  readonly onText: (text: string) => void
  /** True when there was something to end. */
  readonly onEnter: () => boolean
}

/**
 * A barcode reader types wherever it is: after a tap on a button, and while the payment is still sliding away. A
 * browser tells of those keys too; a phone hands them to the focused field alone.
 */
export function useReader({ isWanted, onText, onEnter }: Reader): void {
  const isInFront = usePageFocus()
  const take = useEffectEvent((event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, altKey } = event
    const isElsewhere = document.activeElement?.matches('input, textarea') || !isWanted()
    if (isElsewhere || ctrlKey || metaKey || altKey) return
    if (key.length === 1 && key !== ' ') onText(key)
    // Else it would also press the button that was tapped last.
    else if (key === 'Enter' && onEnter()) event.preventDefault()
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
