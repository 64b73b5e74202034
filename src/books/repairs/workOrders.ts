/** A repair ticket: the device comes in, is worked on, and what was done to it is noted. */
import type { NewProducts } from '@/books/catalogue/newProducts'
import { haveArrived, wholeList } from '@/books/frame/arrival'
import { currentSeries, nextSerial, type Serial } from '@/books/frame/numbering'
import { putEdited } from '@/books/frame/putEdited'
import { getSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { updateStamp } from '@/books/frame/updateStamp'
import { type PlannedCustomer, plannedCustomer } from '@/books/parties/customers'
import { NO_ROWS } from '@/core/records/lists'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import {
  cleanLines,
  intakeFields,
  linesProblem,
  type WorkOrderInput,
  type WorkOrderLineInput,
} from '@/core/repairs/intake'
import {
  depositOf,
  intakeProblem,
  isOpen,
  isWorkOrderStatus,
  type WorkOrder,
  type WorkOrderLine,
  type WorkOrderLogRow,
  type WorkOrderStatus,
} from '@/core/repairs/workOrders'
import { numberInSeries } from '@/core/sales/documentNumbers'
import { typedAgain } from '@/core/stock/merge/mergedLine'
import { linesWithTimes } from '@/core/stock/recounts'
import { isoDay, isoTime } from '@/core/values/days'
import { changedElsewhere, LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { getData, storedRow } from '@/store/state/snapshot'
import { serverTime } from '@/store/sync/serverClock'
import { sendViaWhatsApp, type WaSendResult } from '@/store/webService/whatsapp'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { addToList } from '@/store/writes/fieldValues'
import { currentActor, currentUid, requireUid } from '@/store/writes/paths'

const BILLED = 'سُلّم الجهاز وصدرت فاتورته. عدّل الفاتورة نفسها عند الحاجة.'

export function ticketOf(id: RecordId): WorkOrder {
  const ticket = storedRow('workOrders', id)
  if (!ticket) throw new LedgerRefusal('تذكرة الصيانة هذه غير موجودة.')
  return ticket
}

export function logRow(status: WorkOrderStatus): WorkOrderLogRow {
  const actor = currentActor()
  return withoutAbsent({ status, at: isoTime(), by: actor?.uid ?? currentUid(), byName: actor?.name })
}

/** Tells its customer that he can fetch his device. */
export function notifyWorkOrder(id: RecordId): Promise<WaSendResult> {
  return sendViaWhatsApp('workorder', id)
}

/** Gives the id of the ticket. A customer who is not known yet is added with it. */
export function saveWorkOrder(input: WorkOrderInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const stored = input.id ? storedRow('workOrders', input.id) : undefined
    const date = input.date ?? stored?.date ?? isoDay()
    refuseIf(
      intakeProblem({ ...input, date }) ?? amountLimitProblem(input.estimate ?? 0, 'التكلفة التقديرية'),
    )
    if (input.lines) {
      refuseIf(stored && billedProblem(stored))
      refuseIf(linesProblem(input.lines, (await getSettings()).decimals))
    }
    const customer = customerOf(input, stored)
    const fields = { ...intakeFields(input, stored, wholeList('serialUnits')), date, customerId: customer.id }
    const serial = stored ? undefined : await nextTicketNumber()
    const id = stored?.id ?? input.id ?? newId()

    await together((writes) => {
      if (stored) putEdited(writes, 'workOrders', { ...stored, ...fields }, stored)
      else {
        const { customerName, device, fault } = input
        batchPut(
          writes,
          'workOrders',
          withoutAbsent({
            customerName,
            device,
            fault,
            ...fields,
            id,
            number: serial?.number ?? '',
            status: 'received',
            log: [logRow('received')],
            createdAt: isoTime(),
          }),
        )
      }
      serial?.take(writes)
      customer.write(writes)
    })
    return id
  })
}

/** A deposit is credit of the customer who paid it. Under another one the ticket would count money that he can't spend. */
function customerOf(input: WorkOrderInput, stored: WorkOrder | undefined): PlannedCustomer {
  const { customerId, customerName: name, customerPhone: phone } = input
  const isSameName = stored?.customerName === name.trim()
  const staysWith = stored && (holdsDeposit(stored) || (!customerId && isSameName))
  if (staysWith) return customerOn({ ...stored, customerName: name })
  if (customerId) return asTheyAre(customerId)
  const planned = plannedCustomer({ name, phone })
  if (!planned) throw new LedgerRefusal('اكتب اسم الزبون.')
  return planned
}

/** A deposit that is yet to be read on this device is none that was deleted. */
function holdsDeposit(ticket: WorkOrder): boolean {
  const entries = wholeList('entries')
  return entries ? depositOf(ticket, entries) > 0 : Boolean(ticket.depositIds?.length)
}

/** Whom the money of a ticket concerns. One who was deleted meanwhile gets a new account, or nobody would see it. */
export function customerOn(
  ticket: Pick<WorkOrder, 'customerId' | 'customerName' | 'customerPhone'>,
): PlannedCustomer {
  const { customerId, customerName: name, customerPhone: phone } = ticket
  const isGone = haveArrived('customers') && !storedRow('customers', customerId)
  return (isGone && plannedCustomer({ name, phone })) || asTheyAre(customerId)
}

const asTheyAre = (id: RecordId): PlannedCustomer => ({ id, write: () => {} })

async function nextTicketNumber(): Promise<Pick<Serial, 'take'> & { readonly number: string }> {
  const series = currentSeries()
  const given = new Set(getData().workOrders?.map(({ number }) => number))
  const taken = (serial: number) => given.has(numberInSeries(serial, series))
  const { value, take } = await nextSerial('nextWorkOrderNumber', { taken })
  return { number: numberInSeries(value, series), take }
}

/**
 * The list takes the place of the stored one. An empty one clears it. A form names the lines with which it `opened`,
 * so that it takes off none that was added since.
 */
export function setWorkOrderLines(
  id: RecordId,
  lines: readonly WorkOrderLineInput[],
  opened?: readonly WorkOrderLine[],
  newProducts?: NewProducts,
): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const ticket = ticketOf(id)
    refuseIf(billedProblem(ticket))
    if (opened && !isEqual(opened, ticket.lines ?? NO_ROWS)) throw changedElsewhere()
    refuseIf(linesProblem(lines, (await getSettings()).decimals))
    const putProducts = await newProducts?.planned()
    await together((writes) => {
      batchMerge(writes, 'workOrders', id, { lines: linesInTheirUnits(lines, ticket), ...updateStamp() })
      putProducts?.(writes)
    })
  })
}

/** What stood on the ticket goes on speaking of the unit of its day, and what is added of today's. */
function linesInTheirUnits(
  lines: readonly WorkOrderLineInput[],
  ticket: WorkOrder,
): readonly WorkOrderLine[] {
  const stood = { ...ticket, items: ticket.lines ?? NO_ROWS }
  return linesWithTimes(typedAgain(cleanLines(lines), stood.items), stood, {
    costOf: ({ unitPrice }) => unitPrice,
    isAsTyped: ({ unitPrice }, { unitPrice: before }) => unitPrice === before,
    moves: getData().stockMoves,
    now: serverTime(),
  })
}

function billedProblem(ticket: WorkOrder): string | null {
  const { invoiceId } = ticket
  return !isOpen(ticket) && invoiceId && storedRow('invoices', invoiceId) ? BILLED : null
}

type StatusOptions = {
  /** The device goes back as it came. Left out, that stays as it is. */
  readonly unrepaired?: boolean
}

/** Only the delivery makes a ticket delivered. */
export function setWorkOrderStatus(
  id: RecordId,
  status: WorkOrderStatus,
  { unrepaired }: StatusOptions = {},
): Promise<void> {
  return inTurn(async () => {
    requireUid()
    if (!isWorkOrderStatus(status) || status === 'delivered') throw new LedgerRefusal('اختر حالة صحيحة.')
    const ticket = ticketOf(id)
    if (!isOpen(ticket)) throw new LedgerRefusal('سُلّم هذا الجهاز، فلا تتغير حالته.')
    const isNew = status !== ticket.status
    if (!isNew && unrepaired === undefined) return
    await together((writes) =>
      batchMerge(writes, 'workOrders', id, {
        ...(isNew && { status, log: addToList(logRow(status)) }),
        ...(unrepaired !== undefined && { unrepaired: unrepaired || undefined }),
        ...updateStamp(),
      }),
    )
  })
}

/** His deposits stay on his account as credit, and the sale of the delivery stays as it is. */
export function deleteWorkOrder(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const ticket = storedRow('workOrders', id)
    if (ticket) await together((writes) => deleteWithTrail(writes, 'workOrders', ticket))
  })
}
