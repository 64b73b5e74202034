/** The open fan: the page dims, and the pills spring out of the create button to the middle of the screen. */
import { router } from 'expo-router'
import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import Animated, {
  Extrapolation,
  interpolate,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
} from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { GlassBackdrop, hasGlass } from '@/ui/controls/GlassBackdrop'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { DOCK } from '@/ui/page/dock'
import { usePageWidth } from '@/ui/page/usePageWidth'
import { Text } from '@/ui/text/Text'
import { DIR } from '@/ui/theme/direction'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { shadow } from '@/ui/theme/tokens'
import { useFan } from './fan'
import type { FanAction } from './fanActions'

/**
 * Pills stand 74 apart from foot to foot, which leaves a gap of 22 between pills of height 52.
 */
const PILL = { width: 168, height: 52, pitch: 74, aboveButton: 18 }

/**
 * A damping ratio below 1 lets the pills shoot a little past their places and swing back.
 */
const OPENS = { duration: 460, dampingRatio: 0.72 }
/**
 * No overshoot on the way in. The duration also times the removal in useSpread, so the two stay in
 * step.
 */
const CLOSES = { duration: 300, dampingRatio: 1 }

export function FanLayer() {
  const { open, setFan, actions } = useFan()
  const { spread, isDrawn } = useSpread(open)
  // The opening spring runs past 1, which an opacity must not.
  const dimming = useAnimatedStyle(() => ({ opacity: Math.min(1, spread.get()) }))

  const choose = ({ href }: FanAction) => {
    setFan(false)
    if (typeof href === 'function') href()
    else router.push(href)
  }

  // Touches and screen readers are shut out as soon as `open` is false, while the pills are still
  // flying back.
  return (
    <View aria-hidden={!open} style={[StyleSheet.absoluteFill, styles.layer, !open && styles.untouchable]}>
      {isDrawn && (
        <>
          <Animated.View style={[StyleSheet.absoluteFill, styles.dim, dimming]}>
            <GlassBackdrop radius={0} clear />
            <Pressable role="button" aria-label="إغلاق" onPress={() => setFan(false)} style={styles.fills} />
          </Animated.View>
          {actions.map((action, place) => (
            <Pill key={action.key} {...{ action, place, spread }} onPress={() => choose(action)} />
          ))}
        </>
      )}
    </View>
  )
}

/** `spread` is 0 in the button and 1 fanned out. The fan is drawn until it is back in the button. */
function useSpread(open: boolean) {
  const spread = useSharedValue(0)
  const [isDrawn, setDrawn] = useState(open)
  // Set while rendering, so the pills are there in the same pass that opens the fan; the check on
  // `isDrawn` keeps this from looping.
  if (open && !isDrawn) setDrawn(true)

  useEffect(() => {
    spread.set(open ? withSpring(1, OPENS) : withSpring(0, CLOSES))
    if (open) return
    // Opening again within these 300 ms clears the timer, which would otherwise take away the
    // pills of an open fan.
    const timer = setTimeout(() => setDrawn(false), CLOSES.duration)
    return () => clearTimeout(timer)
  }, [open, spread])

  return { spread, isDrawn }
}

type PillProps = {
  action: FanAction
  /** From 0, which is nearest the button. */
  place: number
  spread: SharedValue<number>
  onPress: () => void
}

function Pill({ action, place, spread, onPress }: PillProps) {
  const { c } = useTheme()
  const buttonTop = useSafeAreaInsets().bottom + DOCK.lift + DOCK.fab
  // The places 0, 1 and 2 rise 18, 92 and 166 above the button's top edge.
  const rise = PILL.aboveButton + place * PILL.pitch
  // From the page's middle, where the layer centres the pill, to the button's centre near the
  // edge; DIR gives the sign for the reading direction.
  const toButtonX = DIR * (usePageWidth() / 2 - DOCK.inset - DOCK.fab / 2)
  // From centre to centre, downwards: for place 1 that is 26 + 92 plus half the button.
  const toButtonY = PILL.height / 2 + rise + DOCK.fab / 2

  // At 0 the pill sits shrunk on the button, at 1 in its place. Only the opacity is clamped, so
  // position and scale follow the overshoot; at 0.35 the pill is half opaque.
  const flight = useAnimatedStyle(() => {
    const out = spread.get()
    return {
      opacity: interpolate(out, [0.1, 0.6], [0, 1], Extrapolation.CLAMP),
      transform: [
        { translateX: (1 - out) * toButtonX },
        { translateY: (1 - out) * toButtonY },
        { scale: out },
      ],
    }
  })

  return (
    <Animated.View style={[styles.place, { bottom: buttonTop + rise }, flight]}>
      <Pressable
        role="button"
        aria-label={action.label}
        onPress={onPress}
        style={({ pressed }) => [
          styles.pill,
          !hasGlass && [styles.plain, { backgroundColor: pressed ? c.cardAlt : c.card, borderColor: c.rule }],
        ]}
      >
        <GlassBackdrop radius={PILL.height / 2} />
        {action.mark ?? <FlatIcon name={action.icon} color={c.accentFg} />}
        <Text bold size={14.5} numberOfLines={1}>
          {action.label}
        </Text>
      </Pressable>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  layer: { alignItems: 'center' },
  untouchable: { pointerEvents: 'none' },
  fills: { flex: 1 },
  dim: { backgroundColor: hasGlass ? 'rgba(4,8,20,0.30)' : 'rgba(4,8,20,0.45)' },
  place: { position: 'absolute' },
  plain: { borderWidth: StyleSheet.hairlineWidth, boxShadow: shadow.fab },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minWidth: PILL.width,
    minHeight: PILL.height,
    paddingHorizontal: 20,
    borderRadius: PILL.height / 2,
  },
})
