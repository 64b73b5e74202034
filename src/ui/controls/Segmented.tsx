import { Pressable, ScrollView, StyleSheet, View } from 'react-native'

import { haptic } from '@/ui/motion/haptic'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { chosenState } from './chosenState'
import { GlassBackdrop, hasGlass } from './GlassBackdrop'

type SegmentedProps<Value> = {
  options: readonly { readonly value: Value; readonly label: string }[]
  value: Value
  /** Also called for the option that is chosen already. */
  onChange: (value: Value) => void
}

type OptionProps = { label: string; isChosen: boolean; onPress: () => void }

const MOST_ON_A_TRACK = 4
const TRACK_PADDING = 3

/** One choice among a few: equal segments on a track, or pills that scroll when they are many. */
export function Segmented<Value>({ options, value, onChange }: SegmentedProps<Value>) {
  const { c } = useTheme()
  const fitsTrack = options.length <= MOST_ON_A_TRACK
  const Option = fitsTrack ? Segment : Pill

  const choices = options.map((option) => (
    <Option
      key={String(option.value)}
      label={option.label}
      isChosen={option.value === value}
      onPress={() => {
        if (option.value !== value) haptic.toggle()
        onChange(option.value)
      }}
    />
  ))

  if (fitsTrack) return <View style={[styles.track, { backgroundColor: c.paperAlt }]}>{choices}</View>
  return (
    <ScrollView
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

function Segment({ label, isChosen, onPress }: OptionProps) {
  const { c, cardShadow } = useTheme()
  const raised = isChosen && !hasGlass && { backgroundColor: c.card, boxShadow: cardShadow }
  return (
    <Pressable role="button" {...chosenState(isChosen)} onPress={onPress} style={styles.segmentTarget}>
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

function Pill({ label, isChosen, onPress }: OptionProps) {
  const { c } = useTheme()
  const ground = { backgroundColor: isChosen ? c.accent : c.paperAlt }
  return (
    <Pressable
      role="button"
      {...chosenState(isChosen)}
      onPress={onPress}
      style={({ pressed }) => [styles.pill, !hasGlass && [ground, pressed && styles.pressedPill]]}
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
})
