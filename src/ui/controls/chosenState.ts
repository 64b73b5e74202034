import { Platform } from 'react-native'

/** Tells a screen reader that a button is the chosen one. A browser has no "selected" for buttons. */
export function chosenState(isChosen: boolean): object {
  return Platform.OS === 'web' ? { 'aria-pressed': isChosen } : { 'aria-selected': isChosen }
}
