import { ActivityIndicator, StyleSheet } from 'react-native'

import { useTheme } from '@/ui/theme/ThemeProvider'

/** Fills the room of something that has not loaded yet. */
export function Loading() {
  const { c } = useTheme()
  return <ActivityIndicator aria-label="جارٍ التحميل" color={c.accent} style={styles.centred} />
}

const styles = StyleSheet.create({ centred: { flexGrow: 1, padding: 48 } })
