/*
 * Draws a warning card with one bullet for each line it is given, and closes with a reminder that
 * nothing can be restored.
 */
import { StyleSheet, View } from 'react-native'

import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** All that a deletion without a way back takes along. */
export function WhatGoes({ lines }: { lines: readonly string[] }) {
  // Each line's text serves as its React key, so the lines must differ from one another; an empty
  // list leaves just the heading and the reminder.
  const { c } = useTheme()
  return (
    <Card style={styles.card}>
      <View style={styles.warning}>
        <FlatIcon name="danger-triangle" color={c.debt} />
        <Text role="heading" aria-level={2} bold grow tone={c.debt}>
          ما الذي سيُحذف
        </Text>
      </View>
      {lines.map((line) => (
        <Text key={line} size={14} tone={c.inkSoft}>{`• ${line}`}</Text>
      ))}
      <Muted>لا يمكن التراجع عن هذا، ولا يمكننا استرجاعه لك.</Muted>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  warning: { flexDirection: 'row', alignItems: 'center', gap: 8 },
})
