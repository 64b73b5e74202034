import { Platform } from 'react-native'

/**
 * For a view whose buttons leave the focus where it is. In a browser a tapped button takes it, and the Enter that ends
 * a barcode reader's next code would press that button once more.
 */
export const LEAVES_FOCUS: object =
  Platform.OS === 'web' ? { onMouseDown: (event: Event) => event.preventDefault() } : {}
