import { StyleSheet, View } from 'react-native'

import { Text, type TextAlign } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** Why a form was not saved, shown above its buttons. Without a text it takes no room. */
export function RefusalNote({ text, align }: { text: string | null | undefined; align?: TextAlign }) {
  const { c } = useTheme()
  if (!text) return null
  return (
    <View role="alert" aria-live="assertive" style={[styles.note, { backgroundColor: c.debtSoft }]}>
      <Text bold size={12.5} align={align} tone={c.debt}>
        {text}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({ note: { paddingHorizontal: 12, paddingVertical: 10, borderRadius: 10 } })
