/*
 * Lists the runs of recurring expenses that are due, for a user who may manage expenses. Unlike a
 * row that opens a page, a press here performs the first action of the run's own menu.
 */
import { router } from 'expo-router'

import type { IsoDay } from '@/core/values/days'
import { useScheduleRunActions } from '@/features/expenses/schedules/useScheduleRunActions'
import { useCapabilities } from '@/store/team/capabilities'
import { useDueExpenses } from '@/store/views/schedules'
import { DateBadge } from '@/ui/panels/DateBadge'
import { Footer } from '@/ui/panels/Footer'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { dueWords } from './rowLines'

const SHOWN = 4

/** The recurring expenses whose day has come and that nobody has recorded yet. */
export function DueRunsPanel({ today }: { today: IsoDay }) {
  const { c } = useTheme()
  const { manageExpenses } = useCapabilities()
  const due = useDueExpenses()
  const recordOf = useScheduleRunActions()
  // This covers both a list that is still undefined and one that is empty. It stands after the
  // hooks, which must run in the same order on every render.
  if (!manageExpenses || !due?.length) return null
  return (
    <Panel title="مصروفات تستحق" icon="bill-list" tone="warn" count={due.length}>
      {due.slice(0, SHOWN).map(({ scheduleId, key, name, runOn, amount, varies }) => {
        const isLate = runOn < today
        // Built once and used twice: the row carries it and also borrows the first entry of its
        // menu as its press. Reordering that menu therefore changes what a tap does.
        const record = recordOf(scheduleId, runOn, name)
        return (
          <PanelRow
            key={`${scheduleId}|${key}`}
            record={record}
            onPress={record.menu?.[0]?.onPress}
            leading={<DateBadge iso={runOn} late={isLate} />}
            title={name}
            subtitle={dueWords(runOn, today)}
            subtitleColor={isLate ? c.debt : undefined}
            trailing={varies ? undefined : <Amount value={amount} tone={c.debt} />}
          />
        )
      })}
      {due.length > SHOWN && <Footer label="كل المصروفات" onPress={() => router.push('/expenses')} />}
    </Panel>
  )
}
