import type { ReactNode } from 'react'
import { ActivityIndicator, StyleSheet } from 'react-native'

import { PressScale } from '@/ui/motion/SpringPressable'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { GlassBackdrop, hasGlass } from './GlassBackdrop'

export type PillColours = { readonly ground: string; readonly ink: string; readonly border: string }

type PillButtonProps = {
  label: string
  onPress: () => void
  /** The accent without one. Colours of its own stay as given, also where there is glass. */
  tone?: 'accent' | 'plain' | PillColours
  /** Stands before the label; the spinner takes its place. */
  mark?: ReactNode
  busy?: boolean
  disabled?: boolean
  height?: number
}

export const PILL_HEIGHT = 54

/** The large round button of the pages that lead into the app. */
export function PillButton(props: PillButtonProps) {
  const { label, onPress, tone = 'accent', mark, busy, disabled, height = PILL_HEIGHT } = props
  const { c } = useTheme()
  const ofTheme = {
    accent: { ground: c.accent, ink: c.accentInk, border: c.accent },
    plain: { ground: c.card, ink: c.ink, border: c.rule },
  }
  const { ground, ink, border } = typeof tone === 'string' ? ofTheme[tone] : tone
  const isOnGlass = hasGlass && typeof tone === 'string'

  return (
    <PressScale
      aria-label={label}
      aria-busy={busy}
      disabled={disabled || busy}
      onPress={onPress}
      style={[
        styles.pill,
        { minHeight: height, borderRadius: height / 2 },
        !isOnGlass && { backgroundColor: ground, borderColor: border, borderWidth: StyleSheet.hairlineWidth },
        disabled && !busy && styles.dimmed,
      ]}
    >
      {isOnGlass && <GlassBackdrop radius={height / 2} tint={tone === 'accent' ? ground : undefined} />}
      {busy ? <ActivityIndicator aria-hidden color={ink} /> : mark}
      <Text bold size={16} align="center" tone={ink} style={styles.label}>
        {label}
      </Text>
    </PressScale>
  )
}

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
    paddingHorizontal: 20,
    // For a label of two lines.
    paddingVertical: 10,
  },
  label: { flexShrink: 1 },
  dimmed: { opacity: 0.5 },
})
