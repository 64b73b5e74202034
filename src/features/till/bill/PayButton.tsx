/*
 * Draws a pressable row with a label and, when one is given, an already formatted total at its
 * end. The look depends on hasGlass: with glass the accent comes from the backdrop's tint, and a
 * disabled button trades that tint for a plain card ground. Without glass the row's own background
 * carries the accent, and opacity shows that it is pressed or disabled.
 */
import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native'

import { GlassBackdrop, hasGlass } from '@/ui/controls/GlassBackdrop'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type PayButtonProps = {
  label?: string
  /** As it is written on the button. */
  total?: string
  disabled?: boolean
  onPress: () => void
  style?: StyleProp<ViewStyle>
}

const RADIUS = 16

/** The till's one large button: what the sale comes to, and the way on. */
export function PayButton({ label = 'الدفع', total, disabled, onPress, style }: PayButtonProps) {
  const { c } = useTheme()
  // On glass a disabled button has no accent behind it, so ink meant for the accent gives way to
  // the muted tone.
  const ink = hasGlass && disabled ? c.muted : c.accentInk
  // The caller's style follows this ground in the list, so it wins where both set the same
  // property.
  const groundOf = (pressed: boolean) =>
    hasGlass
      ? disabled && { backgroundColor: c.card }
      : [{ backgroundColor: c.accent }, pressed && styles.pressed, disabled && styles.dimmed]
  return (
    <Pressable
      role="button"
      aria-label={total ? `${label} ${total}` : label}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.button, groundOf(pressed), style]}
    >
      <GlassBackdrop radius={RADIUS} tint={disabled ? undefined : c.accent} />
      <Text
        bold
        grow
        size={18}
        tone={ink}
        numberOfLines={1}
        adjustsFontSizeToFit
        minimumFontScale={0.7}
        align={total ? 'start' : 'center'}
      >
        {label}
      </Text>
      {total && (
        <Num bold size={22} tone={ink}>
          {total}
        </Num>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 58,
    paddingHorizontal: 20,
    borderRadius: RADIUS,
  },
  pressed: { opacity: 0.85 },
  dimmed: { opacity: 0.45 },
})
