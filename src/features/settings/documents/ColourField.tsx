/** Any colour at all: a square for saturation and brightness, a strip for the hue, and the code to type. */
import { use, useEffect, useId, useRef, useState } from 'react'
import { type GestureResponderEvent, type LayoutChangeEvent, StyleSheet, View } from 'react-native'
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg'

import { clamp } from '@/core/values/numbers'
import { toLatinDigits } from '@/core/values/typedNumbers'
import { readableFill, readableOnPaper } from '@/features/print/kit/ink'
import { figureFieldStyle, Input } from '@/ui/forms/Input'
import { ScrollContext } from '@/ui/keyboard/ScrollContext'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { followHex, type Hsv, hexToHsv, hsvToHex, parseHex } from './colours'

type ColourFieldProps = {
  /** A colour code. */
  value: string
  /** Told once a finger is lifted, not while it moves. */
  onChange: (code: string) => void
}

/**
 * Stands in when the stored code can't be read. The hue is in degrees, the other two are shares
 * from 0 to 1.
 */
const FIRST: Hsv = { h: 221, s: 0.84, v: 0.92 }

/**
 * Red stands at both ends because 0 and 360 degrees are the same hue. The seven stops lie 60
 * degrees apart, which makes the strip agree with `x * 360`.
 */
const RAINBOW = ['#ff0000', '#ffff00', '#00ff00', '#00ffff', '#0000ff', '#ff00ff', '#ff0000']

export function ColourField({ value, onChange }: ColourFieldProps) {
  const { c } = useTheme()
  const { colour, current, set } = useColour(value)
  // Holds the text only while somebody types. When undefined, the field shows the code of the
  // current colour.
  const [typed, setTyped] = useState<string>()
  const code = hsvToHex(colour)
  const pureHue = hsvToHex({ h: colour.h, s: 1, v: 1 })

  // Reads the ref, because `colour` is still that of the last render. A gesture that ends on the
  // stored colour reports nothing, so nothing is saved.
  const report = () => {
    const next = hsvToHex(current.current)
    if (next !== value.toLowerCase()) onChange(next)
  }
  // Changes only what is shown; `report` tells the parent later. Half-typed text is dropped, or it
  // would go on hiding the new code.
  const move = (next: Partial<Hsv>) => {
    setTyped(undefined)
    set({ ...current.current, ...next })
  }
  // A key press has no finger to lift, so it reports at once. Hue goes round in steps of 10: from
  // 355 up, (355 + 10 + 360) % 360 is 5, and from 5 down it is 355. Brightness stops at 0 and 1.
  const step = (next: Partial<Hsv>) => {
    move(next)
    report()
  }
  // Text that is not yet a colour is ignored. The current colour goes into `followHex` as well,
  // since the code of a grey has no hue of its own.
  const read = (text: string, allowsShort?: boolean) => {
    const found = parseHex(toLatinDigits(text), allowsShort)
    if (!found) return
    set(followHex(current.current, found))
    if (found !== value.toLowerCase()) onChange(found)
  }

  return (
    <View style={styles.field}>
      <View style={styles.head}>
        <Text bold size={13} grow>
          أي لون
        </Text>
        <View style={[styles.dot, { backgroundColor: code, borderColor: c.rule }]} />
        <Input
          aria-label="رمز اللون"
          value={typed ?? code.toUpperCase()}
          placeholder="#2563EB"
          maxLength={7}
          autoCapitalize="characters"
          autoCorrect={false}
          spellCheck={false}
          onChangeText={(text) => {
            setTyped(text)
            read(text)
          }}
          onBlur={() => {
            // Short codes count only now: while typing, three digits may be the start of six.
            // Clearing the text afterwards brings back the real code in place of an unfinished
            // one.
            if (typed !== undefined) read(typed, true)
            setTyped(undefined)
          }}
          style={[figureFieldStyle, styles.code]}
        />
      </View>
      <DragArea
        label="درجة السطوع والتشبّع"
        said={code.toUpperCase()}
        height={184}
        at={{ x: colour.s, y: 1 - colour.v }}
        fill={code}
        onMove={({ x, y }) => move({ s: x, v: 1 - y })}
        onEnd={report}
        onStep={(by) => step({ v: clamp(current.current.v + by * 0.05, 0, 1) })}
      >
        <Gradients hue={pureHue} />
      </DragArea>
      <DragArea
        label="درجة اللون"
        said={code.toUpperCase()}
        height={28}
        reach={10}
        at={{ x: colour.h / 360, y: 0.5 }}
        fill={pureHue}
        onMove={({ x }) => move({ h: x * 360 })}
        onEnd={report}
        onStep={(by) => step({ h: (current.current.h + by * 10 + 360) % 360 })}
      >
        <Rainbow />
      </DragArea>
      <LegibilityNote code={code} />
    </View>
  )
}

/** Follows a colour that is picked elsewhere. `current` is what gestures read: a redraw may still be on its way. */
function useColour(value: string) {
  const [colour, setColour] = useState(() => hexToHsv(value) ?? FIRST)
  const current = useRef(colour)
  // The ref is written first, so that `report`, called in the same event, already finds the new
  // colour.
  const set = (next: Hsv) => {
    current.current = next
    setColour(next)
  }
  useEffect(() => {
    // A colour reported from here comes back as `value`. It must not be read again: a drag down to
    // black gives #000000, from which the hue could not be recovered.
    if (value.toLowerCase() === hsvToHex(current.current)) return
    current.current = followHex(current.current, value)
    setColour(current.current)
  }, [value])
  return { colour, current, set }
}

type Place = { readonly x: number; readonly y: number }

type DragAreaProps = {
  label: string
  /** The value that is read out. */
  said: string
  height: number
  /** So far it can be touched above and below what is drawn. */
  reach?: number
  /** The marker's place, in shares of the width and the height from the upper left corner. */
  at: Place
  fill: string
  onMove: (place: Place) => void
  onEnd: () => void
  onStep: (by: 1 | -1) => void
  children: React.ReactNode
}

/** Follows a finger to its own edges, also when that has left it. It runs left to right, as colours do. */
function DragArea(props: DragAreaProps) {
  // `reach` also tells the two areas apart for screen readers: with one, the value read is the
  // share across, without one the share upwards. Hue 221 reads as 61, and a brightness of 0.92 as
  // 92.
  const { label, said, height, reach = 0, at, fill, onMove, onEnd, onStep, children } = props
  const { c } = useTheme()
  const scroll = use(ScrollContext)
  const [width, setWidth] = useState(0)
  const start = useRef({ x: 0, y: 0, pageX: 0, pageY: 0 })
  // If the area goes away in the middle of a drag, no release arrives, and the page would stay
  // unable to scroll.
  useEffect(() => () => scroll?.hold(false), [scroll])

  // Adds the distance the finger has gone on the page to where it first touched. At a width of
  // 300, a touch at 60 that moves 90 to the right gives 150 / 300 = 0.5; past the edge it stays at
  // 0 or 1. Before the first layout the width is 0 and can't be divided by.
  const follow = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) => {
    if (width === 0) return
    const { x, y, ...from } = start.current
    onMove({
      x: clamp((x + pageX - from.pageX) / width, 0, 1),
      y: clamp((y + pageY - from.pageY) / height, 0, 1),
    })
  }
  // The touch is measured from the padded area, so `reach` is taken off to count from the
  // drawing's own top. `start` must be set before `follow`, which then moves the marker there even
  // for a mere tap.
  const begin = (event: GestureResponderEvent) => {
    const { locationX, locationY, pageX, pageY } = event.nativeEvent
    scroll?.hold(true)
    start.current = { x: locationX, y: locationY - reach, pageX, pageY }
    follow(event)
  }
  // Runs also when the gesture is taken away, so what was chosen up to then is still reported.
  const end = () => {
    scroll?.hold(false)
    onEnd()
  }
  // Other keys pass through untouched, so Tab still leaves the slider. For the arrows, the default
  // is prevented, or a browser would scroll the page too.
  const byKey = (event: { key: string; preventDefault: () => void }) => {
    const by = KEYS.get(event.key)
    if (!by) return
    event.preventDefault()
    onStep(by)
  }

  return (
    <View
      role="slider"
      aria-label={label}
      aria-valuetext={said}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(100 * (reach ? at.x : 1 - at.y))}
      tabIndex={0}
      accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
      onAccessibilityAction={({ nativeEvent }) => onStep(nativeEvent.actionName === 'increment' ? 1 : -1)}
      {...{ onKeyDown: byKey }}
      onLayout={({ nativeEvent }: LayoutChangeEvent) => setWidth(nativeEvent.layout.width)}
      onStartShouldSetResponder={() => true}
      onMoveShouldSetResponder={() => true}
      onResponderTerminationRequest={() => false}
      onResponderGrant={begin}
      onResponderMove={follow}
      onResponderRelease={(event) => {
        // The finger may have moved since the last event, so its final place is taken before `end`
        // reports.
        follow(event)
        end()
      }}
      onResponderTerminate={end}
      style={[styles.area, { paddingVertical: reach, marginVertical: -reach }]}
    >
      <View style={[styles.drawn, { height, borderColor: c.rule }]}>{children}</View>
      <View
        style={[
          styles.marker,
          {
            backgroundColor: fill,
            top: reach + at.y * height - MARKER / 2,
            // Measured from the end of a right-to-left line, which is its left.
            end: at.x * width - MARKER / 2,
          },
        ]}
      />
    </View>
  )
}

const KEYS = new Map<string, 1 | -1>([
  ['ArrowUp', 1],
  ['ArrowRight', 1],
  ['ArrowDown', -1],
  ['ArrowLeft', -1],
])

/**
 * React's ids may hold signs that don't suit a `url(#…)` reference. Each drawing needs its own id,
 * or two on one page would share a gradient.
 */
const idOf = (id: string) => `colour${id.replace(/[^A-Za-z0-9]/g, '')}`

/**
 * Three layers: the pure hue, white fading out to the right, black growing downwards. This makes x
 * the saturation and 1 - y the brightness. With red, the middle comes out near (128, 64, 64),
 * which is a half of each. Black has to lie on top, or the lower edge would not be black.
 */
function Gradients({ hue }: { hue: string }) {
  const id = idOf(useId())
  return (
    <Svg width="100%" height="100%">
      <Defs>
        <LinearGradient id={`${id}white`} x1={0} y1={0} x2={1} y2={0}>
          <Stop offset={0} stopColor="#ffffff" stopOpacity={1} />
          <Stop offset={1} stopColor="#ffffff" stopOpacity={0} />
        </LinearGradient>
        <LinearGradient id={`${id}black`} x1={0} y1={0} x2={0} y2={1}>
          <Stop offset={0} stopColor="#000000" stopOpacity={0} />
          <Stop offset={1} stopColor="#000000" stopOpacity={1} />
        </LinearGradient>
      </Defs>
      {[hue, `url(#${id}white)`, `url(#${id}black)`].map((fill) => (
        <Rect key={fill} width="100%" height="100%" fill={fill} />
      ))}
    </Svg>
  )
}

function Rainbow() {
  const id = idOf(useId())
  return (
    <Svg width="100%" height="100%">
      <Defs>
        <LinearGradient id={id} x1={0} y1={0} x2={1} y2={0}>
          {RAINBOW.map((stop, at) => (
            <Stop key={String(at)} offset={at / (RAINBOW.length - 1)} stopColor={stop} />
          ))}
        </LinearGradient>
      </Defs>
      <Rect width="100%" height="100%" fill={`url(#${id})`} />
    </Svg>
  )
}

/** Tells where the paper will not show the colour as it looks here. */
function LegibilityNote({ code }: { code: string }) {
  // Nothing is said of a colour that can be read as it is. Otherwise the note depends on whether
  // the darkened colour can be: if so it prints darker, if not, text in it prints black.
  if (readableOnPaper(code)) return null
  return (
    <Muted size={12}>
      {readableOnPaper(readableFill(code))
        ? 'يُطبع أغمق قليلًا من هذا حتى يُقرأ على الورق الأبيض.'
        : 'لون فاتح: يبقى للخلفيات، وتُطبع النصوص التي بلونه بالأسود حتى تُقرأ.'}
    </Muted>
  )
}

/**
 * Half of it is taken off the marker's position, so its centre sits on the place and it hangs 13
 * over at the edges.
 */
const MARKER = 26

/**
 * The drawing and the marker take no touches, so a touch is measured from the area itself, as
 * `begin` expects.
 */
const styles = StyleSheet.create({
  field: { gap: 14 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  dot: { width: 26, height: 26, borderRadius: 13, borderWidth: StyleSheet.hairlineWidth },
  code: { width: 112, writingDirection: 'ltr' },
  area: { alignSelf: 'stretch' },
  drawn: {
    borderRadius: 14,
    borderWidth: StyleSheet.hairlineWidth,
    overflow: 'hidden',
    pointerEvents: 'none',
  },
  marker: {
    position: 'absolute',
    width: MARKER,
    height: MARKER,
    borderRadius: MARKER / 2,
    borderWidth: 3,
    borderColor: '#ffffff',
    boxShadow: '0 1px 4px rgba(0,0,0,0.35)',
    pointerEvents: 'none',
  },
})
