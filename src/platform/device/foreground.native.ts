/*
 * Reads React Native's app state as a yes or no: 'active' alone counts as in front, so 'inactive'
 * and 'background' both give false.
 */
import { AppState } from 'react-native'

import type * as Foreground from './foreground'

export const isForeground: typeof Foreground.isForeground = () => AppState.currentState === 'active'

export const watchForeground: typeof Foreground.watchForeground = (listener) => {
  const subscription = AppState.addEventListener('change', (state) => listener(state === 'active'))
  return () => subscription.remove()
}
