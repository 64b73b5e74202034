/*
 * Sets six totals of the summary out in three rows: due this week, overdue and pending, each with
 * the incoming sum before the outgoing one. Nothing is added up here; Cheques works the summary
 * out for the current day and hands it in.
 */
import { StyleSheet } from 'react-native'

import type { ChequeSummary, ChequeTotal } from '@/core/money/cheques'
import { Card } from '@/ui/page/Card'
import { TourAnchor } from '@/ui/page/tourSlots'
import { FigureRow, LabelledAmount } from '@/ui/panels/figures'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** What is still pending, ours beside theirs. A figure takes its colour only when there is something in it. */
export function ChequeTiles({ summary: { pending, overdue, dueThisWeek } }: { summary: ChequeSummary }) {
  const { c } = useTheme()
  // The tone that is passed applies from the first unit above zero; an amount of 0 falls back to
  // `c.ink`. Overdue sums ask for the debt colour in both directions, pending ones only for the
  // outgoing side.
  const tile = (label: string, { amount }: ChequeTotal, tone: string) => (
    <LabelledAmount label={label} amount={amount} tone={amount > 0 ? tone : c.ink} size={20} />
  )
  return (
    <TourAnchor id="cheques.tiles">
      <Card style={styles.card}>
        <FigureRow>
          {tile('لنا هذا الأسبوع', dueThisWeek.in, c.accentFg)}
          {tile('علينا هذا الأسبوع', dueThisWeek.out, c.accentFg)}
        </FigureRow>
        <FigureRow ruled>
          {tile('متأخرة لنا', overdue.in, c.debt)}
          {tile('متأخرة علينا', overdue.out, c.debt)}
        </FigureRow>
        <FigureRow ruled>
          {tile('معلّقة لنا', pending.in, c.paid)}
          {tile('معلّقة علينا', pending.out, c.debt)}
        </FigureRow>
      </Card>
    </TourAnchor>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 } })
