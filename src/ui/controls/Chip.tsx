/*
 * Turns a tone into a pair of colours from the current theme, `bg` for the rounded box and `fg`
 * for its text, and falls back to the neutral pair when no tone is given.
 */
import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'

import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type Tone, toneColors } from '@/ui/theme/tones'

/** A small tinted label that tells a state. */
export function Chip({ children, tone = 'neutral' }: PropsWithChildren<{ tone?: Tone }>) {
  const { bg, fg } = toneColors(useTheme().c, tone)
  return (
    <View style={[styles.chip, { backgroundColor: bg }]}>
      <Text bold size={12} tone={fg}>
        {children}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({ chip: { borderRadius: 8, paddingHorizontal: 8, paddingVertical: 2.5 } })
