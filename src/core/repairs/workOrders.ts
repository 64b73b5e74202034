/** A repair ticket: a customer's device from its intake to its delivery, and the money on it. */
import type { Books } from '@/core/books'
import { spentOnAccount } from '@/core/parties/balances'
import { entriesByCustomer } from '@/core/parties/partyEntry'
import { byId, type Rows } from '@/core/records/lists'
import { cleanName, cleanText, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { daysBetween, type IsoDay, type IsoTime, isoDay } from '@/core/values/days'
import { lineTotal, type MoneyAmount } from '@/core/values/money'
import { clamp, isFiniteNumber, sumOf } from '@/core/values/numbers'

export const WORK_ORDER_STATUSES = ['received', 'checking', 'waiting', 'ready', 'delivered'] as const

export type WorkOrderStatus = (typeof WORK_ORDER_STATUSES)[number]

export type WorkOrderLine = {
  readonly productId?: RecordId
  readonly name: string
  readonly qty: number
  readonly unitPrice: MoneyAmount
  readonly kind: 'part' | 'labour'
  /** Added to an older ticket: its goods are counted in another unit since. */
  readonly addedAt?: IsoTime
}

export type WorkOrderLogRow = {
  readonly status: WorkOrderStatus
  readonly at: IsoTime
  readonly by?: string
  readonly byName?: string
}

export type WorkOrder = StoredRecord & {
  readonly number: string
  /** The day of the intake. */
  readonly date: IsoDay
  readonly customerId: RecordId
  readonly customerName: string
  readonly customerPhone?: string

  /** Make and model. */
  readonly device: string
  /** Both numbers are normalised. */
  readonly serial?: string
  readonly serial2?: string
  /** The registered unit that carries `serial`, when the device is one of our own. */
  readonly unitId?: RecordId
  /** In the customer's words. */
  readonly fault: string
  /** What was handed in with the device. */
  readonly accessories?: readonly string[]
  readonly condition?: string
  /** For the workshop alone: never printed or shared. */
  readonly note?: string

  readonly status: WorkOrderStatus
  /** One row for each status entered, oldest first. */
  readonly log: readonly WorkOrderLogRow[]
  readonly promisedOn?: IsoDay
  /** False keeps the customer from being told when the device is ready. */
  readonly notifyReady?: boolean
  /** The device goes back as it came. */
  readonly unrepaired?: boolean
  readonly deliveredAt?: IsoTime

  readonly estimate?: MoneyAmount
  readonly lines?: readonly WorkOrderLine[]
  /** The customer's credit entries that hold the deposits. */
  readonly depositIds?: readonly RecordId[]
  /** The sale made at the delivery; absent when there was nothing to bill. */
  readonly invoiceId?: RecordId
}

export type TicketFigures = {
  readonly deposit: MoneyAmount
  readonly planned: MoneyAmount
  readonly due: MoneyAmount
  readonly invoice?: InvoiceRecord
  /** Its sale was deleted, so it may be delivered again. */
  readonly invoiceMissing: boolean
  /** How long the device is, or was, in the shop. */
  readonly days: number
  readonly late: boolean
}

export type TicketBooks = Pick<Books, 'entries' | 'invoices'>

export const STATUS_LABEL = {
  received: 'تم الاستلام',
  checking: 'قيد الفحص',
  waiting: 'بانتظار القطع',
  ready: 'جاهز للتسليم',
  delivered: 'تم التسليم',
} as const satisfies Record<WorkOrderStatus, string>

/** The words on the button that takes a ticket one step further. */
export const NEXT_ACTION: Readonly<Partial<Record<WorkOrderStatus, string>>> = {
  received: 'ابدأ الفحص',
  checking: 'الجهاز جاهز',
  waiting: 'الجهاز جاهز',
  ready: 'تسليم الجهاز',
}

export const LINE_KIND_LABEL = { part: 'قطعة', labour: 'مصنعية' } as const satisfies Record<
  WorkOrderLine['kind'],
  string
>

export const COMMON_ACCESSORIES = [
  'الشاحن',
  'الكابل',
  'الغطاء',
  'الشريحة',
  'بطاقة الذاكرة',
  'العلبة',
] as const

export function isWorkOrderStatus(value: unknown): value is WorkOrderStatus {
  return WORK_ORDER_STATUSES.some((status) => status === value)
}

/** A ticket must not drop out of sight for a status that this version does not know. */
export function knownStatus(status: string | undefined): WorkOrderStatus {
  return isWorkOrderStatus(status) ? status : 'received'
}

/** Until the device may go back, whether it was repaired is not settled. */
export function statusLabel({ status, unrepaired }: Pick<WorkOrder, 'status' | 'unrepaired'>): string {
  const isGivenUp = unrepaired && (status === 'ready' || status === 'delivered')
  return isGivenUp ? `${STATUS_LABEL[status]} (لم يتم الإصلاح)` : STATUS_LABEL[knownStatus(status)]
}

export function isOpen({ status }: Pick<WorkOrder, 'status'>): boolean {
  return status !== 'delivered'
}

/** Where a ticket may be moved by hand. Only the delivery makes it delivered, and that is for good. */
export function statusChoices(current: WorkOrderStatus): WorkOrderStatus[] {
  if (current === 'delivered') return []
  return WORK_ORDER_STATUSES.filter((status) => status !== current && status !== 'delivered')
}

/** When the ticket last entered a status. */
export function reachedAt({ log }: Pick<WorkOrder, 'log'>, status: WorkOrderStatus): IsoTime | null {
  return log.findLast((row) => row.status === status)?.at ?? null
}

export function workOrderTitle(number?: string): string {
  return number ? `تذكرة صيانة رقم ${number}` : 'تذكرة صيانة'
}

export function deliveryNote({ number, device }: Pick<WorkOrder, 'number' | 'device'>): string {
  return `${workOrderTitle(number)}: ${device}`
}

export function linesTotal(
  lines: Rows<Pick<WorkOrderLine, 'unitPrice' | 'qty'>>,
  decimals: number,
): MoneyAmount {
  return sumOf(lines, ({ unitPrice, qty }) => lineTotal(unitPrice, qty, decimals))
}

/**
 * What the repair costs and what is still to pay. The estimate counts only until there are lines, and for nothing
 * once the repair is given up.
 */
export function ticketCharge(
  { lines, estimate = 0, unrepaired }: Pick<WorkOrder, 'lines' | 'estimate' | 'unrepaired'>,
  deposit: MoneyAmount,
  decimals: number,
): Pick<TicketFigures, 'deposit' | 'planned' | 'due'> {
  const expected = unrepaired ? 0 : estimate
  const planned = lines?.length ? linesTotal(lines, decimals) : expected
  return { deposit, planned, due: Math.max(0, planned - deposit) }
}

/**
 * What he paid ahead, less what he has had back of it or spent on something else. Once the repair is billed, all of it:
 * the sale took it.
 */
export function depositOf(
  { depositIds, invoiceId }: Pick<WorkOrder, 'depositIds' | 'invoiceId'>,
  entries: TicketBooks['entries'],
): MoneyAmount {
  const deposits = [...new Set(depositIds)].flatMap((id) => byId(entries).get(id) ?? [])
  const paid = sumOf(deposits, ({ amount }) => Math.abs(amount))
  const [deposit] = deposits
  if (!deposit || invoiceId) return paid
  const held = -spentOnAccount(entriesByCustomer(entries).get(deposit.partyId))
  return clamp(held, 0, paid)
}

export function ticketFigures(
  ticket: WorkOrder,
  { entries, invoices }: TicketBooks,
  decimals: number,
  today: IsoDay = isoDay(),
): TicketFigures {
  const { invoiceId, promisedOn, deliveredAt } = ticket
  const open = isOpen(ticket)
  const invoice = invoiceId ? byId(invoices).get(invoiceId) : undefined
  const lastDay = !open && deliveredAt ? deliveredAt.slice(0, 10) : today
  return {
    ...ticketCharge(ticket, depositOf(ticket, entries), decimals),
    invoice,
    invoiceMissing: !open && !!invoiceId && !invoice,
    days: Math.max(0, daysBetween(ticket.date, lastDay)),
    late: open && !!promisedOn && promisedOn < today,
  }
}

/** The lines of the sale that the delivery makes. Labour costs nothing here: wages are booked elsewhere. */
export function deliveryItems(
  { lines = [] }: Pick<WorkOrder, 'lines'>,
  costOf: (productId: RecordId) => MoneyAmount = () => 0,
): InvoiceLine[] {
  return lines.flatMap(({ kind, ...line }) => {
    const { productId, name, qty } = line
    if (!(qty > 0) || !cleanText(name)) return []
    const costAtSale = kind === 'part' && productId ? costOf(productId) : 0
    return withoutAbsent({ ...line, name: cleanName(name), costAtSale })
  })
}

export function intakeProblem(
  input: Partial<Pick<WorkOrder, 'customerName' | 'device' | 'fault' | 'estimate' | 'date' | 'promisedOn'>>,
): string | null {
  const { estimate = 0, date, promisedOn } = input
  if (!cleanText(input.customerName)) return 'اكتب اسم الزبون.'
  if (!cleanText(input.device)) return 'اكتب نوع الجهاز.'
  if (!cleanText(input.fault)) return 'اكتب العطل كما وصفه الزبون.'
  if (!isFiniteNumber(estimate) || estimate < 0) return 'التكلفة التقديرية غير صحيحة.'
  if (date && promisedOn && promisedOn < date) return 'موعد التسليم قبل تاريخ الاستلام.'
  return null
}

export function lineProblem({ name, qty, unitPrice }: Partial<WorkOrderLine>): string | null {
  if (!cleanText(name)) return 'اكتب اسم القطعة أو المصنعية.'
  if (!isFiniteNumber(qty) || qty <= 0) return 'الكمية يجب أن تكون أكثر من صفر.'
  if (!isFiniteNumber(unitPrice) || unitPrice < 0) return 'السعر غير صحيح.'
  return null
}
