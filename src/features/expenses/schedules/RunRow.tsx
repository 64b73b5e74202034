/*
 * Draws one run of a recurring expense as a row and decides what pressing it does. The run's mark
 * drives both: it picks the chip's words and tone from a table, and it picks the action. A skipped
 * or deleted run is taken back through the owner's callback, while a paid or payable one opens the
 * expenses page with parameters that say which expense to edit or which run to record. Where there
 * is no action the row is plain and cannot be pressed.
 */
import { router } from 'expo-router'
import { Pressable, StyleSheet, View } from 'react-native'

import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import type { MarkedRun, RunMark } from '@/core/expenses/markedRuns'
import { periodLabel } from '@/core/sales/runDays'
import { formatMoney } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Chip } from '@/ui/controls/Chip'
import { Day } from '@/ui/text/Day'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Tone } from '@/ui/theme/tones'

/**
 * Keyed by RunMark, so a mark added there fails the type check until it has its words and tone
 * here.
 */
const MARKS: Readonly<Record<RunMark, { label: string; tone: Tone }>> = {
  posted: { label: 'مدفوع', tone: 'paid' },
  skipped: { label: 'تُخطّي', tone: 'neutral' },
  paused: { label: 'موقوف', tone: 'warn' },
  deleted: { label: 'حُذف', tone: 'neutral' },
  overdue: { label: 'متأخر', tone: 'debt' },
  due: { label: 'مستحق اليوم', tone: 'debt' },
  upcoming: { label: 'قادم', tone: 'accent' },
  before: { label: 'قبل البدء', tone: 'neutral' },
}

type RunRowProps = {
  schedule: ExpenseSchedule
  run: MarkedRun
  /** Absent for a member who may not write. */
  onUnskip: (() => void) | undefined
}

export function RunRow({ schedule, run, onUnskip }: RunRowProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const { mark, runOn, amount } = run
  const { label, tone } = MARKS[mark]
  const period = periodLabel(schedule, runOn)
  // A deleted run is treated like a skipped one: pressing either calls onUnskip.
  const isSkipped = mark === 'skipped' || mark === 'deleted'
  // May be undefined, and the row then loses its role, label and press together. A 'before' run
  // gives undefined from openingOf; a skipped one does so when onUnskip is absent.
  const press = isSkipped ? onUnskip : openingOf(schedule, run)
  // A schedule whose amount varies shows a dot until the run is posted, since its amount is only
  // the usual one until then.
  return (
    <Pressable
      role={press && 'button'}
      aria-label={press && `${period} ${label}`}
      accessibilityHint={isSkipped ? 'ألغِ التخطّي' : undefined}
      disabled={!press}
      onPress={press}
      style={({ pressed }) => [
        styles.row,
        { borderColor: c.ruleSoft },
        pressed && { backgroundColor: c.cardAlt },
      ]}
    >
      <View style={styles.words}>
        <Text bold numberOfLines={1}>
          {period}
        </Text>
        <Day of={runOn} size={12} tone={c.muted} />
      </View>
      <Chip tone={tone}>{label}</Chip>
      <Num bold align="end" style={styles.amount}>
        {schedule.varies && mark !== 'posted' ? '·' : formatMoney(amount, decimals)}
      </Num>
    </Pressable>
  )
}

/** The form of the expense that paid it, or the one that records it. */
function openingOf({ id }: ExpenseSchedule, { mark, runOn, expenseId }: MarkedRun): (() => void) | undefined {
  // A posted run that carries no expense id has nothing to open, so its row stays plain.
  if (mark === 'posted')
    return expenseId ? () => router.push({ pathname: '/expenses', params: { edit: expenseId } }) : undefined
  // Of the marks left, these three can still be recorded. Paused and 'before' runs end here
  // without an action.
  if (mark !== 'overdue' && mark !== 'due' && mark !== 'upcoming') return undefined
  // The schedule's id and the run's day go together, because one schedule has many runs.
  return () => router.push({ pathname: '/expenses', params: { record: id, run: runOn } })
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 56,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  words: { flex: 1 },
  amount: { width: 84 },
})
