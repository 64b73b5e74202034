/** The money of a repair: deposits on the way, and the one sale with which the device goes back. */
import { haveArrived } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { getSettings } from '@/books/frame/settings'
import { INVOICES_STILL_LOADING } from '@/books/frame/stillLoading'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { updateStamp } from '@/books/frame/updateStamp'
import { putEntry } from '@/books/parties/entries'
import { inUnitsNow } from '@/books/sales/copyInvoice'
import type { InvoiceInput } from '@/books/sales/invoiceRecord'
import { plannedInvoice } from '@/books/sales/saveInvoice'
import { tellCountsSince } from '@/books/stock/acrossPhones'
import { bankFor } from '@/core/money/paymentMethods'
import { NO_ROWS } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import {
  deliveryItems,
  deliveryNote,
  depositOf,
  isOpen,
  linesTotal,
  type WorkOrder,
  workOrderTitle,
} from '@/core/repairs/workOrders'
import { type InvoiceLine, NO_DISCOUNT } from '@/core/sales/invoice'
import { overpaidProblem } from '@/core/sales/payment'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { getData, storedRow } from '@/store/state/snapshot'
import { productNow } from '@/store/views/kept/products'
import { batchMerge } from '@/store/writes/batch'
import { addToList } from '@/store/writes/fieldValues'
import { requireUid } from '@/store/writes/paths'
import { customerOn, logRow, ticketOf } from './workOrders'

type Tender = {
  readonly date?: IsoDay
  readonly method?: string
  readonly bankAccountId?: RecordId
  readonly drawerOf?: string
}

type WorkOrderDeposit = Tender & {
  readonly amount: MoneyAmount
  /** Made by the form when it opens, so that a second press takes in nothing more. */
  readonly entryId?: RecordId
}

/** It is held for the customer as his credit. Gives the id of its entry on his account. */
export function takeWorkOrderDeposit(id: RecordId, deposit: WorkOrderDeposit): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const ticket = ticketOf(id)
    const { date = isoDay(), method = 'cash', entryId = newId() } = deposit
    if (storedRow('entries', entryId)) return entryId
    if (!isOpen(ticket)) throw new LedgerRefusal('سُلّم هذا الجهاز. سجّل الدفعة على فاتورته.')
    if (!(deposit.amount > 0)) throw new LedgerRefusal('المبلغ يجب أن يكون أكبر من صفر.')
    const amount = roundHalfUp(deposit.amount)
    if (amount === 0) throw new LedgerRefusal('تعذّر تسجيل العربون.')
    refuseIf(amountLimitProblem(amount))
    await assertPeriodOpen(date)

    const customer = customerOn(ticket)
    await together((writes) => {
      putEntry(writes, {
        id: entryId,
        // Its line on the account opens a receipt, from which a mistyped deposit is deleted.
        groupId: entryId,
        party: 'customer',
        partyId: customer.id,
        kind: 'credit',
        amount: -amount,
        date,
        method,
        bankAccountId: bankFor(method, deposit.bankAccountId),
        drawerOf: deposit.drawerOf,
        note: `عربون ${workOrderTitle(ticket.number)}`,
      })
      batchMerge(writes, 'workOrders', id, {
        customerId: customer.id,
        depositIds: addToList(entryId),
        ...updateStamp(),
      })
      customer.write(writes)
    })
    return entryId
  })
}

type WorkOrderDelivery = Tender & { readonly paidNow?: MoneyAmount }

/**
 * Gives the id of the sale, or nothing where the ticket has no line to bill. The sale is paid from what is handed over
 * now and then from the customer's credit, which holds the deposits.
 */
export function deliverWorkOrder(
  id: RecordId,
  delivery: WorkOrderDelivery = {},
): Promise<RecordId | undefined> {
  return inTurn(async () => {
    requireUid()
    const ticket = ticketOf(id)
    refuseIf(deliveryProblem(ticket))
    const { decimals } = await getSettings()
    const { items: lines } = inUnitsNow({ ...ticket, items: ticket.lines ?? NO_ROWS })
    const items = deliveryItems({ lines }, (productId) => productNow(productId)?.costPrice ?? 0)
    const customer = items.length > 0 ? customerOn(ticket) : undefined
    const sale = customer && deliverySale({ ...ticket, customerId: customer.id }, items, delivery, decimals)
    const planned = sale && (await plannedInvoice(sale))

    await together((writes) => {
      planned?.write(writes)
      tellCountsSince(writes, ticket)
      batchMerge(writes, 'workOrders', id, {
        status: 'delivered',
        ...(isOpen(ticket) && { log: addToList(logRow('delivered')) }),
        deliveredAt: isoTime(),
        invoiceId: sale?.id,
        ...(customer && { customerId: customer.id }),
        ...updateStamp(),
      })
      customer?.write(writes)
    })
    return sale?.id
  })
}

/** Once delivered, a device is delivered again only to bill it anew after its sale was deleted. */
function deliveryProblem(ticket: WorkOrder): string | null {
  const { invoiceId } = ticket
  if (isOpen(ticket)) return null
  if (!invoiceId || storedRow('invoices', invoiceId)) return 'سُلّم هذا الجهاز من قبل.'
  return haveArrived('invoices') ? null : INVOICES_STILL_LOADING
}

function deliverySale(
  ticket: WorkOrder,
  items: readonly InvoiceLine[],
  { date = isoDay(), paidNow = 0, method, bankAccountId, drawerOf }: WorkOrderDelivery,
  decimals: number,
): InvoiceInput & { readonly id: RecordId } {
  const total = linesTotal(items, decimals)
  const paid = Math.max(0, roundHalfUp(paidNow))
  refuseIf(overpaidProblem(paid, total))
  const { id, customerId, customerName, customerPhone } = ticket
  const isPaid = paid + depositOf(ticket, getData().entries) >= total
  return {
    // One sale for a ticket: two phones without a line write the same, and a deleted one can't return beside its successor.
    id: `${id}-sale`,
    type: 'sale',
    customerId,
    customerName,
    customerPhone,
    date,
    items,
    discount: NO_DISCOUNT,
    paymentType: isPaid ? 'cash' : 'credit',
    dueByTerms: true,
    ...(paid > 0 && {
      initialPaid: paid,
      initialMethod: method,
      initialBankAccountId: bankAccountId,
      initialDrawerOf: drawerOf,
    }),
    notes: deliveryNote(ticket),
    workOrderId: id,
  }
}
