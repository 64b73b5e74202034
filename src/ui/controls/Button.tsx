/*
 * Draws a labelled button whose variant picks its colours and what happens before `onPress`.
 * `COLOURS` holds palette keys, which are looked up in the current theme at render. Where there is
 * glass, a variant with a ground lies on `GlassBackdrop` and `lookOf` leaves out the plain fill;
 * elsewhere `lookOf` paints the ground itself.
 */
import type { ReactNode } from 'react'
import {
  ActivityIndicator,
  Keyboard,
  Pressable,
  type StyleProp,
  StyleSheet,
  type ViewStyle,
} from 'react-native'

import { haptic } from '@/ui/motion/haptic'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Palette } from '@/ui/theme/tokens'
import { GlassBackdrop, hasGlass } from './GlassBackdrop'

export type ButtonVariant = 'primary' | 'soft' | 'secondary' | 'ghost' | 'danger'

type ButtonProps = {
  /** The label, which is also what is read out. */
  children: string
  onPress: () => void
  variant?: ButtonVariant
  busy?: boolean
  disabled?: boolean
  icon?: ReactNode
  style?: StyleProp<ViewStyle>
}

/**
 * A `null` ground means no fill and no glass either. The `Record` type makes a new variant fail to
 * compile until it has its colours.
 */
const COLOURS: Record<ButtonVariant, { ground: keyof Palette | null; ink: keyof Palette }> = {
  primary: { ground: 'accent', ink: 'accentInk' },
  soft: { ground: 'accentSoft', ink: 'accentFg' },
  secondary: { ground: 'paperAlt', ink: 'ink' },
  ghost: { ground: null, ink: 'inkSoft' },
  danger: { ground: 'debtSoft', ink: 'debt' },
}

const RADIUS = 12

export function Button({ children, onPress, variant = 'primary', busy, disabled, icon, style }: ButtonProps) {
  const { c } = useTheme()
  const { ground, ink } = COLOURS[variant]
  const isOff = Boolean(disabled || busy)
  const isOnGlass = hasGlass && ground !== null
  // Glass is not dimmed when the button is off, so muted ink and a card-coloured ground show it
  // instead.
  const labelColour = isOnGlass && isOff ? c.muted : c[ink]

  const lookOf = (pressed: boolean): StyleProp<ViewStyle> => {
    if (isOnGlass) return isOff && { backgroundColor: c.card }
    // A ground of `null` is skipped as a style, which leaves a ghost button with only the dimming.
    return [ground && { backgroundColor: c[ground] }, (pressed || isOff) && styles.dimmed]
  }

  // The caller's action comes last: a danger press closes the keyboard, gives the haptic and then
  // acts, while a soft one acts straight away.
  const press = () => {
    // These two finish a form. The others serve it, and leave the keyboard where it is.
    if (variant === 'primary' || variant === 'danger') Keyboard.dismiss()
    if (variant === 'danger') haptic.destructive()
    onPress()
  }

  // The caller's `style` stands last and so overrides the button's own. The spinner replaces icon
  // and label, but the accessible name stays.
  return (
    <Pressable
      role="button"
      aria-label={children}
      aria-busy={busy}
      disabled={isOff}
      onPress={press}
      style={({ pressed }) => [styles.button, lookOf(pressed), style]}
    >
      {isOnGlass && (
        <GlassBackdrop radius={RADIUS} tint={variant === 'primary' && !isOff ? c.accent : undefined} />
      )}
      {busy ? (
        <ActivityIndicator aria-hidden color={labelColour} />
      ) : (
        <>
          {icon}
          <Text bold align="center" tone={labelColour} style={styles.label}>
            {children}
          </Text>
        </>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: 46,
    paddingHorizontal: 16,
    // For a label of two lines.
    paddingVertical: 8,
    borderRadius: RADIUS,
  },
  label: { flexShrink: 1 },
  dimmed: { opacity: 0.55 },
})
