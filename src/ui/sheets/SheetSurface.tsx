import { type PropsWithChildren, useCallback, useEffect, useEffectEvent, useMemo, useState } from 'react'
import { Dimensions, Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { GestureDetector } from 'react-native-gesture-handler'
import Animated, { useAnimatedReaction, useAnimatedRef, useAnimatedStyle } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { scheduleOnRN, scheduleOnUI } from 'react-native-worklets'

import { haptic } from '@/ui/motion/haptic'
import { useStandsAtFoot } from '@/ui/page/foot'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type CardMotion, cardMotion } from './cardMotion'
import { scrimOpacity } from './cardRules'
import { type RegisteredList, SheetContext } from './SheetContext'
import { useCardPan } from './useCardPan'

type CardLife = {
  /** Which entrance of its sheet this card is. */
  opening: number
  open: boolean
  /** How far the keyboard raises the card. */
  lift: number
  /** The card's height until it has been measured. */
  fallback: number
  /** A drag asks to close. It keeps its identity, and calls the owner's latest `onClose`. */
  requestClose: () => void
  onGone: (opening: number) => void
}

type SheetSurfaceProps = PropsWithChildren<CardLife & { style?: StyleProp<ViewStyle>; onClose: () => void }>

/** One card of a bottom sheet, from its entrance to its exit, over the dimmed page. */
export function SheetSurface({ style, onClose, children, ...life }: SheetSurfaceProps) {
  const { c } = useTheme()
  const insets = useSafeAreaInsets()
  const standsAtFoot = useStandsAtFoot()
  const motion = useCardLife(life)
  const { y, dragging, laidOut } = motion
  const card = useAnimatedRef<Animated.View>()
  const [list, setList] = useState<RegisteredList>()
  const pan = useCardPan(motion, card, list)

  const register = useCallback((added: RegisteredList) => {
    setList(added)
    return () => setList((current) => (current === added ? undefined : current))
  }, [])
  const sheet = useMemo(() => ({ register, y, dragging, pan }), [register, y, dragging, pan])

  const placed = useAnimatedStyle(() => ({ transform: [{ translateY: y.get() }] }))
  const ground = { backgroundColor: StyleSheet.flatten(style)?.backgroundColor ?? c.card }
  const surface = (
    <Animated.View
      ref={card}
      style={[styles.shrinks, placed]}
      onLayout={(event) => {
        standsAtFoot(event)
        scheduleOnUI(laidOut, event.nativeEvent.layout.height)
      }}
    >
      <View style={[styles.underlay, ground]} />
      <View style={[styles.card, styles.shrinks, ground, style]}>
        <SheetContext value={sheet}>{children}</SheetContext>
        {life.lift === 0 && <View style={{ height: insets.bottom }} />}
      </View>
    </Animated.View>
  )

  return (
    <View style={[styles.window, !life.open && styles.untouchable]}>
      <Scrim motion={motion} onPress={onClose} />
      <View style={[styles.stage, { marginTop: insets.top + 12, marginBottom: life.lift }]}>
        {pan ? <GestureDetector gesture={pan}>{surface}</GestureDetector> : surface}
      </View>
    </View>
  )
}

/** Ties the card's motion to its owner: it leaves when he closes it, and comes back when he will not. */
function useCardLife({ opening, open, lift, fallback, requestClose, onGone }: CardLife): CardMotion {
  const [dismissals, setDismissals] = useState(0)
  const [isOffScreen, setOffScreen] = useState(false)
  const [motion] = useState(() =>
    cardMotion({
      hiddenAt: Math.max(fallback, Dimensions.get('window').height),
      assumedHeight: fallback,
      onDismissed() {
        haptic.dismiss()
        requestClose()
        setDismissals((count) => count + 1)
      },
    }),
  )
  const { y, leaving, offAt } = motion

  useEffect(() => motion.lift.set(lift), [motion, lift])

  // The owner's answer to a dismissal is drawn together with its count: still open means refused.
  useEffect(() => {
    if (!open) scheduleOnUI(motion.exit, 0)
    else if (dismissals > 0) scheduleOnUI(motion.settle, 0)
  }, [motion, open, dismissals])

  useAnimatedReaction(
    () => leaving.get() && y.get() >= offAt.get(),
    (isOff, wasOff) => {
      if (isOff !== Boolean(wasOff)) scheduleOnRN(setOffScreen, isOff)
    },
  )
  const reportGone = useEffectEvent(() => onGone(opening))
  useEffect(() => {
    if (isOffScreen && !open) reportGone()
  }, [isOffScreen, open])

  return motion
}

function Scrim({ motion, onPress }: { motion: CardMotion; onPress: () => void }) {
  const { y, leaving, offAt, height } = motion
  const dimming = useAnimatedStyle(() => ({
    opacity: scrimOpacity(y.get(), leaving.get() ? offAt.get() : height.get()),
  }))
  return (
    <Animated.View style={[StyleSheet.absoluteFill, styles.scrim, dimming]}>
      <Pressable role="button" aria-label="إغلاق" onPress={onPress} style={styles.window} />
    </Animated.View>
  )
}

const CORNER = 26

const styles = StyleSheet.create({
  window: { flex: 1 },
  untouchable: { pointerEvents: 'none' },
  scrim: { backgroundColor: 'rgba(7,11,24,0.55)' },
  stage: { flex: 1, justifyContent: 'flex-end', pointerEvents: 'box-none' },
  shrinks: { flexShrink: 1 },
  card: { borderTopStartRadius: CORNER, borderTopEndRadius: CORNER },
  // Fills the gap under a card that is pulled above its resting place. It overlaps by a point to show no seam.
  underlay: { position: 'absolute', start: 0, end: 0, bottom: -399, height: 400 },
})
