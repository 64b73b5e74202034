import { supplierBalanceReading } from '@/core/money/balanceReadings'
import { partyLine } from '@/core/sales/partyDetails'
import { leftToRight } from '@/core/values/arabicText'
import { RecordPhoto } from '@/features/attachments/photos/RecordPhoto'
import { PanelRow } from '@/ui/panels/PanelRow'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { SupplierListItem } from './supplierList'

type SupplierRowProps = { item: SupplierListItem; record: RowRecord }

export function SupplierRow({ item: { supplier, balance }, record }: SupplierRowProps) {
  const { c } = useTheme()
  const { word, amount, tone, settled } = supplierBalanceReading(balance)
  const colour = tone === 'text-debt' ? c.debt : c.paid
  return (
    <PanelRow
      recordId={supplier.id}
      record={record}
      leading={<RecordPhoto kind="supplier" id={supplier.id} />}
      title={supplier.name}
      subtitle={[word, partyLine(supplier) ?? (supplier.phone && leftToRight(supplier.phone))]
        .filter(Boolean)
        .join(' · ')}
      trailing={!settled && <Amount value={amount} tone={colour} />}
    />
  )
}
