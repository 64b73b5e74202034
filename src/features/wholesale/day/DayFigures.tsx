/*
 * Draws the card of a rep's day: sales and collections in one row, visits and orders in the other.
 * The totals come ready-made in the day it is given, and the one thing worked out here is whether
 * the round is complete.
 */
import { StyleSheet } from 'react-native'

import { formatCount } from '@/core/values/counted'
import type { RepDay } from '@/store/views/wholesale'
import { Card } from '@/ui/page/Card'
import { TourAnchor } from '@/ui/page/tourSlots'
import { FigureRow, Labelled, LabelledMoney } from '@/ui/panels/figures'
import { Num } from '@/ui/text/Num'
import { OfCount } from '@/ui/text/OfCount'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** What the day has come to. The sales and the money are all of the rep's, on his round and off it. */
export function DayFigures({ day }: { day: RepDay }) {
  const { c } = useTheme()
  const { sales, collected, visited, stops, orders } = day
  // Without the first test a day with no stops would look complete, as 0 visited equals 0 stops.
  // With 5 stops, 4 visits stay plain and the fifth brings the paid colour.
  const isDone = stops.length > 0 && visited === stops.length
  return (
    <TourAnchor id="repDay.tiles">
      <Card style={styles.card}>
        <FigureRow>
          <LabelledMoney label="المبيعات" amount={sales} />
          <LabelledMoney label="المحصّل" amount={collected} tone={c.paid} />
        </FigureRow>
        <FigureRow ruled>
          <Labelled label="الزيارات">
            <OfCount done={visited} of={stops.length} tone={isDone ? c.paid : undefined} />
          </Labelled>
          <Labelled label="الطلبيات">
            <Num bold size={18}>
              {formatCount(orders)}
            </Num>
          </Labelled>
        </FigureRow>
      </Card>
    </TourAnchor>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 } })
