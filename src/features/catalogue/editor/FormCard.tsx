/*
 * Gives a form its cards and its lines of two fields, with no state of its own.
 */
import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'

import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

/** One subject of a long form. */
export function FormCard({ title, note, children }: PropsWithChildren<{ title?: string; note?: string }>) {
  // The note is drawn inside the block of the title, so a note without a title isn't shown.
  return (
    <Card style={styles.card}>
      {title && (
        <View>
          <Text role="heading" aria-level={2} bold size={16}>
            {title}
          </Text>
          {note && <Muted size={12}>{note}</Muted>}
        </View>
      )}
      {children}
    </Card>
  )
}

/** Two fields on one line. */
export function Pair({ children }: PropsWithChildren) {
  // Children that are to share the width must bring their own flex.
  return <View style={styles.pair}>{children}</View>
}

const styles = StyleSheet.create({
  card: { gap: 14 },
  pair: { flexDirection: 'row', gap: 10 },
})
