/*
 * Lists the runs still to come under a header that shows their number and folds them away. The
 * parent decides which runs these are and what a press on one does; the only state kept here is
 * whether the list is open. Nothing is written from this card, as a press merely hands the run
 * back.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import type { ScheduleOccurrence } from '@/core/expenses/occurrences'
import { runTitle } from '@/core/expenses/runWords'
import type { ById } from '@/core/records/lists'
import { formatDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { useSettings } from '@/store/views/settings'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { runKey } from './DueList'

type UpcomingListProps = {
  upcoming: readonly ScheduleOccurrence[]
  /**
   * May lack the schedule of a run. The row is then still drawn, from what the run itself carries.
   */
  schedules: ById<ExpenseSchedule>
  onOpen: (run: ScheduleOccurrence) => void
}

/** What falls due within two weeks, folded until somebody asks. */
export function UpcomingList({ upcoming, schedules, onOpen }: UpcomingListProps) {
  const { c } = useTheme()
  const { decimals, dateFormat } = useSettings()
  // Lives as long as the component. It stands above the return for an empty list, so a list that
  // empties and fills again comes back as open or folded as it was.
  const [isOpen, setOpen] = useState(false)
  if (upcoming.length === 0) return null
  // The rows are not mounted while the card is folded; the count in the header is then the only
  // sign of them. The hint about the two weeks gives way once the dates themselves can be read.
  return (
    <Card style={styles.card}>
      <Pressable
        role="button"
        aria-expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
        style={({ pressed }) => [styles.row, pressed && { backgroundColor: c.cardAlt }]}
      >
        <Text bold size={16} grow>
          {'قادمة '}
          <Muted size={14}>{`(${upcoming.length})`}</Muted>
        </Text>
        {!isOpen && <Muted size={12}>خلال أسبوعين</Muted>}
        <LineIcon name={isOpen ? 'up' : 'down'} color={c.muted} />
      </Pressable>
      {isOpen &&
        upcoming.map((run) => {
          // Needed only for the title, which depends on the rhythm of the schedule. Without it the
          // plain name of the run is shown.
          const schedule = schedules.get(run.scheduleId)
          // The whole row is one button, unlike a due run, which has a separate button for paying.
          // A run that varies shows a word in place of an amount.
          return (
            <Pressable
              key={runKey(run)}
              role="button"
              onPress={() => onOpen(run)}
              style={({ pressed }) => [
                styles.row,
                styles.ruled,
                { borderColor: c.ruleSoft },
                pressed && { backgroundColor: c.cardAlt },
              ]}
            >
              <View style={styles.words}>
                <Text bold numberOfLines={1}>
                  {schedule ? runTitle(run, schedule.every) : run.name}
                </Text>
                <Muted size={12}>{formatDay(run.runOn, dateFormat) + (run.auto ? ' · تلقائي' : '')}</Muted>
              </View>
              {run.varies ? <Muted>يتغيّر</Muted> : <Num bold>{formatMoney(run.amount, decimals)}</Num>}
            </Pressable>
          )
        })}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { padding: 0, overflow: 'hidden' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 52,
    paddingHorizontal: 14,
    paddingVertical: 8,
  },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth },
  words: { flex: 1 },
})
