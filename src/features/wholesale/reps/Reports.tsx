/*
 * Reports sales, collections and debts for a chosen span of days. The period and the grouping are
 * the only state; the period is turned into a first and a last day, and both go with the reps into
 * useDistributionReport. Its answer has three cases: nothing yet shows a loading card, an empty
 * list a sentence, and anything else one ReportRow for each row.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { type Period, type PeriodKind, windowOf } from '@/core/values/periods'
import type { DistributionInput, DistributionRow } from '@/core/wholesale/distribution'
import type { SalesRep } from '@/core/wholesale/reps'
import { useCurrentDay } from '@/store/views/currentDay'
import { useDistributionReport } from '@/store/views/wholesale'
import { Hint } from '@/ui/forms/Hint'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { FigureRow, LabelledMoney } from '@/ui/panels/figures'
import { PeriodPicker } from '@/ui/pickers/PeriodPicker'
import { Picker } from '@/ui/pickers/Picker'
import { Group, Section } from '@/ui/settings/Group'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

const PERIODS: readonly PeriodKind[] = ['day', 'week', 'month', 'quarter', 'year', 'custom']

/**
 * The values are passed on unchanged as the report's grouping. Being literal types through "as
 * const", they fit setBy without a cast.
 */
const GROUPINGS = [
  { value: 'rep', label: 'حسب المندوب' },
  { value: 'group', label: 'حسب فئة الزبائن' },
  { value: 'route', label: 'حسب الخط' },
] as const

/** What was sold and collected in some days, and what is owed now: by rep, by group of customers or by route. */
export function Reports({ reps }: { reps: readonly SalesRep[] }) {
  const today = useCurrentDay()
  // Only the kind is needed to start with; the days are worked out from it and today on each
  // render, so the window moves along when the day changes.
  const [period, setPeriod] = useState<Period>({ kind: 'month' })
  const [by, setBy] = useState<DistributionInput['by']>('rep')
  // Covers a period that has no window or leaves one of its ends open; a missing end becomes
  // today.
  const { from = '', to = today } = windowOf(period, today) ?? {}
  const rows = useDistributionReport(by, from, to, reps)
  // Grouped by route, the rows can add up to more than the whole, which the hint below explains: a
  // customer on two routes who owes 100 puts 100 into each of them.
  return (
    <>
      <Section>التقارير</Section>
      <View style={styles.choices}>
        <PeriodPicker value={period} onChange={setPeriod} kinds={PERIODS} />
        <Picker title="التقرير" flow={false} value={by} options={GROUPINGS} onChange={setBy} />
        {by === 'route' && <Hint>الزبون الذي على خطين يُحسب في الخطين.</Hint>}
      </View>
      {!rows && <LoadingCard />}
      {rows?.length === 0 && <Muted align="center">لا مبيعات ولا تحصيل في هذه الفترة.</Muted>}
      {rows && rows.length > 0 && (
        <Group>
          {rows.map((row, place) => (
            <ReportRow key={row.key} row={row} divided={place > 0} />
          ))}
        </Group>
      )}
    </>
  )
}

/**
 * Sales and collected belong to the chosen days, but owed is the debt as it is now. The third
 * figure is therefore not the first less the second, and changing the period need not move it.
 */
function ReportRow({ row, divided }: { row: DistributionRow; divided: boolean }) {
  const { c } = useTheme()
  const { name, invoices, customers, sales, collected, owed } = row
  // The rule is drawn above a row, and the caller leaves it off the first one, so the group has
  // lines between its rows only.
  return (
    <View
      style={[styles.row, divided && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft }]}
    >
      <View>
        <Text bold numberOfLines={1}>
          {name}
        </Text>
        <Muted size={12}>{`الفواتير: ${invoices} · الزبائن: ${customers}`}</Muted>
      </View>
      <FigureRow>
        <LabelledMoney label="المبيعات" amount={sales} size={15} />
        <LabelledMoney label="المحصّل" amount={collected} tone={c.paid} size={15} />
        <LabelledMoney
          label="المتبقي على الزبائن"
          amount={owed}
          tone={owed > 0 ? c.debt : c.muted}
          size={15}
        />
      </FigureRow>
    </View>
  )
}

const styles = StyleSheet.create({
  choices: { gap: 8, marginBottom: 12 },
  row: { gap: 10, paddingHorizontal: 14, paddingVertical: 12 },
})
