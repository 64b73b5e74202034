export type Touch = 'selection' | 'light' | 'medium' | 'heavy' | 'success' | 'warning' | 'error'

/** A touch of the phone's motor. A browser has none that is this fine, so there it is silent. */
export const vibrate: (touch: Touch) => void = () => {}
