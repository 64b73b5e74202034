/** The room that the dock takes. It floats over the foot of the tab pages, which scroll under it. */
import { useEffect } from 'react'
import { type EdgeInsets, useSafeAreaInsets } from 'react-native-safe-area-context'

import { createCell, useCell } from '@/store/base/cell'
import { usePageFocus } from './pageNavigation'

/** Its distance from the side edges, its lift above the safe area, and the diameter of the create button. */
export const DOCK = { inset: 14, lift: 10, fab: 58 } as const

const CLEARANCE = 24

/** The bottom padding of a tab page's scrolling content, so that its last row comes clear of the dock. */
export function useDockRoom(): number {
  return useSafeAreaInsets().bottom + DOCK.lift + DOCK.fab + CLEARANCE
}

/** Where the create button stands, measured from the top left corner of the screen. */
export function fabFrame(screenHeight: number, { bottom }: Pick<EdgeInsets, 'bottom'>) {
  const { inset, lift, fab } = DOCK
  return { x: inset, y: screenHeight - (bottom + lift) - fab, w: fab, h: fab, r: fab / 2 }
}

/** How many pages are busy with something else than creating. */
const busyPages = createCell(0)

export const useHasCreateButton = () => useCell(busyPages) === 0

/** Takes the create button away while this page is in front, as when records are being selected. */
export function useNoCreateButton(isBusy: boolean): void {
  const isInFront = usePageFocus()
  useEffect(() => {
    if (!isBusy || !isInFront) return
    busyPages.set(busyPages.get() + 1)
    return () => busyPages.set(busyPages.get() - 1)
  }, [isBusy, isInFront])
}
