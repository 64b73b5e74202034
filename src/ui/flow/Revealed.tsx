import { type PropsWithChildren, useContext, useEffect, useRef } from 'react'
import { Keyboard, Platform, View } from 'react-native'

import { ScrollContext } from '@/ui/keyboard/ScrollContext'
import { NEVER_TYPED_IN } from './FlowStop'
import { useFlowEntry } from './useFlowEntry'
import { reveal } from './walk'

type RevealedProps = PropsWithChildren<{
  /** A question without a text field: the "next" key and a finished choice stop at it. */
  isUnanswered?: boolean
}>

/** Scrolls what has just appeared in a form into view: it may follow from a field at the lower edge. */
export function Revealed({ isUnanswered = false, children }: RevealedProps) {
  const scroll = useContext(ScrollContext)
  const view = useRef<View>(null)
  const isDrawn = useRef(false)
  const node = () => view.current
  const showOnce = () => {
    if (!isDrawn.current) void reveal({ scroll, node })
    isDrawn.current = true
  }
  // A browser lays out nothing of a long list that is off the screen.
  useEffect(() => {
    if (Platform.OS === 'web') showOnce()
  })
  const stop = {
    ...NEVER_TYPED_IN,
    node,
    enabled: () => true,
    empty: () => true,
    take() {
      Keyboard.dismiss()
      void reveal({ scroll, node })
    },
  }
  useFlowEntry(stop, isUnanswered)
  return (
    <View ref={view} collapsable={false} onLayout={showOnce}>
      {children}
    </View>
  )
}
