/*
 * Gives a `View` the theme's card look and passes its other props through.
 */
import { StyleSheet, View, type ViewProps } from 'react-native'

import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'

export function Card({ style, ...rest }: ViewProps) {
  const { c, cardShadow } = useTheme()
  const colours = { backgroundColor: c.card, borderColor: c.ruleSoft, boxShadow: cardShadow }
  // The caller's `style` comes last, so it can replace the padding or border colour.
  return <View {...rest} style={[styles.card, colours, style]} />
}

const styles = StyleSheet.create({
  card: { borderWidth: StyleSheet.hairlineWidth, borderRadius: radius, padding: 16 },
})
