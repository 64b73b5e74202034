/*
 * Turns touches, arrow keys and accessibility actions into a number from `min` to `max`. All three
 * go through `offer`, which rounds to a step, clamps and reports only a change; the thumb moves
 * when the caller passes the new `value` back. Touches also need the strip's place in the window,
 * which `measure` keeps in `place`.
 */
import { useRef } from 'react'
import { type GestureResponderEvent, StyleSheet, View } from 'react-native'

import { clamp } from '@/core/values/numbers'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { RTL } from '@/ui/theme/direction'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type SliderProps = {
  label: string
  value: number
  min: number
  max: number
  step?: number
  /** How the value is written; as a plain number without it. */
  format?: (value: number) => string
  onChange: (value: number) => void
}

const THUMB = 26

/** Its least value is where reading begins. */
export function Slider({ label, value, min, max, step = 1, format = String, onChange }: SliderProps) {
  const { c } = useTheme()
  const strip = useRef<View>(null)
  // A ref, since measuring need not draw anything again. A width of 0 means not measured yet, and
  // `follow` then ignores the touch.
  const place = useRef({ x: 0, width: 0 })
  // Equal limits would divide by zero, so the thumb rests at the start.
  const share = max > min ? clamp((value - min) / (max - min), 0, 1) : 0

  // Steps count from zero, not from `min`. Only four decimals are kept, so a finer step would be
  // lost.
  const offer = (raw: number) => {
    // The steps of a hundredth would else leave traces such as 0.30000000000000004.
    const stepped = Number((Math.round(raw / step) * step).toFixed(4))
    // Clamping follows rounding because rounding can overshoot: with a step of 4 and a `max` of
    // 10, a raw 10 becomes 12 and is brought back to 10.
    const next = clamp(stepped, min, max)
    if (next !== value) onChange(next)
  }
  const measure = () =>
    strip.current?.measureInWindow((x, _, width) => {
      place.current = { x, width }
    })
  // On a strip 200 wide that begins at 20, a touch at 70 lies at 0.25 from the left. From 0 to 100
  // that offers 25, or 75 where reading runs from the right.
  const follow = ({ nativeEvent }: GestureResponderEvent) => {
    const { x, width } = place.current
    if (width === 0) return
    const fromLeft = clamp((nativeEvent.pageX - x) / width, 0, 1)
    offer(min + (RTL ? 1 - fromLeft : fromLeft) * (max - min))
  }
  const byKey = (event: { key: string; preventDefault: () => void }) => {
    const steps = KEYS.get(event.key)
    if (!steps) return
    // Keeps the browser from scrolling the page with the arrow keys; other keys have returned
    // before this.
    event.preventDefault()
    offer(value + steps * step)
  }

  return (
    <View>
      <View style={styles.head}>
        <Text bold size={13} grow>
          {label}
        </Text>
        <Num size={13}>{format(value)}</Num>
      </View>
      <View
        ref={strip}
        role="slider"
        aria-label={label}
        aria-valuemin={min}
        aria-valuemax={max}
        aria-valuenow={value}
        aria-valuetext={format(value)}
        tabIndex={0}
        accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
        onAccessibilityAction={({ nativeEvent }) =>
          offer(value + (nativeEvent.actionName === 'increment' ? step : -step))
        }
        {...{ onKeyDown: byKey }}
        onLayout={measure}
        onStartShouldSetResponder={() => true}
        onMoveShouldSetResponder={() => true}
        onResponderTerminationRequest={() => false}
        onResponderGrant={(event) => {
          // The page may have scrolled since the last layout. The answer comes through a callback,
          // so `follow` may still use the place stored before.
          measure()
          follow(event)
        }}
        onResponderMove={follow}
        style={styles.strip}
      >
        <View style={[styles.track, { backgroundColor: c.rule }]}>
          <View style={[styles.fill, { width: `${share * 100}%`, backgroundColor: c.accent }]} />
        </View>
        <View
          style={[styles.thumb, { start: `${share * 100}%`, backgroundColor: c.card, borderColor: c.accent }]}
        />
      </View>
    </View>
  )
}

/** A browser's keyboard: the sideways keys follow the reading direction. */
const KEYS = new Map([
  ['ArrowUp', 1],
  ['ArrowDown', -1],
  [RTL ? 'ArrowLeft' : 'ArrowRight', 1],
  [RTL ? 'ArrowRight' : 'ArrowLeft', -1],
])

/**
 * The strip is inset by half a thumb, so the thumb stays within the slider's width at both ends.
 * Its negative margin centres it on the value, and it lets touches through to the strip.
 */
const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center' },
  strip: { height: TOUCH_TARGET, justifyContent: 'center', marginHorizontal: THUMB / 2 },
  track: { height: 4, borderRadius: 2, overflow: 'hidden' },
  fill: { height: 4 },
  thumb: {
    position: 'absolute',
    width: THUMB,
    height: THUMB,
    marginStart: -THUMB / 2,
    borderRadius: THUMB / 2,
    borderWidth: 2,
    pointerEvents: 'none',
  },
})
