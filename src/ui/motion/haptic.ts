import { vibrate } from '@/platform/device/haptics'

/** Touch feedback, named for what has happened. */
export const haptic = {
  dismiss: () => vibrate('light'),
  toggle: () => vibrate('selection'),
  destructive: () => vibrate('medium'),
  /** An action starts. */
  tick: () => vibrate('medium'),
  light: () => vibrate('light'),
  /** A value steps, or a text is copied. */
  select: () => vibrate('selection'),
  success: () => vibrate('success'),
  warning: () => vibrate('warning'),
}
