/*
 * Draws one supplier of the list with his photo, name, details, phone and balance. The signed
 * balance goes through supplierBalanceReading, and the row shows the word, amount and tone that
 * come back instead of the raw number.
 */
import { supplierBalanceReading } from '@/core/money/balanceReadings'
import { partyLine } from '@/core/sales/partyDetails'
import { RecordPhoto } from '@/features/attachments/photos/RecordPhoto'
import { PanelRow } from '@/ui/panels/PanelRow'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { Amount } from '@/ui/text/Amount'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { SupplierListItem } from './supplierList'

type SupplierRowProps = { item: SupplierListItem; record: RowRecord }

export function SupplierRow({ item: { supplier, balance }, record }: SupplierRowProps) {
  const { c } = useTheme()
  const { word, amount, tone, settled } = supplierBalanceReading(balance)
  // Every tone but 'text-debt' gets the paid colour.
  const colour = tone === 'text-debt' ? c.debt : c.paid
  // Empty parts are dropped from the subtitle, so no separator is left hanging. A settled account
  // keeps its word but shows no amount.
  return (
    <PanelRow
      recordId={supplier.id}
      record={record}
      leading={<RecordPhoto kind="supplier" id={supplier.id} />}
      title={supplier.name}
      titleLines={2}
      subtitle={[word, partyLine(supplier)].filter(Boolean).join(' · ')}
      below={
        supplier.phone ? (
          <Num size={12.5} tone={c.muted}>
            {supplier.phone}
          </Num>
        ) : null
      }
      trailing={!settled && <Amount value={amount} tone={colour} />}
    />
  )
}
