/*
 * Draws a small tinted pill inside a taller pressable area, so that the touch target can be larger
 * than what is seen. The outer `Pressable` takes the press and carries the accessible name, and
 * its opacity dims the whole pill while it is pressed or disabled.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { FlatIcon, type FlatIconName } from '@/ui/icons/FlatIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type HeaderPillProps = {
  label: string
  icon?: FlatIconName
  /** Read out in place of the label, where that is short for more. */
  accessibilityLabel?: string
  onPress: () => void
  disabled?: boolean
}

/** A small link or switch in the head of a page. */
export function HeaderPill({ label, icon, accessibilityLabel = label, onPress, disabled }: HeaderPillProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.target, (pressed || disabled) && styles.pressed]}
    >
      <View style={[styles.pill, { backgroundColor: c.accentSoft }]}>
        {icon && <FlatIcon name={icon} size={16} color={c.accentFg} />}
        <Text bold size={13} tone={c.accentFg}>
          {label}
        </Text>
      </View>
    </Pressable>
  )
}

/**
 * The radius is half the pill's least height, 34 / 2 = 17, which makes its ends half circles.
 * `minWidth` keeps a very short label from shrinking it to a dot.
 */
const styles = StyleSheet.create({
  target: { minHeight: TOUCH_TARGET, justifyContent: 'center' },
  pressed: { opacity: 0.6 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minWidth: 60,
    minHeight: 34,
    paddingHorizontal: 12,
    borderRadius: 17,
  },
})
