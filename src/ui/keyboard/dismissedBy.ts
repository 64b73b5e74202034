import { Platform } from 'react-native'

/**
 * How the scrolling of a list closes the keyboard. A browser cannot tell a drag from the jump of a scrolled list that a
 * keystroke has made shorter.
 */
export const DISMISSED_BY = Platform.OS === 'web' ? 'none' : 'on-drag'
