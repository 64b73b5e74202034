/** A frame over the picture of a page, whose sides and corners follow the finger. */
import { Image } from 'expo-image'
import { type PropsWithChildren, use, useEffect, useRef, useState } from 'react'
import { type GestureResponderEvent, StyleSheet, View, type ViewStyle } from 'react-native'

import {
  CORNER_GRIPS,
  dragFrame,
  EDGE_GRIPS,
  type Grip,
  gripPoint,
  type Insets,
  type Side,
  type Size,
} from '@/core/settings/frame'
import { ScrollContext } from '@/ui/keyboard/ScrollContext'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { light, TOUCH_TARGET } from '@/ui/theme/tokens'
import { type FrameLook, Loupe, useOutline } from './Loupe'
import { ARROW_KEYS, INWARD, SIDE_NAMES, type Step } from './sides'

type FrameEditorProps = PropsWithChildren<{
  /** Of the page, in the frame's own unit. */
  size: Size
  /** The page's width over its height, as it is drawn. */
  aspect: number
  /**
   * How far each side lies inside the page's edge, in the unit of `size`. The parent owns it; a
   * drag works on a copy until the finger is lifted.
   */
  value: Insets
  /** Told once a finger is lifted, not while it moves. */
  onChange: (frame: Insets) => void
  min: number
  step: number
  image: string | undefined
  /**
   * "crop" darkens what lies outside the frame and gives white corner dots on a black page;
   * otherwise the accent colour is used on a light one.
   */
  look: FrameLook
  /** Writes how far a side lies inside the page's edge. */
  label?: (inset: number) => string
}>

/** Room for the grips that lie on the page's edge. */
const ROOM = TOUCH_TARGET / 2

/**
 * Works in two units: frames stay in the unit of `size`, and are turned into points on the screen
 * only for drawing. Shades, frame and grips are all placed from one `frame`, so they move
 * together. Fingers go through `useDrag`, while keys and accessibility actions go through `nudge`;
 * both use `dragFrame` and end in `onChange`.
 */
export function FrameEditor(props: FrameEditorProps) {
  const { size, aspect, value, onChange, min, step, image, look, label, children } = props
  const { c } = useTheme()
  const outline = useOutline(look)
  // Zero until the first layout. The grips are drawn only once there is a width, so `useDrag`
  // never divides by an unmeasured page.
  const [page, setPage] = useState<Size>({ w: 0, h: 0 })
  const { drag, follow } = useDrag({ value, onChange, page, size, min, step })
  // The frame under the finger wins over the stored one while a drag lasts.
  const frame = drag?.frame ?? value
  // With a page 210 wide drawn over 420 points, an inset of 10 becomes 20 points. Height has its
  // own scale, taken from the measured height.
  const x = (length: number) => (length * page.w) / size.w
  const y = (length: number) => (length * page.h) / size.h
  const pointOf = (grip: Grip) => {
    const point = gripPoint(frame, grip, size)
    return { x: x(point.x), y: y(point.y) }
  }

  // Moves one side by one step, starting from the stored `value`, and reports it at once, as there
  // is no finger to wait for.
  const nudge = (side: Side, [dx, dy]: Step) => {
    const moved = dragFrame(value, side, dx, dy, { ...size, min, step })
    // A step that leaves the side where it was, as at a limit, is not reported, so nothing is
    // saved for it.
    if (moved[side] !== value[side]) onChange(moved)
  }
  // The two added digits are an alpha of about 12%, which needs the accent to be a six-digit code.
  const shade = { backgroundColor: look === 'crop' ? 'rgba(0,0,0,0.55)' : `${c.accent}1f` }
  // These are insets in points, each measured from its own edge, so `bottom` is a height and not a
  // position on the page.
  const [top, bottom] = [y(frame.top), y(frame.bottom)]
  const [left, right] = [x(frame.left), x(frame.right)]
  // The left and right shades fill only the height between the other two. Were they as tall as the
  // page, the see-through layers would overlap and darken its corners. On a page of 400 points
  // with insets of 40 and 60, they are 300 high.
  const between = { top, height: page.h - top - bottom }

  // In a right-to-left layout, "end" is the page's own left and "start" its right.
  return (
    <View style={styles.control}>
      <View
        onLayout={({ nativeEvent: { layout } }) => setPage({ w: layout.width, h: layout.height })}
        style={[
          styles.page,
          {
            aspectRatio: aspect,
            boxShadow: `0 0 0 1px ${c.rule}`,
            backgroundColor: look === 'crop' ? '#000' : light.card,
          },
        ]}
      >
        {image && (
          <Image
            source={image}
            contentFit="fill"
            accessibilityLabel="صورة الورق"
            style={StyleSheet.absoluteFill}
          />
        )}
        {page.w > 0 && (
          <>
            <View style={[styles.shade, shade, { top: 0, start: 0, end: 0, height: top }]} />
            <View style={[styles.shade, shade, { bottom: 0, start: 0, end: 0, height: bottom }]} />
            <View style={[styles.shade, shade, { ...between, end: 0, width: left }]} />
            <View style={[styles.shade, shade, { ...between, start: 0, width: right }]} />
            <View style={[styles.frame, outline, { ...between, end: left, start: right }]}>{children}</View>
            {EDGE_GRIPS.map((side) => (
              <View
                key={side}
                role="slider"
                aria-label={SIDE_NAMES[side]}
                aria-valuemin={0}
                aria-valuemax={side === 'top' || side === 'bottom' ? size.h : size.w}
                aria-valuenow={frame[side]}
                aria-valuetext={label && `${label(frame[side])} مم`}
                tabIndex={0}
                accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
                onAccessibilityAction={({ nativeEvent }) => {
                  // The slider's value is the inset, so an increment has to move the side inward
                  // for the announced number to grow, and a decrement takes the opposite step.
                  const [dx, dy] = INWARD[side]
                  nudge(side, nativeEvent.actionName === 'increment' ? [dx, dy] : [-dx, -dy])
                }}
                {...keyboard((by) => nudge(side, by))}
                {...follow(side)}
                style={[styles.grip, placeOf(pointOf(side))]}
              >
                {label ? (
                  <Pill text={label(frame[side])} isHeld={drag?.grip === side} />
                ) : (
                  <View style={side === 'top' || side === 'bottom' ? styles.level : styles.upright} />
                )}
              </View>
            ))}
            {CORNER_GRIPS.map((corner) => (
              <View
                key={corner}
                aria-hidden
                {...follow(corner)}
                style={[styles.grip, placeOf(pointOf(corner))]}
              >
                <View
                  style={[
                    styles.dot,
                    look === 'crop'
                      ? { backgroundColor: '#fff', borderColor: 'rgba(0,0,0,0.3)' }
                      : { backgroundColor: c.accent, borderColor: '#fff' },
                    drag?.grip === corner && { transform: [{ scale: 1.25 }] },
                  ]}
                />
              </View>
            ))}
            {drag && (
              <Loupe
                page={page}
                at={pointOf(drag.grip)}
                image={image}
                look={look}
                frame={{ top, bottom, left, right }}
              />
            )}
          </>
        )}
      </View>
    </View>
  )
}

/**
 * Exists only while a grip is held. The grip tells which pill or dot to highlight and where the
 * loupe looks.
 */
type Drag = { readonly grip: Grip; readonly frame: Insets }

type Dragged = Pick<FrameEditorProps, 'value' | 'onChange' | 'size' | 'min' | 'step'> & { page: Size }

/** Every move starts from where the frame was at first, so that its steps do not add up. */
function useDrag({ value, onChange, page, size, min, step }: Dragged) {
  // Optional: outside a scrolling page there is nothing to hold, and the calls below do nothing.
  const scroll = use(ScrollContext)
  const [drag, setDrag] = useState<Drag>()
  // Where the finger went down and the frame at that moment, kept unchanged for the whole drag.
  const start = useRef({ x: 0, y: 0, frame: value })
  // The latest frame, also held in a ref so that `end` reads the last move without waiting for a
  // render.
  const live = useRef(value)
  // Lets the page scroll again if the editor disappears in the middle of a drag, when `end` would
  // not be reached.
  useEffect(() => () => scroll?.hold(false), [scroll])

  // Gives the touch handlers for one grip, to be spread onto its view. All grips share the same
  // refs and state, so one drag is followed at a time.
  const follow = (grip: Grip) => ({
    onStartShouldSetResponder: () => true,
    onMoveShouldSetResponder: () => true,
    // Refuses to hand the touch to another view that asks for it, such as a scroll view. If the
    // system takes it regardless, the drag ends as if the finger had been lifted.
    onResponderTerminationRequest: () => false,
    onResponderGrant({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) {
      scroll?.hold(true)
      start.current = { x: pageX, y: pageY, frame: value }
      // Set again on each touch, so a tap without a move ends on the stored frame and reports
      // nothing.
      live.current = value
      setDrag({ grip, frame: value })
    },
    onResponderMove({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) {
      const { x, y, frame } = start.current
      // The way from points back to the page's unit: a finger that moves 42 points over a page 420
      // points wide and 210 units across has moved 21 units.
      const dx = ((pageX - x) / page.w) * size.w
      const dy = ((pageY - y) / page.h) * size.h
      live.current = dragFrame(frame, grip, dx, dy, { ...size, min, step })
      setDrag({ grip, frame: live.current })
    },
    onResponderRelease: end,
    onResponderTerminate: end,
  })
  function end() {
    scroll?.hold(false)
    // From here `value` is drawn again, so the frame springs back unless the parent takes in what
    // `onChange` reports.
    setDrag(undefined)
    const moved = live.current
    // The sides are compared by number, because a moved frame may be a new object with the same
    // insets.
    if (EDGE_GRIPS.some((side) => moved[side] !== value[side])) onChange(moved)
  }
  return { drag, follow }
}

/** A browser's keyboard moves a side the way that its arrow points. */
function keyboard(onStep: (by: Step) => void): object {
  return {
    onKeyDown(event: { key: string; preventDefault: () => void }) {
      const by = ARROW_KEYS.get(event.key)
      // Keys without a step keep what they normally do, and only the others are stopped from
      // scrolling the page.
      if (!by) return
      event.preventDefault()
      onStep(by)
    },
  }
}

/**
 * `ROOM` is half a grip, so this centres the grip on its point. A point on the page's left edge
 * gives an `end` of minus `ROOM`, which is just the padding that `control` leaves around the page.
 */
const placeOf = ({ x, y }: { x: number; y: number }) => ({ end: x - ROOM, top: y - ROOM })

/**
 * The inset written on a side's grip. While held it changes colour and grows a little.
 */
function Pill({ text, isHeld }: { text: string; isHeld: boolean }) {
  const { c } = useTheme()
  return (
    <View
      style={[
        styles.pill,
        { backgroundColor: isHeld ? c.ink : c.accent },
        isHeld && { transform: [{ scale: 1.12 }] },
      ]}
    >
      <Num bold size={11} align="center" tone={isHeld ? c.paper : c.accentInk}>
        {text}
      </Num>
    </View>
  )
}

/**
 * Shared by the two plain edge grips, which differ only in which way they lie.
 */
const bar = { borderRadius: 3, backgroundColor: '#fff' }

/**
 * Shades and frame let touches through, so nothing drawn inside the frame can take a drag from the
 * grips. A grip is a full touch target, however small the mark in its middle.
 */
const styles = StyleSheet.create({
  control: { padding: ROOM },
  page: { borderRadius: 2 },
  shade: { position: 'absolute', pointerEvents: 'none' },
  frame: { position: 'absolute', overflow: 'hidden', pointerEvents: 'none' },
  // Without it, a browser would scroll the page with the finger that moves a side.
  grip: {
    position: 'absolute',
    width: TOUCH_TARGET,
    height: TOUCH_TARGET,
    alignItems: 'center',
    justifyContent: 'center',
    touchAction: 'none',
    userSelect: 'none',
  } as ViewStyle,
  pill: {
    minWidth: 28,
    height: 20,
    paddingHorizontal: 5,
    justifyContent: 'center',
    borderWidth: 2,
    borderColor: '#fff',
    borderRadius: 10,
    boxSizing: 'content-box',
  },
  level: { ...bar, width: 28, height: 6 },
  upright: { ...bar, width: 6, height: 28 },
  dot: { width: 16, height: 16, borderRadius: 8, borderWidth: 2 },
})
