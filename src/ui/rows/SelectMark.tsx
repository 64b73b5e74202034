/*
 * Draws a circle that is filled and ticked when on, and an empty ring when off. It keeps no state:
 * the caller passes `on`.
 */
import { StyleSheet, View } from 'react-native'

import { LineIcon } from '@/ui/icons/LineIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** The ring or tick of a row that can be selected. */
export function SelectMark({ on, size = 24 }: { on: boolean; size?: number }) {
  const { c } = useTheme()
  const look = on ? { backgroundColor: c.accent } : { borderWidth: 2, borderColor: c.muted }
  // Both looks keep the same outer size. At 24 the radius is 12 and the tick 15, rounded from
  // 14.88.
  return (
    <View style={[styles.centred, { width: size, height: size, borderRadius: size / 2 }, look]}>
      {on && <LineIcon name="check" size={Math.round(size * 0.62)} stroke={3} color={c.accentInk} />}
    </View>
  )
}

const styles = StyleSheet.create({ centred: { alignItems: 'center', justifyContent: 'center' } })
