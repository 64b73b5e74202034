/** What a supplier is paid besides his account: rent, a service contract. It changes nothing of what he is owed. */
import { useMemo } from 'react'

import type { RecordId } from '@/core/records/record'
import { describeRhythm } from '@/core/sales/runDays'
import { counted, NOUNS } from '@/core/values/counted'
import { sumOf } from '@/core/values/numbers'
import { openSchedule } from '@/features/expenses/runs/DueList'
import { useExpenseSchedules, useExpenses } from '@/store/views/lists'
import { Panel, PanelSlice } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'

/**
 * Selects by paidToSupplierId, which is a different field from the supplierId that payments on his
 * account carry. Mixing up the two would show account payments here as if they left the balance
 * alone.
 */
export function SupplierPayee({ supplierId }: { supplierId: RecordId }) {
  const allSchedules = useExpenseSchedules()
  const allExpenses = useExpenses()
  // A list that is not there yet counts as empty, so nothing appears until there is something to
  // show.
  const schedules = useMemo(
    () => allSchedules?.filter(({ paidToSupplierId }) => paidToSupplierId === supplierId) ?? [],
    [allSchedules, supplierId],
  )
  const expenses = useMemo(
    () => allExpenses?.filter(({ paidToSupplierId }) => paidToSupplierId === supplierId) ?? [],
    [allExpenses, supplierId],
  )
  // Must stay below the hooks, which have to run in the same order on every render.
  if (schedules.length === 0 && expenses.length === 0) return null

  // One row sums up all these expenses. It is false when there are none, which React renders as
  // nothing.
  const single = expenses.length > 0 && (
    <PanelRow
      title="مدفوعات خارج الحساب · لا تؤثر على الرصيد"
      subtitle={counted(expenses.length, NOUNS.expense)}
      trailing={<Amount value={sumOf(expenses, ({ amount }) => amount)} />}
    />
  )
  // Without schedules the row stands alone in a slice. Otherwise it closes the panel of schedules,
  // where one whose amount varies shows no figure.
  if (schedules.length === 0) {
    return (
      <PanelSlice first last>
        {single}
      </PanelSlice>
    )
  }
  return (
    <Panel title="مصروفات دورية" icon="refresh-circle">
      {schedules.map((schedule) => (
        <PanelRow
          key={schedule.id}
          title={schedule.name}
          subtitle={describeRhythm(schedule)}
          trailing={!schedule.varies && <Amount value={schedule.amount} />}
          onPress={() => openSchedule(schedule.id)}
        />
      ))}
      {single}
    </Panel>
  )
}
