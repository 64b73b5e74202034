/*
 * Scrolls a sheet's content and shares the finger with the card around it. Inside a card, the list
 * registers its ref and offset there. Its scroll handler keeps that offset current on the UI
 * thread and holds the list at its top while a drag has the card pulled down. With no card in the
 * context, a plain `ScrollView` is drawn.
 */
import { type Ref, use, useEffect, useImperativeHandle, useMemo, useState } from 'react'
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  type ScrollViewProps,
} from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated, {
  scrollTo,
  useAnimatedRef,
  useAnimatedScrollHandler,
  useSharedValue,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

import { MOVED_MARK } from './cardRules'
import { type SheetCard, SheetContext } from './SheetContext'

type ListRef = Ref<ScrollView | null>

/** The scroll view for a sheet's content. At its top, a pull downwards moves the sheet instead. */
export function SheetScrollView({ ref, ...rest }: ScrollViewProps & { ref?: ListRef }) {
  const sheet = use(SheetContext)
  // `rest` is spread last, so a caller's own `keyboardShouldPersistTaps` wins.
  const props = { keyboardShouldPersistTaps: 'handled', ...rest } as const
  return sheet ? <SheetList {...props} sheet={sheet} outer={ref} /> : <ScrollView {...props} ref={ref} />
}

type SheetListProps = ScrollViewProps & { sheet: SheetCard; outer?: ListRef }

const AT_THE_TOP = 1

export function SheetList({
  sheet,
  outer,
  onScroll,
  bounces,
  scrollEventThrottle = 16,
  ...rest
}: SheetListProps) {
  const { register, y, dragging, pan } = sheet
  const ref = useAnimatedRef<Animated.ScrollView>()
  const offset = useSharedValue(0)
  // Unless the caller sets `bounces`, the list bounces only away from its top.
  const [isAtTop, setAtTop] = useState(true)

  useImperativeHandle<ScrollView | null, ScrollView | null>(outer, () => ref.current, [ref])
  // The cleanup ends the registration, and the card ignores it if another list has registered
  // since.
  useEffect(() => register({ ref, offset }), [register, ref, offset])

  // Only the event's data crosses from the UI thread.
  const passOn =
    onScroll &&
    ((nativeEvent: NativeScrollEvent) => onScroll({ nativeEvent } as NativeSyntheticEvent<NativeScrollEvent>))
  const follow = useAnimatedScrollHandler((event) => {
    const scrolled = event.contentOffset.y
    const isNowAtTop = scrolled <= AT_THE_TOP
    const wasAtTop = offset.get() <= AT_THE_TOP
    // `offset` still holds the previous event's value here, so this must precede `offset.set`.
    // Scrolling from 0 to 5 updates the state; from 5 to 9 does not.
    if (isNowAtTop !== wasAtTop) scheduleOnRN(setAtTop, isNowAtTop)
    offset.set(scrolled)
    // One finger moves both, and while it holds the card down the list must not run away under it.
    if (scrolled > 0 && dragging.get() && y.get() > MOVED_MARK) scrollTo(ref, 0, 0, false)
    if (passOn) scheduleOnRN(passOn, event)
  })
  // Lets native scrolling and the card's drag follow the same touch together.
  const scrolling = useMemo(() => pan && Gesture.Native().simultaneousWithExternalGesture(pan), [pan])

  const list = (
    <Animated.ScrollView
      {...rest}
      ref={ref}
      bounces={bounces ?? !isAtTop}
      scrollEventThrottle={scrollEventThrottle}
      onScroll={follow}
    />
  )
  return scrolling ? <GestureDetector gesture={scrolling}>{list}</GestureDetector> : list
}
