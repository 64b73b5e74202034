import { Pressable, StyleSheet } from 'react-native'

import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type TextLinkProps = { label: string; onPress: () => void; tone?: 'soft' | 'debt'; disabled?: boolean }

const COLOURS = { soft: 'inkSoft', debt: 'debt' } as const

/** A button that looks like a link, for the lesser ways out of a form. */
export function TextLink({ label, onPress, tone, disabled }: TextLinkProps) {
  const { c } = useTheme()
  const colour = c[tone ? COLOURS[tone] : 'accentFg']
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.link, pressed && styles.pressed]}
    >
      <Text bold size={13.5} tone={disabled ? c.muted : colour}>
        {label}
      </Text>
    </Pressable>
  )
}

/** The target reaches this far past the link without taking room for it. */
const REACH = 6

const styles = StyleSheet.create({
  link: {
    alignSelf: 'flex-start',
    justifyContent: 'center',
    minWidth: TOUCH_TARGET,
    minHeight: 36 + 2 * REACH,
    padding: REACH,
    margin: -REACH,
  },
  pressed: { opacity: 0.6 },
})
