/** The drag of a sheet's card on the phone, where it never waits for the main thread. */
import { useMemo } from 'react'
import { Gesture, type PanGesture } from 'react-native-gesture-handler'
import type Animated from 'react-native-reanimated'
import { type AnimatedRef, measure } from 'react-native-reanimated'

import type { CardMotion } from './cardMotion'
import type { RegisteredList } from './SheetContext'

/**
 * The handlers follow one touch: `touchDown` learns the list's offset, or undefined off the list,
 * before `grab`, which waits for 6 points of vertical travel.
 */
export function useCardPan(
  motion: CardMotion,
  card: AnimatedRef<Animated.View>,
  list: RegisteredList | undefined,
): PanGesture | undefined {
  return useMemo(() => {
    const { touchDown, grab, drag, release } = motion

    const listOffsetAt = (yInCard: number) => {
      'worklet'
      if (!list) return undefined
      const [cardBox, listBox] = [measure(card), measure(list.ref)]
      // `measure` gives null for a view it cannot measure; the touch then counts as on the list.
      if (!cardBox || !listBox) return list.offset.get()
      // With the card at 300 and the list at 400, a touch at 150 in the card is 50 into the list;
      // one at 60 gives -40, above it.
      const yInList = yInCard - (listBox.pageY - cardBox.pageY)
      return yInList >= 0 && yInList <= listBox.height ? list.offset.get() : undefined
    }

    return Gesture.Pan()
      .activeOffsetY([-6, 6])
      .onBegin((event) => touchDown(listOffsetAt(event.y)))
      .onStart(() => grab())
      .onUpdate((event) => drag(event.translationY))
      .onEnd((event, isReleased) => release(isReleased ? event.velocityY : undefined))
  }, [motion, card, list])
}
