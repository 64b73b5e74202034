import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { FormScroll } from '@/ui/keyboard/FormScroll'

/** One column as tall as the page and never wider than a phone. Under a header it needs no room at its top. */
export function ColumnScroll({ children, underHeader }: PropsWithChildren<{ underHeader?: boolean }>) {
  const { top, bottom } = useSafeAreaInsets()
  const room = { paddingTop: underHeader ? 0 : top + 12, paddingBottom: bottom + 16 }
  return (
    <FormScroll showsVerticalScrollIndicator={false} contentContainerStyle={[styles.page, room]}>
      <View style={styles.column}>{children}</View>
    </FormScroll>
  )
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, alignItems: 'center', paddingHorizontal: 16 },
  column: { flexGrow: 1, width: '100%', maxWidth: 420 },
})
