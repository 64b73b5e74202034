import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { clamp } from '@/core/values/numbers'
import { screenHeight } from '@/ui/keyboard/keyboard'
import { useKeyboardLift } from '@/ui/keyboard/keyboardRoom'

type ListRoom = {
  readonly most: number
  /** It keeps this much, whatever the keyboard leaves. */
  readonly least: number
  /** What the rest of the sheet needs above the list. */
  readonly reserved: number
}

/** The greatest height of a sheet's scrolling part, so that the sheet fits above the keyboard. */
export function useListHeight({ most, least, reserved }: ListRoom): number {
  const lift = useKeyboardLift()
  const { top } = useSafeAreaInsets()
  if (lift === 0) return most
  return clamp(screenHeight() - lift - top - reserved, least, most)
}
