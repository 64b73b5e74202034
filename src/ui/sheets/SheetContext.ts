import { createContext } from 'react'
import type { PanGesture } from 'react-native-gesture-handler'
import type Animated from 'react-native-reanimated'
import type { AnimatedRef, SharedValue } from 'react-native-reanimated'

export type RegisteredList = {
  readonly ref: AnimatedRef<Animated.ScrollView>
  readonly offset: SharedValue<number>
}

/** What the card of a bottom sheet offers the list inside it. */
export type SheetCard = {
  /** A card knows one list. Returns the function that ends the registration. */
  readonly register: (list: RegisteredList) => () => void
  /** How far the card stands below its resting place. */
  readonly y: SharedValue<number>
  readonly dragging: SharedValue<boolean>
  /** The card's drag. A browser has none: there the card listens to its element. */
  readonly pan: PanGesture | undefined
}

export const SheetContext = createContext<SheetCard | undefined>(undefined)
