/*
 * Draws one selectable card that keeps no state of its own: the parent passes in whether it is
 * selected and hears of presses. Colours, tick and pressed look all follow from that and from the
 * icon.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { IconTile } from '@/ui/icons/IconTile'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'

type ChoiceProps = {
  label: string
  detail: string
  icon?: FlatIconName
  selected: boolean
  onPress: () => void
}

/** One answer of several, as a card. It stands in a view whose role is "radiogroup". */
export function Choice({ label, detail, icon, selected, onPress }: ChoiceProps) {
  const { c } = useTheme()
  const colours = selected
    ? { backgroundColor: c.accentSoft, borderColor: c.accent }
    : { backgroundColor: c.card, borderColor: c.ruleSoft }
  // A card with an icon dims as a whole, selected or not. Without one, the pressed background
  // would hide the accent of a selected card, so that card shows no change.
  const pressedLook = icon ? styles.dimmed : !selected && { backgroundColor: c.cardAlt }

  // The spoken label carries the whole detail, which on the screen is cut to one line. The pressed
  // look comes last in the style list, so its background wins over the colours.
  return (
    <Pressable
      role="radio"
      aria-checked={selected}
      aria-label={`${label}: ${detail}`}
      onPress={onPress}
      style={({ pressed }) => [styles.card, colours, pressed && pressedLook]}
    >
      {icon && <IconTile name={icon} size={42} />}
      <View style={styles.words}>
        <Text bold>{label}</Text>
        <Muted size={12.5} numberOfLines={1}>
          {detail}
        </Muted>
      </View>
      {selected && <LineIcon name="check" size={20} stroke={2.6} color={c.accentFg} />}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderWidth: 1,
    borderRadius: radius,
  },
  words: { flex: 1 },
  dimmed: { opacity: 0.7 },
})
