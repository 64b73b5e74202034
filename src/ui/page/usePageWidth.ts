import { useEffect, useSyncExternalStore } from 'react'
import { Platform, useWindowDimensions } from 'react-native'

import { createCell } from '@/store/base/cell'
import { usePageFocus } from './pageNavigation'

/** A browser's wide window shows the app as a column in its middle. Both numbers stand in public/index.html too. */
const WIDE_WINDOW = 600
const COLUMN = 430

/** A page that has use for all of the window. */
const isWide = createCell(false)

/** How wide a page is, which in a browser need not be as wide as the window. */
export function usePageWidth(): number {
  const { width } = useWindowDimensions()
  const takesAll = useSyncExternalStore(isWide.subscribe, isWide.get)
  return Platform.OS === 'web' && width >= WIDE_WINDOW && !takesAll ? COLUMN : width
}

/** While this page is in front, the app takes all of a browser's window. */
export function useWidePage(): void {
  const isInFront = usePageFocus()
  useEffect(() => {
    if (Platform.OS !== 'web' || !isInFront) return
    const setWide = (takesAll: boolean) => {
      document.documentElement.classList.toggle('wide-page', takesAll)
      isWide.set(takesAll)
    }
    setWide(true)
    return () => setWide(false)
  }, [isInFront])
}
