/*
 * Sums up one rep's day and the cash he holds. Visits, sales and collections come from useRepDay,
 * the cash and today's handovers from useRepCash, and either may be absent without hiding the
 * card. Opening his day is done here through the router, while receiving his cash is left to the
 * parent through onReceive. Without that callback neither the button nor the menu entry is drawn.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { type DateFormat, formatDay, type IsoDay, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import type { RepCashDue } from '@/core/wholesale/repCash'
import type { SalesRep } from '@/core/wholesale/reps'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSetting } from '@/store/views/settings'
import { useRepCash, useRepDay } from '@/store/views/wholesale'
import { Button } from '@/ui/controls/Button'
import { TourAnchor } from '@/ui/page/tourSlots'
import { FigureRow, LabelledMoney } from '@/ui/panels/figures'
import { Panel } from '@/ui/panels/Panel'
import { RowPress } from '@/ui/rows/RecordRow'
import { useTheme } from '@/ui/theme/ThemeProvider'

type RepCardProps = {
  rep: SalesRep
  /** A tour points at the first one. */
  isFirst: boolean
  /** Takes his cash. Absent for whoever may not. */
  onReceive: (() => void) | undefined
}

/**
 * Used for the panel's action as well as the row's menu, so both carry the same words.
 */
const HIS_DAY = 'يومه'
const HANDOVER = 'تسليم النقدية'

export function RepCard({ rep, isFirst, onReceive }: RepCardProps) {
  const { c } = useTheme()
  const { uid, name } = rep
  // While undefined, the hint about visits is left out and the sales and collected figures read 0.
  const day = useRepDay(uid)
  const cash = useRepCash(uid)
  const today = useCurrentDay()
  const dateFormat = useSetting('dateFormat')
  // The same expected sum that the handover sheet freezes at the count, so the card shows it
  // before the cash is counted.
  const held = cash?.due.expected ?? 0
  // An empty list drops the bracketed number from the label and sums to 0. A handover without a
  // counted figure also adds 0, through the default in the sum below.
  const handovers = cash?.today ?? []

  const openDay = () => router.push({ pathname: '/rep-day', params: { rep: uid } })
  // The menu repeats what the card's own buttons do. The handover entry is spread in only when
  // there is a callback, so the list never holds an entry that does nothing.
  const choices = [
    { key: 'day', label: HIS_DAY, icon: 'calendar-date', onPress: openDay } as const,
    ...(onReceive
      ? [{ key: 'handover', label: HANDOVER, icon: 'hand-money', onPress: onReceive } as const]
      : []),
  ]
  return (
    <RowPress accessibilityLabel={name} record={{ title: name, menu: choices }}>
      <Panel
        title={name}
        icon="user-rounded"
        hint={day && `الزيارات ${day.visited} من ${day.stops.length}`}
        action={{ label: HIS_DAY, onPress: openDay, accessibilityLabel: `يوم ${name}` }}
      >
        <View style={styles.body}>
          <FigureRow>
            <LabelledMoney label="المبيعات" amount={day?.sales ?? 0} />
            <LabelledMoney label="المحصّل" amount={day?.collected ?? 0} tone={c.paid} />
          </FigureRow>
          <FigureRow ruled>
            <LabelledMoney
              label={`النقدية لدى المندوب، ${sinceWhen(cash?.due, today, dateFormat)}`}
              amount={held}
              tone={held > 0 ? c.ink : c.muted}
            />
            <LabelledMoney
              label={`سُلّم اليوم${handovers.length > 0 ? ` (${handovers.length})` : ''}`}
              amount={sumOf(handovers, ({ counted = 0 }) => counted)}
              tone={c.inkSoft}
            />
          </FigureRow>
          {onReceive && (
            <TourAnchor id={isFirst ? 'reps.handover' : `reps.handover.${uid}`}>
              <Button variant="secondary" onPress={onReceive}>
                {HANDOVER}
              </Button>
            </TourAnchor>
          )}
        </View>
      </Panel>
    </RowPress>
  )
}

/**
 * Words the start of the span that the held cash covers. After an earlier handover that is simply
 * the last one. For a first handover it is the day of due.from: if that is today, the text says
 * since the start of the day, and if it lies three days back, it gives that date.
 */
function sinceWhen(due: RepCashDue | undefined, today: IsoDay, format?: DateFormat): string {
  if (due && !due.isFirst) return 'منذ آخر تسليم'
  // due.from is a point in time, so it is cut down to its day before it is compared with today.
  // Without any due the span is taken to start today.
  const firstDay = due ? isoDay(Date.parse(due.from)) : today
  return firstDay === today ? 'منذ بداية اليوم' : `منذ ${formatDay(firstDay, format)}`
}

const styles = StyleSheet.create({ body: { gap: 12, paddingHorizontal: 14, paddingBottom: 14 } })
