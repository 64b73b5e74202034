/**
 * The one record of the on-screen keyboard. A browser reports no keyboard: it shrinks the page instead
 * (`interactive-widget` in public/index.html), so there the record always says "down".
 */
import { Dimensions, Keyboard, Platform, TextInput } from 'react-native'

import { KEYBOARD_DOWN, type KeyboardEdge, keyboardEdgeOf } from './keyboardEdge'

const record = { ...KEYBOARD_DOWN }
const listeners = new Set<() => void>()

export const kb: KeyboardEdge = record

/** Calls the listener after each change of `kb`. Returns the function that stops it. */
export function onKeyboard(listener: () => void): () => void {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}

export function screenHeight(): number {
  return Dimensions.get('screen').height
}

/** Whether any text field holds the focus, with or without a keyboard on screen. */
export function isTyping(): boolean {
  if (Platform.OS === 'web') return document.activeElement?.matches('input, textarea') ?? false
  return Boolean(TextInput.State.currentlyFocusedInput())
}

function report(edge: KeyboardEdge): void {
  Object.assign(record, edge)
  for (const listener of listeners) listener()
}

Keyboard.addListener('keyboardDidShow', (event) =>
  report(keyboardEdgeOf(event.endCoordinates, screenHeight())),
)
Keyboard.addListener('keyboardDidHide', () => report(KEYBOARD_DOWN))
