import { useEffect, useRef, useState } from 'react'

import { watchForeground } from '@/platform/device/foreground'

export type TextState = readonly [text: string, change: (text: string) => void]

type Pending = { readonly text: string; readonly timer: ReturnType<typeof setTimeout> }

/**
 * A text field that saves itself a moment after the last keystroke, and at once when it or the whole app goes away.
 * It follows the stored value, but never over what is being typed.
 */
export function useDebouncedText(stored: string, commit: (text: string) => void, delayMs = 500): TextState {
  const [shown, setShown] = useState(stored)
  const pending = useRef<Pending>(undefined)
  const latestCommit = useRef(commit)

  useEffect(() => {
    latestCommit.current = commit
  })

  useEffect(() => {
    if (!pending.current) setShown(stored)
  }, [stored])

  const [flush] = useState(() => () => {
    if (!pending.current) return
    const { text, timer } = pending.current
    clearTimeout(timer)
    pending.current = undefined
    latestCommit.current(text)
  })

  useEffect(() => {
    const stop = watchForeground((isInFront) => !isInFront && flush())
    return () => {
      stop()
      flush()
    }
  }, [flush])

  function change(text: string) {
    setShown(text)
    clearTimeout(pending.current?.timer)
    pending.current = { text, timer: setTimeout(flush, delayMs) }
  }

  return [shown, change]
}
