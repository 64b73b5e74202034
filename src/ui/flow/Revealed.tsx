import { type ReactNode, useContext, useRef } from 'react'
import { View } from 'react-native'

import { ScrollContext } from '@/ui/keyboard/ScrollContext'
import { reveal } from './walk'

/** Scrolls what has just appeared in a form into view: it may follow from a field at the lower edge. */
export function Revealed({ children }: { children: ReactNode }) {
  const scroll = useContext(ScrollContext)
  const view = useRef<View>(null)
  const isDrawn = useRef(false)
  const showOnce = () => {
    if (!isDrawn.current) void reveal({ scroll, node: () => view.current })
    isDrawn.current = true
  }
  return (
    <View ref={view} collapsable={false} onLayout={showOnce}>
      {children}
    </View>
  )
}
