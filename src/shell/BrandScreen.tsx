/*
 * Draws the app's mark above its name in the middle of an otherwise empty page.
 */
import { StyleSheet, Text, View } from 'react-native'

import { AppMark } from '@/ui/brand/AppMark'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { font, leading } from '@/ui/theme/tokens'

/** The brand on the splash's colours. */
export function BrandScreen() {
  // Both colours come from the theme at each render, so a `ThemeProvider` must stand above; the
  // styles below hold only what no theme changes.
  const { c } = useTheme()
  return (
    <View role="main" style={[styles.page, { backgroundColor: c.paper }]}>
      <AppMark size={100} />
      <Text role="heading" aria-level={1} style={[styles.name, { color: c.ink }]}>
        سابرل
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 12 },
  name: { fontFamily: font.bold, fontSize: 32, lineHeight: leading(32) },
})
