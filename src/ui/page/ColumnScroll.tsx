import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { FormScroll } from '@/ui/keyboard/FormScroll'

type ColumnScrollProps = PropsWithChildren<{
  /** It then needs no room at its top. */
  underHeader?: boolean
  /** It may hold nothing that takes the focus, and is scrolled by the arrow keys itself. */
  onlyText?: boolean
}>

/** One column as tall as the page and never wider than a phone. */
export function ColumnScroll({ children, underHeader, onlyText }: ColumnScrollProps) {
  const { top, bottom } = useSafeAreaInsets()
  const room = { paddingTop: underHeader ? 0 : top + 12, paddingBottom: bottom + 16 }
  return (
    <FormScroll
      {...(onlyText && { tabIndex: 0, style: styles.unringed })}
      showsVerticalScrollIndicator={false}
      contentContainerStyle={[styles.page, room]}
    >
      <View style={styles.column}>{children}</View>
    </FormScroll>
  )
}

const styles = StyleSheet.create({
  unringed: { outlineWidth: 0 },
  page: { flexGrow: 1, alignItems: 'center', paddingHorizontal: 16 },
  column: { flexGrow: 1, width: '100%', maxWidth: 420 },
})
