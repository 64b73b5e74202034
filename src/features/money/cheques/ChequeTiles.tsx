import { StyleSheet, View } from 'react-native'

import type { ChequeSummary } from '@/core/money/cheques'
import { Card } from '@/ui/page/Card'
import { TourAnchor } from '@/ui/page/tourSlots'
import { LabelledAmount } from '@/ui/panels/figures'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** What is still pending. A figure takes its colour only when there is something in it. */
export function ChequeTiles({ summary }: { summary: ChequeSummary }) {
  const { c } = useTheme()
  const tile = (label: string, amount: number, tone: string) => (
    <LabelledAmount label={label} amount={amount} tone={amount > 0 ? tone : c.ink} size={20} />
  )
  return (
    <TourAnchor id="cheques.tiles">
      <Card style={styles.card}>
        <View style={styles.pair}>
          {tile('هذا الأسبوع', summary.dueThisWeek, c.accentFg)}
          {tile('متأخرة', summary.overdue, c.debt)}
        </View>
        <View style={[styles.pair, styles.ruled, { borderColor: c.ruleSoft }]}>
          {tile('معلّقة لنا', summary.pendingIn, c.paid)}
          {tile('معلّقة علينا', summary.pendingOut, c.debt)}
        </View>
      </Card>
    </TourAnchor>
  )
}

const styles = StyleSheet.create({
  card: { paddingVertical: 0 },
  pair: { flexDirection: 'row', gap: 12, paddingVertical: 12 },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth },
})
