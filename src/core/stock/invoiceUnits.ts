/**
 * The check of a document that lists numbered devices: none is sold twice, none comes back unsold, and none leaves
 * that is not in stock.
 */
import type { Books } from '@/core/books'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { oldestFirst, type RecordId } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import type { IsoDay } from '@/core/values/days'
import { roundHalfUp } from '@/core/values/numbers'
import type { SerialUnit } from './serials'
import { type DepartureBooks, departuresOf } from './unitDepartures'
import { inDocumentOrder, listingsOf, replayUnit } from './unitStates'

/** One that is brought back has the moment of its first save. */
type InvoiceToSave = Pick<InvoiceRecord, 'type' | 'date' | 'items' | 'createdAt'> & { readonly id?: RecordId }

type LineWithUnits = Pick<InvoiceLine, 'name' | 'productId' | 'qty' | 'units'>

type UnitBooks = DepartureBooks & Pick<Books, 'serialUnits' | 'invoices'>

/** Judged against the other invoices: its own saved version does not count. */
export function invoiceUnitsProblem(
  invoice: InvoiceToSave,
  units: Rows<SerialUnit>,
  invoices: Rows<InvoiceRecord>,
  departures: DepartureBooks = {},
): string | null {
  if (invoice.type === 'quote') return null
  return listedUnitsProblem(invoice.items, units, (unit, line) =>
    whereaboutsProblem(unit, line, invoice, { ...departures, invoices }),
  )
}

/** The same of goods that go back to a supplier or are written off on that day. */
export function leavingUnitsProblem(
  lines: readonly LineWithUnits[],
  date: IsoDay,
  { serialUnits, invoices, ...departures }: UnitBooks,
): string | null {
  return listedUnitsProblem(lines, serialUnits, (unit) => {
    const listings = listingsOf(unit.id, invoices)
    const { status, sale } = replayUnit(unit, [...listings, ...departuresOf(unit.id, departures)])
    return status === 'stock' ? laterProblem(unit, listings, date) : notInStock(unit, sale?.number)
  })
}

/** Why a document may not be deleted: a device that it sold came back since, or one that came back on it left again. */
export function movedOnProblem(
  { id, type, items }: Pick<InvoiceRecord, 'id' | 'type' | 'items'>,
  { invoices, ...departures }: Omit<UnitBooks, 'serialUnits'>,
): string | null {
  for (const unit of items.flatMap(({ units = NO_ROWS }) => units)) {
    const mentions = inDocumentOrder([...listingsOf(unit.id, invoices), ...departuresOf(unit.id, departures)])
    const own = mentions.findIndex((mention) => 'invoice' in mention && mention.invoice.id === id)
    const next = own < 0 ? undefined : mentions[own + 1]
    const later = next && 'invoice' in next ? next.invoice : undefined
    // One that two phones sold at once may lose either sale.
    if (!next || (later?.type === 'return') === (type === 'return')) continue
    return later
      ? deleteFirst(unit, later)
      : `الجهاز ${unit.serial} أُرجع إلى المورّد أو أُتلف بعد ذلك، فلا يُحذف مستنده.`
  }
  return null
}

function listedUnitsProblem<Line extends LineWithUnits>(
  lines: readonly Line[],
  units: Rows<SerialUnit>,
  problemOf: (unit: SerialUnit, line: Line) => string | null,
): string | null {
  const seen = new Set<RecordId>()
  for (const line of lines) {
    if (!line.units?.length) continue
    if (line.units.length > roundHalfUp(line.qty))
      return `عدد الأجهزة المختارة أكثر من الكمية في سطر «${line.name}».`

    for (const listed of line.units) {
      const unit = byId(units).get(listed.id)
      if (!unit) return `الجهاز ${listed.serial} غير موجود في قائمة الأجهزة.`
      if (unit.productId !== line.productId) return `الجهاز ${unit.serial} ليس من صنف «${line.name}».`
      if (seen.has(unit.id)) return `الجهاز ${unit.serial} مذكور مرتين في المستند.`
      seen.add(unit.id)

      const problem = problemOf(unit, line)
      if (problem) return problem
    }
  }
  return null
}

function whereaboutsProblem(
  unit: SerialUnit,
  line: InvoiceLine,
  invoice: InvoiceToSave,
  { invoices, ...departures }: Omit<UnitBooks, 'serialUnits'>,
): string | null {
  const { serial } = unit
  const listings = listingsOf(unit.id, invoices, invoice.id)
  const { status, sale, departure } = replayUnit(unit, [...listings, ...departuresOf(unit.id, departures)])
  if (invoice.type === 'sale' && status !== 'stock') return notInStock(unit, sale?.number)

  const later = laterProblem(unit, listings, invoice.date)
  if (later || invoice.type === 'sale') return later ?? soldSinceProblem(unit, listings, invoice)
  if (departure) return `الجهاز ${serial} أُرجع إلى المورّد أو أُتلف بعد ذلك، فلا يتغيّر راجعه.`
  if (!sale) return `الجهاز ${serial} ليس مباعًا، فلا يُرجَع.`
  if (line.sourceId && line.sourceId !== sale.invoiceId)
    return `الجهاز ${serial} ليس على فاتورة البيع التي يُرجَع منها.`
  return null
}

/** Of two sales in a row, only one can have had the device, though it is on the shelf again. */
function soldSinceProblem(
  unit: SerialUnit,
  listings: ReturnType<typeof listingsOf>,
  { id = '', date, createdAt }: InvoiceToSave,
): string | null {
  if (!createdAt) return null
  const next = inDocumentOrder(listings).find(
    ({ invoice }) => oldestFirst({ id, date, createdAt }, invoice) < 0,
  )
  return next?.invoice.type === 'sale' ? deleteFirst(unit, next.invoice) : null
}

const deleteFirst = ({ serial }: Pick<SerialUnit, 'serial'>, { number }: InvoiceRecord) =>
  `للجهاز ${serial} مستند بعده (رقم ${number}). احذفه أولًا.`

function notInStock({ serial }: SerialUnit, soldOn: string | undefined): string {
  return soldOn ? `الجهاز ${serial} مباع في فاتورة رقم ${soldOn}.` : `الجهاز ${serial} ليس في المخزون.`
}

function laterProblem({ serial }: SerialUnit, listings: ReturnType<typeof listingsOf>, date: IsoDay) {
  const later = listings.find(({ invoice }) => invoice.date > date)
  return later
    ? `للجهاز ${serial} مستند بتاريخ لاحق (رقم ${later.invoice.number})، فلا يُسجَّل بتاريخ قبله.`
    : null
}
