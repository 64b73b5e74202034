import { StyleSheet, View } from 'react-native'

import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** Something to know about the figures beside it. It stops nobody. */
export function Caution({ children }: { children: string }) {
  const { c } = useTheme()
  return (
    <View style={[styles.box, { backgroundColor: c.warnSoft }]}>
      <Text size={12.5} tone={c.warn}>
        {children}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({ box: { paddingHorizontal: 12, paddingVertical: 8, borderRadius: 10 } })
