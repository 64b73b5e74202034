import { useState } from 'react'
import { type ScrollViewProps, useWindowDimensions } from 'react-native'

/**
 * Draws one screenful of a long list, and keeps a screenful ahead once it is scrolled. Not a recycling list: that
 * measures every row again after each keystroke of a search, which takes several times as long as the search.
 */
export function useRowsInReach<Row>(
  rows: readonly Row[],
  leastHeight: number,
): readonly [inReach: readonly Row[], scroll: ScrollViewProps] {
  const { height } = useWindowDimensions()
  const [screens, setScreens] = useState(1)
  const scroll: ScrollViewProps = {
    scrollEventThrottle: 16,
    onScroll: ({ nativeEvent: { contentOffset } }) =>
      setScreens(contentOffset.y > 0 ? Math.ceil(contentOffset.y / height) + 2 : 1),
  }
  return [rows.slice(0, Math.ceil((screens * height) / leastHeight)), scroll]
}
