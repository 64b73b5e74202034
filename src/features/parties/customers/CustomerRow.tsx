import type { IsoDay } from '@/core/values/days'
import { RecordPhoto } from '@/features/attachments/photos/RecordPhoto'
import { PanelRow } from '@/ui/panels/PanelRow'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type CustomerListItem, customerStanding, itemKey } from './customerList'

type CustomerRowProps = {
  item: CustomerListItem
  /** Absent for a debt under a name alone, which has no page. */
  record: RowRecord | undefined
  today: IsoDay
}

export function CustomerRow({ item, record, today }: CustomerRowProps) {
  const { c } = useTheme()
  const { balance, words, tone } = customerStanding(item, today)
  return (
    <PanelRow
      recordId={itemKey(item)}
      record={record}
      leading={<RecordPhoto kind="customer" id={item.id} />}
      title={item.name || 'بدون اسم'}
      titleLines={2}
      subtitle={words}
      subtitleColor={c[tone]}
      // All of them: what warns of his debt stands last.
      subtitleLines={0}
      trailing={balance && <Amount value={balance.amount} tone={item.credit ? c.paid : c.debt} />}
    />
  )
}
