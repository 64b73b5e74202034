import type { PropsWithChildren, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import { Text } from '@/ui/text/Text'

/** The heading of a part of a page, with room for one action at its end. */
export function SectionTitle({ children, action }: PropsWithChildren<{ action?: ReactNode }>) {
  return (
    <View style={styles.row}>
      <Text role="heading" aria-level={2} bold size={14} grow>
        {children}
      </Text>
      {action}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, marginBottom: 8 },
})
