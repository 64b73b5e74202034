import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'

import { Muted } from '@/ui/text/Muted'
import { Card } from './Card'

/** Stands where a page's content will be, until that has loaded. */
export function LoadingCard({ style }: { style?: StyleProp<ViewStyle> }) {
  return (
    <Card role="status" style={[styles.card, style]}>
      <Muted align="center">جارٍ التحميل…</Muted>
    </Card>
  )
}

const styles = StyleSheet.create({ card: { paddingVertical: 24 } })
