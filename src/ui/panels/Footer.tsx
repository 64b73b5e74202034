/*
 * Draws a centred, bold label with a forward arrow as one button. The label is both what is seen
 * and what a screen reader says, and pressing calls `onPress` with nothing passed on.
 */
import { Pressable, StyleSheet } from 'react-native'

import { LineIcon } from '@/ui/icons/LineIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** The last row of a panel, which leads to the whole list. */
export function Footer({ label, onPress }: { label: string; onPress: () => void }) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        { borderColor: c.ruleSoft },
        pressed && { backgroundColor: c.cardAlt },
      ]}
    >
      <Text bold size={13.5} tone={c.accentFg}>
        {label}
      </Text>
      <LineIcon name="forward" size={14} stroke={2.6} color={c.accentFg} />
    </Pressable>
  )
}

/**
 * The height is a minimum, so larger text can stretch the row.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    minHeight: 48,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
})
