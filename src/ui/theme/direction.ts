/** Right to left. The browser's `I18nManager` is a stub, so the direction is told here and nowhere else. */
import { Platform } from 'react-native'

export const RTL = true

/** Sideways offsets and gestures are multiplied by it: a positive result points to the reading end. */
export const DIR = RTL ? -1 : 1

/** For the root view and for every text: in a browser, start and end follow these and not the page. */
export const ARABIC_PROPS: object = Platform.OS === 'web' ? { dir: 'rtl', lang: 'ar' } : {}

/** Unseen. After a name that may be in Latin letters, it keeps what follows from running the Latin way too. */
export const RIGHT_TO_LEFT_MARK = '\u200F'

// The phone's text views swap left and right in this layout; its input fields do not.
export const alignStart = 'left'
export const alignEnd = 'right'
export const fieldStart = 'right'
export const fieldEnd = 'left'
export const figureStart = 'right'
export const figureEnd = 'left'
