import { Platform, useWindowDimensions } from 'react-native'

/** A browser's wide window shows the app as a column in its middle. Both numbers stand in public/index.html too. */
const WIDE_WINDOW = 600
const COLUMN = 430

/** How wide a page is, which in a browser need not be as wide as the window. */
export function usePageWidth(): number {
  const { width } = useWindowDimensions()
  return Platform.OS === 'web' && width >= WIDE_WINDOW ? COLUMN : width
}
