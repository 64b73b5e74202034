import { router } from 'expo-router'

import type { RecordId } from '@/core/records/record'
import { runProblem, scheduleTotal, upcomingRuns } from '@/core/sales/recurring'
import { describeCadence } from '@/core/sales/rhythm'
import { useRecurring } from '@/store/views/lists'
import { useSetting } from '@/store/views/settings'
import { DateBadge } from '@/ui/panels/DateBadge'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

const openCustomer = (id: RecordId | undefined) =>
  id && router.push({ pathname: '/customer/[id]', params: { id } })

/** The invoices that write themselves next. */
export function ComingRunsPanel({ shown = 5 }: { shown?: number }) {
  const { c } = useTheme()
  const runs = upcomingRuns(useRecurring(), shown)
  const closedThrough = useSetting('booksClosedThrough')
  if (runs.length === 0) return null
  return (
    <Panel title="الفوترة الدورية القادمة" icon="clock-circle" count={runs.length}>
      {runs.map((run) => {
        const problem = runProblem(run, closedThrough)
        return (
          <PanelRow
            key={run.id}
            onPress={run.customerId ? () => openCustomer(run.customerId) : undefined}
            leading={<DateBadge iso={run.nextRunOn} />}
            title={run.customerName || 'بدون اسم'}
            subtitle={problem ?? describeCadence(run)}
            subtitleColor={problem ? c.warn : undefined}
            trailing={<Amount value={scheduleTotal(run.lines)} />}
          />
        )
      })}
    </Panel>
  )
}
