/** What stands at the foot of a page or a sheet, so that a notice that floats there comes to lie above it. */
import { createContext, type PropsWithChildren, use, useEffect, useState } from 'react'
import type { LayoutChangeEvent } from 'react-native'

import { type Cell, createCell, useCell } from '@/store/base/cell'

const FootContext = createContext<Cell<number>>(createCell(0))

/** Pages and sheets each have a foot of their own. */
export function FootScope({ children }: PropsWithChildren) {
  const [height] = useState(() => createCell(0))
  return <FootContext value={height}>{children}</FootContext>
}

/** How high it reaches from the bottom edge. */
export function useFootHeight(): number {
  return useCell(use(FootContext))
}

/** The `onLayout` of a bar that stands at the foot. */
export function useStandsAtFoot(): (event: LayoutChangeEvent) => void {
  const height = use(FootContext)
  useEffect(() => () => height.set(0), [height])
  return ({ nativeEvent }) => height.set(nativeEvent.layout.height)
}
