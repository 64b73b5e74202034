import { StyleSheet, View } from 'react-native'

import { bytesParts } from '@/core/attachments/fileTypes'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** The size of a file: the figure in its own face, and the unit beside it. */
export function Bytes({ n, size = 11, tone }: { n: number; size?: number; tone?: string }) {
  const { c } = useTheme()
  const { figure, unit } = bytesParts(n)
  const look = { size, tone: tone ?? c.muted }
  return (
    <View style={styles.line}>
      <Num {...look}>{figure}</Num>
      <Text {...look}>{unit}</Text>
    </View>
  )
}

const styles = StyleSheet.create({ line: { flexDirection: 'row', alignItems: 'baseline', gap: 3 } })
