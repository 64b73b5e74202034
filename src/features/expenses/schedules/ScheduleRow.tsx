/*
 * Draws a recurring expense as a card in the list, with its status, rhythm, next run and amount.
 * scheduleOn works these out for a given day and is exported, so that other views can reach the
 * same answer; the row only turns them into chips, words and actions. The status also selects the
 * leading actions, which are repeated in the menu. Pausing and deleting are left to the owner's
 * callbacks, while everything else opens the schedule.
 */
import { StyleSheet, View } from 'react-native'

import { amountOn, type ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import { describeRhythm, nextRunOf, periodKey, scheduleStatus } from '@/core/sales/runDays'
import { addDays, formatDay, type IsoDay } from '@/core/values/days'
import { openSchedule } from '@/features/expenses/runs/DueList'
import { useSetting } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Avatar } from '@/ui/panels/Avatar'
import { RecordRow } from '@/ui/rows/RecordRow'
import { deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type ScheduleRowProps = {
  schedule: ExpenseSchedule
  today: IsoDay
  writes: boolean
  onPause: () => void
  onDelete: () => void
}

/** Where it stands today, and its next run whatever became of that. */
export function scheduleOn(schedule: ExpenseSchedule, today: IsoDay) {
  // The status comes first because the next run depends on it, and the amount depends on that run
  // in turn.
  const status = scheduleStatus(schedule, today)
  // Counts from the day before, so that a run falling today is still the next one: on 2025-02-10
  // the search is given 2025-02-09. An ended schedule is not searched at all.
  const next = status === 'ended' ? null : nextRunOf(schedule, addDays(today, -1))
  // A changed amount belongs to particular periods, so the price is looked up for the next run's
  // period and day. Without a next run the schedule's own amount stands in.
  const amount = next ? amountOn(schedule, periodKey(schedule.every, next), next) : schedule.amount
  return { status, next, amount }
}

export function ScheduleRow({ schedule, today, writes, onPause, onDelete }: ScheduleRowProps) {
  const { c } = useTheme()
  const dateFormat = useSetting('dateFormat')
  const { id, name, auto, varies } = schedule
  const { status, next, amount } = scheduleOn(schedule, today)
  const open = () => openSchedule(id)

  // Keyed by status, so that each status must state its actions, if only an empty list. Resuming
  // does nothing here but open the schedule, unlike pausing, which calls onPause.
  const leading: Record<typeof status, RowAction[]> = {
    active: [
      {
        key: 'pause',
        label: 'أوقف مؤقتًا',
        short: 'إيقاف',
        icon: 'clock-circle',
        tone: 'warn',
        onPress: onPause,
      },
    ],
    paused: [{ key: 'resume', label: 'استأنف', icon: 'refresh-circle', tone: 'paid', onPress: open }],
    ended: [],
  }
  // Built once, as the menu and the trailing actions share it.
  const deletion = deleteAction(onDelete)
  // Without the right to write, the record is a bare title with no actions, though pressing the
  // row still opens the schedule.
  const record: RowRecord = writes
    ? {
        title: name,
        menu: [...leading[status], editAction(open, 'فتح وتعديل'), deletion],
        leading: leading[status],
        trailing: [deletion],
      }
    : { title: name }

  // A paused schedule can still name its next run, since only an ended one is denied it by its
  // status. A varying amount is shown as a word, even though scheduleOn has worked out a figure.
  return (
    <Card style={styles.card}>
      <RecordRow
        id={id}
        record={record}
        background={c.card}
        onPress={open}
        accessibilityLabel={name}
        style={styles.row}
      >
        <Avatar name={name} tone={status === 'active' ? 'accent' : 'neutral'} />
        <View style={styles.words}>
          <View style={styles.title}>
            <Text bold numberOfLines={1} style={styles.shrinks}>
              {name}
            </Text>
            {status === 'paused' && <Chip tone="warn">موقوف</Chip>}
            {status === 'ended' && <Chip>انتهى</Chip>}
            {auto && <Chip tone="accent">تلقائي</Chip>}
          </View>
          <Muted size={12} numberOfLines={2}>
            {describeRhythm(schedule) + (next ? ` · القادم ${formatDay(next, dateFormat)}` : '')}
          </Muted>
        </View>
        {varies ? <Muted>يتغيّر</Muted> : <Amount value={amount} />}
        <LineIcon name="forward" size={16} color={c.muted} />
      </RecordRow>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { padding: 0, marginBottom: 12, overflow: 'hidden' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 14 },
  words: { flex: 1 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  shrinks: { flexShrink: 1 },
})
