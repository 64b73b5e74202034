/** The check of an invoice that lists numbered devices: none is sold twice, none comes back unsold. */
import { byId, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { roundHalfUp } from '@/core/values/numbers'
import type { SerialUnit } from './serials'
import { listingsOf, replayUnit } from './unitStates'

type InvoiceToSave = Pick<InvoiceRecord, 'type' | 'date' | 'items'> & { readonly id?: RecordId }

/** Judged against the other invoices: its own saved version does not count. */
export function invoiceUnitsProblem(
  invoice: InvoiceToSave,
  units: Rows<SerialUnit>,
  invoices: Rows<InvoiceRecord>,
): string | null {
  if (invoice.type === 'quote') return null

  const seen = new Set<RecordId>()
  for (const line of invoice.items) {
    if (!line.units?.length) continue
    if (line.units.length > roundHalfUp(line.qty))
      return `عدد الأجهزة المختارة أكثر من الكمية في سطر «${line.name}».`

    for (const listed of line.units) {
      const unit = byId(units).get(listed.id)
      if (!unit) return `الجهاز ${listed.serial} غير موجود في قائمة الأجهزة.`
      if (unit.productId !== line.productId) return `الجهاز ${unit.serial} ليس من صنف «${line.name}».`
      if (seen.has(unit.id)) return `الجهاز ${unit.serial} مذكور مرتين في المستند.`
      seen.add(unit.id)

      const problem = whereaboutsProblem(unit, line, invoice, invoices)
      if (problem) return problem
    }
  }
  return null
}

function whereaboutsProblem(
  unit: SerialUnit,
  line: InvoiceLine,
  invoice: InvoiceToSave,
  invoices: Rows<InvoiceRecord>,
): string | null {
  const { serial } = unit
  const listings = listingsOf(unit.id, invoices, invoice.id)
  const { status, sale } = replayUnit(unit, listings)
  if (invoice.type === 'sale' && status !== 'stock') {
    return sale ? `الجهاز ${serial} مباع في فاتورة رقم ${sale.number}.` : `الجهاز ${serial} ليس في المخزون.`
  }

  const later = listings.find((listing) => listing.invoice.date > invoice.date)
  if (later) return `للجهاز ${serial} مستند بتاريخ لاحق (رقم ${later.invoice.number})، فلا يُسجَّل بتاريخ قبله.`

  if (invoice.type === 'sale') return null
  if (!sale) return `الجهاز ${serial} ليس مباعًا، فلا يُرجَع.`
  if (line.sourceId && line.sourceId !== sale.invoiceId)
    return `الجهاز ${serial} ليس على فاتورة البيع التي يُرجَع منها.`
  return null
}
