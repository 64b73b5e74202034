import { router } from 'expo-router'

import type { Settlement, Surplus } from '@/core/projects/settledDays'
import type { RecordId } from '@/core/records/record'
import { formatDayShort } from '@/core/values/days'
import { useFirstLoadActive } from '@/store/sync/progress'
import { useSurplusSettlements } from '@/store/views/projects'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** Payments and bills beyond the days that they are for. Each leads to where it is taken back. */
export function PaidTwice({ kind, projectId }: { kind: Settlement; projectId: RecordId }) {
  const { c } = useTheme()
  const rows = useSurplusSettlements(kind, projectId)
  // While the books still arrive on this device, the days may only not be here yet.
  const isArriving = useFirstLoadActive()
  if (isArriving || !rows?.length) return null
  return (
    <Panel title="ربما سُجّلت مرتين" icon="danger-triangle" tone="warn" count={rows.length}>
      <Quiet>
        مبالغ تزيد على أيامها، كما يحدث حين يسجّل هاتفان الأيام نفسها بلا شبكة. احذف الزائد منها أو صحّح مبلغه.
      </Quiet>
      {rows.map((row) => (
        <PanelRow
          key={row.id}
          title={`${row.supplierId ? 'فاتورة مؤجر' : 'مصروف'} · ${formatDayShort(row.date)}`}
          subtitle={row.note}
          subtitleLines={2}
          trailing={<Amount value={row.amount} tone={c.warn} />}
          onPress={() => open(row)}
        />
      ))}
    </Panel>
  )
}

function open({ id, supplierId }: Surplus): void {
  if (supplierId) router.push({ pathname: '/supplier/[id]', params: { id: supplierId } })
  else router.push({ pathname: '/expenses', params: { edit: id } })
}
