/** A document's lines keep their units, so that it still reads the same after a product's unit has changed. */
import { groupBy } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { UnitName } from '@/core/values/units'
import type { InvoiceLine, InvoiceRecord } from './invoice'

type UnitSources = {
  /** That of its product. */
  readonly unitOf: (line: InvoiceLine) => UnitName | undefined
  readonly invoiceOf: (id: RecordId) => Pick<InvoiceRecord, 'items'> | undefined
  /** The stored version of the document that is being saved. */
  readonly existing?: Pick<InvoiceRecord, 'items'>
}

/** A line without a unit takes that of the sale line it returns, else the one it was saved with, else its product's. */
export function linesWithUnits(
  lines: readonly InvoiceLine[],
  { unitOf, invoiceOf, existing }: UnitSources,
): InvoiceLine[] {
  const savedLines = groupBy(existing?.items, (line) => (line.unit ? line.productId : undefined))
  const unitAsSold = ({ sourceId, sourceLine }: InvoiceLine) =>
    sourceId && sourceLine !== undefined ? invoiceOf(sourceId)?.items[sourceLine]?.unit : undefined
  const unitOfProduct = (line: InvoiceLine) =>
    line.productId && (savedLines.get(line.productId)?.[0]?.unit ?? unitOf(line))

  return lines.map((line) => {
    if (line.unit) return line
    const unit = unitAsSold(line) || unitOfProduct(line)
    return unit ? { ...line, unit } : line
  })
}
