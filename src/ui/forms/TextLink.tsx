import { Pressable, StyleSheet } from 'react-native'

import { FlatIcon, type FlatIconName } from '@/ui/icons/FlatIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type TextLinkProps = {
  label: string
  onPress: () => void
  icon?: FlatIconName
  tone?: 'soft' | 'debt'
  disabled?: boolean
  /** Where the label alone does not tell what is meant. */
  accessibilityLabel?: string
}

const COLOURS = { soft: 'inkSoft', debt: 'debt' } as const

/** A button that looks like a link, for the lesser ways out of a form. */
export function TextLink({
  label,
  onPress,
  icon,
  tone,
  disabled,
  accessibilityLabel = label,
}: TextLinkProps) {
  const { c } = useTheme()
  const colour = disabled ? c.muted : c[tone ? COLOURS[tone] : 'accentFg']
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.link, pressed && styles.pressed]}
    >
      {icon && <FlatIcon name={icon} size={18} color={colour} />}
      <Text bold size={13.5} tone={colour}>
        {label}
      </Text>
    </Pressable>
  )
}

/** The target reaches this far past the link without taking room for it. */
const REACH = 6

const styles = StyleSheet.create({
  link: {
    flexDirection: 'row',
    gap: 6,
    alignSelf: 'flex-start',
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: TOUCH_TARGET,
    minHeight: 36 + 2 * REACH,
    padding: REACH,
    margin: -REACH,
  },
  pressed: { opacity: 0.6 },
})
