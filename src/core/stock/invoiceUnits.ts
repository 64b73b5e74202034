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
import type { SerialUnit, SoldUnitRef } from './serials'
import { type DepartureBooks, departuresOf } from './unitDepartures'
import { documentOf, listingsOf, misplacedAmong, replayUnit } from './unitStates'

type InvoiceToSave = Pick<InvoiceRecord, 'type' | 'date' | 'items'> & { readonly id?: RecordId }

type LineWithUnits = Pick<InvoiceLine, 'name' | 'productId' | 'qty' | 'units'>

type UnitBooks = DepartureBooks & Pick<Books, 'serialUnits' | 'invoices'>

/** Whether the devices of a stored one may stay on it, or leave it, is told by `unitsOrderProblem`. */
export function invoiceUnitsProblem(
  invoice: InvoiceToSave,
  units: Rows<SerialUnit>,
  invoices: Rows<InvoiceRecord>,
  { catalog, ...departures }: DepartureBooks & Pick<Books, 'catalog'> = {},
): string | null {
  if (invoice.type === 'quote') return null
  // The devices on the shelf of a deleted product have left the register with it.
  const isDeleted = ({ productId = '' }: InvoiceLine) => Boolean(catalog) && !byId(catalog).has(productId)
  const lines = invoice.items.map((line) =>
    isDeleted(line) ? { ...line, units: line.units?.filter(({ id }) => byId(units).has(id)) } : line,
  )
  return listedUnitsProblem(lines, units, (unit, line) =>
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

/**
 * Why a stored document may not become this one, or a deleted one come back: a device would be sold while somebody has
 * it, or come back unsold. To delete it is to leave it without lines.
 */
export function unitsOrderProblem(
  document: InvoiceRecord,
  { invoices, ...departures }: Omit<UnitBooks, 'serialUnits'>,
): string | null {
  const saved = [document]
  const items = [...(byId(invoices).get(document.id)?.items ?? NO_ROWS), ...document.items]
  for (const unit of items.flatMap(({ units = NO_ROWS }) => units)) {
    const left = departuresOf(unit.id, departures)
    const others = listingsOf(unit.id, invoices, document.id)
    // One that two phones sold at once may lose either sale.
    const before = misplacedAmong([...listingsOf(unit.id, invoices), ...left])
    const known = new Set(before.map((mention) => documentOf(mention).id))
    const misplaced = misplacedAmong([...others, ...listingsOf(unit.id, saved), ...left])
    const first = misplaced.find((mention) => !known.has(documentOf(mention).id))
    if (first) return misplacedProblem(unit, first, document)
  }
  return null
}

function misplacedProblem(
  { serial }: SoldUnitRef,
  mention: ReturnType<typeof misplacedAmong>[number],
  { id, date }: InvoiceRecord,
): string {
  if (!('invoice' in mention)) return `الجهاز ${serial} أُرجع إلى المورّد أو أُتلف بعد ذلك. احذف ذلك أولًا.`
  const { invoice } = mention
  if (invoice.id === id) return `للجهاز ${serial} مستند كُتب بعد هذا، فاكتب الجهاز في مستند جديد.`
  return invoice.date < date
    ? `للجهاز ${serial} مستند بتاريخ سابق (رقم ${invoice.number}). اجعله بهذا التاريخ أولًا.`
    : `للجهاز ${serial} مستند بعده (رقم ${invoice.number}). احذفه أولًا.`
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
  const listings = listingsOf(unit.id, invoices)
  const saved = listings.find((listing) => listing.invoice.id === invoice.id)?.invoice
  if (saved) {
    // It was sold or returned then, wherever it has gone since. Only a new day may fall before the papers that led there.
    const earlier = listings.filter((listing) => oldestFirst(listing.invoice, saved) < 0)
    return laterProblem(unit, earlier, invoice.date)
  }
  const { status, sale, departure } = replayUnit(unit, [...listings, ...departuresOf(unit.id, departures)])
  if (invoice.type === 'sale' && status !== 'stock') return notInStock(unit, sale?.number)

  const later = laterProblem(unit, listings, invoice.date)
  if (later || invoice.type === 'sale') return later
  if (departure) return `الجهاز ${serial} أُرجع إلى المورّد أو أُتلف بعد ذلك، فلا يتغيّر راجعه.`
  if (!sale) return `الجهاز ${serial} ليس مباعًا، فلا يُرجَع.`
  if (line.sourceId && line.sourceId !== sale.invoiceId)
    return `الجهاز ${serial} ليس على فاتورة البيع التي يُرجَع منها.`
  return null
}

function notInStock({ serial }: SerialUnit, soldOn: string | undefined): string {
  return soldOn ? `الجهاز ${serial} مباع في فاتورة رقم ${soldOn}.` : `الجهاز ${serial} ليس في المخزون.`
}

function laterProblem({ serial }: SerialUnit, listings: ReturnType<typeof listingsOf>, date: IsoDay) {
  const later = listings.find(({ invoice }) => invoice.date > date)
  return later
    ? `للجهاز ${serial} مستند بتاريخ لاحق (رقم ${later.invoice.number})، فلا يُسجَّل بتاريخ قبله.`
    : null
}
