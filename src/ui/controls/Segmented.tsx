/*
 * Shows options with one of them chosen and reports presses, while the choice itself stays with
 * the caller: a new one appears once it comes back as `value`. The number of options decides the
 * form, either `Segment`s sharing a track or `Pill`s in a sideways scroller. Both take
 * `OptionProps`, so one mapping builds either. `useChosenInView` receives the chosen key and the
 * pills' layout handlers, and its `scroller` props go to the scroll view.
 */
import { type LayoutChangeEvent, Pressable, ScrollView, StyleSheet, View } from 'react-native'

import { haptic } from '@/ui/motion/haptic'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { chosenState } from './chosenState'
import { GlassBackdrop, hasGlass } from './GlassBackdrop'
import { useChosenInView } from './useChosenInView'

/**
 * Options are compared with `===` but keyed by `String(value)`, so their values must also differ
 * as strings: 1 and '1' would clash.
 */
export type SegmentedProps<Value> = {
  options: readonly { readonly value: Value; readonly label: string }[]
  value: Value
  /** Also called for the option that is chosen already. */
  onChange: (value: Value) => void
  /** It shows the choice and cannot change it. */
  readOnly?: boolean
}

type OptionProps = {
  label: string
  isChosen: boolean
  disabled?: boolean
  onPress: () => void
  onLayout?: (event: LayoutChangeEvent) => void
}

/** More of them are pills, which scroll from edge to edge. */
export const MOST_ON_A_TRACK = 4
/**
 * Used sideways on the track but up and down on each segment's target, so the rim there can be
 * pressed too.
 */
const TRACK_PADDING = 3

/** One choice among a few: equal segments on a track, or pills that scroll when they are many. */
export function Segmented<Value>({ options, value, onChange, readOnly }: SegmentedProps<Value>) {
  const { c } = useTheme()
  // A hook has to run on every render, so it is called for a track as well, where its results go
  // unused.
  const { scroller, placeOf } = useChosenInView(String(value))
  const fitsTrack = options.length <= MOST_ON_A_TRACK
  const Option = fitsTrack ? Segment : Pill

  const choices = options.map((option) => (
    <Option
      key={String(option.value)}
      label={option.label}
      isChosen={option.value === value}
      disabled={readOnly}
      onLayout={fitsTrack ? undefined : placeOf(String(option.value))}
      onPress={() => {
        // The haptic marks a real change only, though `onChange` is called either way.
        if (option.value !== value) haptic.toggle()
        onChange(option.value)
      }}
    />
  ))

  if (fitsTrack) return <View style={[styles.track, { backgroundColor: c.paperAlt }]}>{choices}</View>
  // A pill reacts to the first tap even while the keyboard is open, and the keyboard stays.
  return (
    <ScrollView
      {...scroller}
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="always"
      style={styles.scroller}
      contentContainerStyle={styles.pills}
    >
      {choices}
    </ScrollView>
  )
}

/**
 * The chosen segment is raised by glass, or by a card fill and shadow where there is none. A
 * disabled control dims only the others, so the choice stays readable.
 */
function Segment({ label, isChosen, disabled, onPress }: OptionProps) {
  const { c, cardShadow } = useTheme()
  const raised = isChosen && !hasGlass && { backgroundColor: c.card, boxShadow: cardShadow }
  return (
    <Pressable
      role="button"
      {...chosenState(isChosen)}
      disabled={disabled}
      onPress={onPress}
      style={[styles.segmentTarget, disabled && !isChosen && styles.dimmed]}
    >
      {({ pressed }) => (
        <View style={[styles.segment, raised, pressed && !isChosen && styles.pressedSegment]}>
          {isChosen && <GlassBackdrop radius={9} />}
          <Text bold size={13} align="center" numberOfLines={1} tone={isChosen ? c.ink : c.muted}>
            {label}
          </Text>
        </View>
      )}
    </Pressable>
  )
}

/**
 * Unlike segments, all pills lie on glass where there is any, and a tint marks the chosen one. The
 * fill and the pressed fade belong to the plain look.
 */
function Pill({ label, isChosen, disabled, onPress, onLayout }: OptionProps) {
  const { c } = useTheme()
  const ground = { backgroundColor: isChosen ? c.accent : c.paperAlt }
  return (
    <Pressable
      role="button"
      {...chosenState(isChosen)}
      disabled={disabled}
      onPress={onPress}
      onLayout={onLayout}
      style={({ pressed }) => [
        styles.pill,
        !hasGlass && [ground, pressed && styles.pressedPill],
        disabled && !isChosen && styles.dimmed,
      ]}
    >
      <GlassBackdrop radius={TOUCH_TARGET} tint={isChosen ? c.accent : undefined} />
      <Text bold size={14} tone={isChosen ? c.accentInk : c.inkSoft}>
        {label}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  track: { flexDirection: 'row', gap: 3, paddingHorizontal: TRACK_PADDING, borderRadius: 12 },
  // The track's upper and lower rim belong to the target, which makes it as tall as a thumb needs.
  segmentTarget: { flex: 1, paddingVertical: TRACK_PADDING },
  segment: { borderRadius: 9, paddingVertical: 8, paddingHorizontal: 6 },
  pressedSegment: { opacity: 0.6 },
  scroller: { flexGrow: 0, flexShrink: 0 },
  pills: { gap: 8, paddingHorizontal: 16, paddingVertical: 10 },
  pill: {
    justifyContent: 'center',
    minHeight: TOUCH_TARGET,
    paddingHorizontal: 16,
    borderRadius: TOUCH_TARGET,
  },
  pressedPill: { opacity: 0.7 },
  dimmed: { opacity: 0.45 },
})
