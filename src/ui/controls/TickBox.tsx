import { StyleSheet, View } from 'react-native'

import { LineIcon } from '@/ui/icons/LineIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** The square of a row that is a checkbox. The row takes the press and tells the state. */
export function TickBox({ on, size = 22 }: { on: boolean; size?: number }) {
  const { c } = useTheme()
  const look = on ? { backgroundColor: c.accent } : { borderWidth: 1.5, borderColor: c.muted }
  return (
    <View style={[styles.box, { width: size, height: size }, look]}>
      {on && <LineIcon name="check" size={size - 7} stroke={3} color={c.accentInk} />}
    </View>
  )
}

const styles = StyleSheet.create({ box: { alignItems: 'center', justifyContent: 'center', borderRadius: 6 } })
