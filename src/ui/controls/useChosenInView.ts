import { type Key, useEffect, useRef } from 'react'
import { type LayoutChangeEvent, Platform, type ScrollView } from 'react-native'

type Span = { readonly x: number; readonly width: number }

/** Scrolls a row of choices sideways until the chosen one stands in the middle, or as near as it can. */
export function useChosenInView(chosen: Key | undefined) {
  const scroller = useRef<ScrollView>(null)
  const places = useRef(new Map<Key, Span>())
  const room = useRef({ view: 0, content: 0 })

  const show = (animated: boolean) => {
    const place = chosen === undefined ? undefined : places.current.get(chosen)
    const { view, content } = room.current
    const hidden = content - view
    if (!place || view === 0 || hidden <= 0) return
    const fromLeft = Math.min(hidden, Math.max(0, place.x + place.width / 2 - view / 2))
    // Right to left, a browser counts from the right edge downwards.
    scroller.current?.scrollTo({ x: Platform.OS === 'web' ? fromLeft - hidden : fromLeft, animated })
  }

  const showLatest = useRef(show)
  useEffect(() => {
    showLatest.current = show
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is the change that counts
  useEffect(() => showLatest.current(true), [chosen])

  return {
    scroller: {
      ref: scroller,
      onLayout({ nativeEvent }: LayoutChangeEvent) {
        room.current.view = nativeEvent.layout.width
        showLatest.current(false)
      },
      onContentSizeChange(content: number) {
        room.current.content = content
        showLatest.current(false)
      },
    },
    placeOf: (key: Key) => (event: LayoutChangeEvent) => {
      places.current.set(key, event.nativeEvent.layout)
      if (key === chosen) showLatest.current(false)
    },
  }
}
