import { ActivityIndicator, StyleSheet, View } from 'react-native'

import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** Shown for as long as picked files are made ready and sent. */
export function WorkingLine() {
  const { c } = useTheme()
  return (
    <View role="status" style={styles.line}>
      <ActivityIndicator aria-hidden size="small" color={c.accent} />
      <Muted>جارٍ تجهيز المرفق ورفعه…</Muted>
    </View>
  )
}

const styles = StyleSheet.create({ line: { flexDirection: 'row', alignItems: 'center', gap: 8 } })
