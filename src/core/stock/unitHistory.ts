/** The life of one numbered device: received, sold, returned, repaired, sent back or written off. */
import type { Books } from '@/core/books'
import { supplierNameNow, underNameNow } from '@/core/parties/nameNow'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { WorkOrder } from '@/core/repairs/workOrders'
import { customerLabel } from '@/core/sales/invoice'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { numbersOf, type SerialUnit } from './serials'
import { type DepartureBooks, departuresOf, type UnitDeparture } from './unitDepartures'
import { inDocumentOrder, listingsOf, type UnitListing } from './unitStates'

/** It links to the one document that it tells of, where there is one. */
export type UnitEvent = {
  /**
   * "left" covers both a return to the supplier and a write-off; only the label tells them apart.
   */
  readonly kind: 'received' | 'sold' | 'returned' | 'repair' | 'left'
  readonly date: IsoDay
  readonly label: string
  readonly purchaseId?: RecordId
  readonly invoiceId?: RecordId
  readonly workOrderId?: RecordId
}

type UnitBooks = DepartureBooks &
  Pick<Books, 'purchases' | 'suppliers' | 'invoices' | 'customers' | 'workOrders'>

/** Oldest first. */
export function unitHistory(unit: SerialUnit, books: UnitBooks): UnitEvent[] {
  // Undefined is allowed in the type so that a work order without a serial can be looked up as
  // well.
  const numbers = new Set<string | undefined>(numbersOf(unit))
  const repairs = (books.workOrders ?? []).filter(
    ({ unitId, serial }) => unitId === unit.id || numbers.has(serial),
  )
  // The order of this list matters: the sort below is stable, so events of one day stay as they
  // stand here, with the receipt first and departures last. Sales and returns are put in document
  // order beforehand, because the day alone can't order two of them.
  const events = [
    receiptEvent(unit, books),
    ...inDocumentOrder(listingsOf(unit.id, books.invoices)).map((listing) => invoiceEvent(listing, books)),
    ...repairs.map(repairEvent),
    ...departuresOf(unit.id, books).map(departureEvent),
  ]
  return events.sort((a, b) => compareText(a.date, b.date))
}

function receiptEvent(
  { purchaseId, receivedOn }: SerialUnit,
  { purchases, suppliers }: UnitBooks,
): UnitEvent {
  // Without a purchase to ask, the date is the unit's own.
  if (!purchaseId) return { kind: 'received', date: receivedOn, label: 'سُجّل من المخزون الموجود' }
  const purchase = byId(purchases).get(purchaseId)
  // The id still stands on the unit but leads nowhere, so the event carries no link.
  if (!purchase) return { kind: 'received', date: receivedOn, label: 'استُلم بفاتورة شراء محذوفة' }

  const supplier = supplierNameNow(purchase, suppliers)
  const from = supplier ? ` من ${supplier}` : ''
  const bill = purchase.serial ? ` (فاتورة شراء رقم ${purchase.serial})` : ''
  // Takes the date of the bill rather than the unit's own, so the event moves along when the bill
  // is dated anew.
  return { kind: 'received', date: purchase.date, label: `استُلم${from}${bill}`, purchaseId }
}

function invoiceEvent({ invoice, line }: UnitListing, { customers }: UnitBooks): UnitEvent {
  const { id: invoiceId, number, date } = invoice
  // Quotes are dropped when the listings are gathered, so what is not a sale here is a return.
  if (invoice.type === 'sale') {
    return {
      kind: 'sold',
      date,
      label: `بيع إلى ${customerLabel(underNameNow(invoice, customers))} (فاتورة رقم ${number})`,
      invoiceId,
    }
  }
  // Only an explicit false keeps a device off the shelf; an absent value counts as restocked, as
  // it does in the replay of its state.
  const fate = line.restock === false ? '، ولم يعد للمخزون' : ''
  return { kind: 'returned', date, label: `أُرجع (راجع رقم ${number})${fate}`, invoiceId }
}

function repairEvent({ id, number, date, fault }: WorkOrder): UnitEvent {
  return { kind: 'repair', date, label: `استُلم للصيانة (تذكرة رقم ${number}): ${fault}`, workOrderId: id }
}

function departureEvent({ kind, document: { date } }: UnitDeparture): UnitEvent {
  return { kind: 'left', date, label: kind === 'sentBack' ? 'أُرجع إلى المورّد' : 'أُتلف' }
}
