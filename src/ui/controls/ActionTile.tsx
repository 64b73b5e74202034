import { StyleSheet } from 'react-native'

import { FlatIcon, type FlatIconName } from '@/ui/icons/FlatIcon'
import { SpringPressable } from '@/ui/motion/SpringPressable'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type ActionTileProps = {
  icon: FlatIconName
  label: string
  onPress: () => void
  /** The one that matters most among its neighbours, filled with the accent. */
  strong?: boolean
  /** Low, with its words beside the icon: for a tile that stands alone. */
  wide?: boolean
}

/** Something to do with what is on the page. Tiles in a row share its width. */
export function ActionTile({ icon, label, onPress, strong, wide }: ActionTileProps) {
  const { c, cardShadow } = useTheme()
  const fill = strong
    ? { backgroundColor: c.accent, borderColor: c.accent }
    : { backgroundColor: c.card, borderColor: c.ruleSoft, boxShadow: cardShadow }
  const pressedFill = strong ? styles.dimmed : { backgroundColor: c.cardAlt }
  return (
    <SpringPressable
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [styles.tile, wide && styles.wide, fill, pressed && pressedFill]}
    >
      <FlatIcon name={icon} size={26} color={strong ? c.accentInk : c.accentFg} />
      <Text bold size={13} align="center" numberOfLines={2} tone={strong ? c.accentInk : c.inkSoft}>
        {label}
      </Text>
    </SpringPressable>
  )
}

const styles = StyleSheet.create({
  tile: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    minHeight: 76,
    paddingVertical: 8,
    paddingHorizontal: 4,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 16,
  },
  wide: { flexDirection: 'row', gap: 10, minHeight: 54 },
  dimmed: { opacity: 0.85 },
})
