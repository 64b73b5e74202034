/*
 * Turns a touch name into one call of expo-haptics and does not wait for it, so the caller gets
 * neither a result nor a failure.
 */
import {
  ImpactFeedbackStyle,
  impactAsync,
  NotificationFeedbackType,
  notificationAsync,
  selectionAsync,
} from 'expo-haptics'

import type * as Haptics from './haptics'

/**
 * The type demands an entry for each `Touch`, so a new name does not compile until it has one
 * here.
 */
const MOTOR: Record<Haptics.Touch, () => Promise<void>> = {
  selection: selectionAsync,
  light: () => impactAsync(ImpactFeedbackStyle.Light),
  medium: () => impactAsync(ImpactFeedbackStyle.Medium),
  heavy: () => impactAsync(ImpactFeedbackStyle.Heavy),
  success: () => notificationAsync(NotificationFeedbackType.Success),
  warning: () => notificationAsync(NotificationFeedbackType.Warning),
  error: () => notificationAsync(NotificationFeedbackType.Error),
}

export const vibrate: typeof Haptics.vibrate = (touch) => {
  // A phone without a motor refuses, and nobody needs to know.
  MOTOR[touch]().catch(() => {})
}
