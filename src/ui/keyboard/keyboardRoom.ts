/** The room that the keyboard takes, for components that must stay clear of it. */
import { type RefObject, useEffect, useState, useSyncExternalStore } from 'react'

import { boxOf, type Measurable } from '@/ui/flow/measure'
import { kb, onKeyboard, screenHeight } from './keyboard'
import { coveredAbove } from './keyboardEdge'

type ElementRef = RefObject<Measurable | null>

/** How far the keyboard covers an element. A new `key` makes it measure again. */
export function useKeyboardOverlap(ref: ElementRef, key?: unknown): number {
  const [overlap, setOverlap] = useState(0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key is there to start the effect again
  useEffect(() => {
    const measure = async () => {
      if (!kb.visible) return setOverlap(0)
      const box = await boxOf(ref.current)
      setOverlap(box ? coveredAbove(box.y + box.h, kb) : 0)
    }
    measure()
    return onKeyboard(measure)
  }, [ref, key])

  return overlap
}

/** The same for the root of a full-page sheet, which pads its bottom by this or the safe area, whichever is more. */
export function useSheetKeyboardOverlap(ref: ElementRef): number {
  return useKeyboardOverlap(ref)
}

/** How far the keyboard rises above the bottom of the screen; 0 while it is down. */
export function useKeyboardLift(): number {
  return useSyncExternalStore(onKeyboard, () => coveredAbove(screenHeight(), kb))
}
