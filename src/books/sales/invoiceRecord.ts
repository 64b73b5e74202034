/** What is typed for a sale, a return or a quote, and how it becomes the stored document. */
import type { NewProducts } from '@/books/catalogue/newProducts'
import { cleanName, cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { CustomerSnapshot } from '@/core/sales/partyDetails'
import type { Payment } from '@/core/sales/payment'
import { derivedReturnOfId } from '@/core/sales/returns'
import { isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

type TypedField =
  | 'type'
  | 'customerId'
  | 'customerName'
  | 'customerPhone'
  | 'date'
  | 'items'
  | 'discount'
  | 'taxRate'
  | 'paymentType'
  | 'dueDate'
  | 'notes'
  | 'projectId'
  | 'validUntil'
  | 'quoteStatus'

/** An edit that leaves one of these out keeps what is stored. */
type LastingField =
  | 'returnReason'
  | 'salesOrder'
  | 'paperRef'
  | 'recurringId'
  | 'source'
  | 'orderId'
  | 'channel'
  | 'shortfallId'
  | 'workOrderId'

/** Read for a new document only: an edit never moves money. */
export type FirstMoney = {
  /** What is left to pay falls due by the terms agreed with the customer. */
  readonly dueByTerms?: boolean
  readonly initialPaid?: MoneyAmount
  readonly initialMethod?: string
  readonly initialBankAccountId?: RecordId
  /** The user whose drawer that cash goes into, or comes out of, where that is not the writer. */
  readonly initialDrawerOf?: string
  /** What is handed over in the same moment by other methods. */
  readonly alsoPaid?: readonly Pick<Payment, 'amount' | 'method' | 'bankAccountId' | 'note'>[]
  /** Leaves the customer's credit alone, for a caller who spends it himself. */
  readonly skipAutoCredit?: boolean
  /** The quote that this sale carries out, which is marked in the same moment. */
  readonly quoteId?: RecordId
  /** Made on purpose from another one, so that nobody is warned of how alike they are. */
  readonly isCopy?: boolean
  /** Sold long before it is written down, with the name and the costs on its paper. Others take today's. */
  readonly asWritten?: boolean
}

/** Read for an edit only. */
export type EditedMoney = {
  /** All that is to stand as paid on it: the newest payments give way, or one is added by the initial method. */
  readonly paidInAll?: MoneyAmount
  /** Somebody typed that. Otherwise it is only held to the new total, and says nothing of what came in. */
  readonly isPaidTyped?: boolean
  /** The document as the form opened it, and what was paid on it then. One that has changed since is not overwritten. */
  readonly opened?: { readonly invoice: InvoiceRecord; readonly paid: MoneyAmount }
}

export type InvoiceInput = Pick<InvoiceRecord, TypedField | LastingField> &
  FirstMoney &
  EditedMoney & {
    /** One that the books do not hold makes a new document under that id. */
    readonly id?: RecordId
    /** Goods that were typed on it and become products. */
    readonly newProducts?: NewProducts
    /** On a return: what was charged on the goods. Absent, it follows from the rate. */
    readonly taxAmount?: MoneyAmount
    /** On a return: those that its sales need. Others have those of the business. */
    readonly decimals?: number
  }

/** What a save works out for itself. */
type Derived = CustomerSnapshot &
  Pick<InvoiceRecord, 'id' | 'number' | 'customerId' | 'priorBalance' | 'items' | 'subtotal' | 'total'>

export function invoiceRecord(input: InvoiceInput, derived: Derived, stored?: InvoiceRecord): InvoiceRecord {
  const now = isoTime()
  return withoutAbsent({
    ...derived,
    type: input.type,
    customerName: cleanName(input.customerName),
    customerPhone: cleanText(input.customerPhone),
    date: input.date,
    discount: input.discount,
    taxRate: input.taxRate || undefined,
    paymentType: input.paymentType,
    dueDate: input.dueDate,
    notes: input.notes,
    projectId: input.projectId,
    returnOfId: derivedReturnOfId(input, stored),
    returnReason: cleanText(input.returnReason ?? stored?.returnReason),
    ...quoteFields(input, stored),
    ...originFields(input, stored),
    convertedToId: stored?.convertedToId,
    tags: stored?.tags,
    notDuplicateOf: stored?.notDuplicateOf,
    reassigned: isReassigned(derived, stored) || stored?.reassigned || undefined,
    createdAt: stored?.createdAt ?? now,
    updatedAt: now,
  })
}

const isReassigned = ({ customerId }: Derived, stored?: InvoiceRecord) =>
  Boolean(stored?.customerId) && stored?.customerId !== customerId

function quoteFields(input: InvoiceInput, stored?: InvoiceRecord): Partial<InvoiceRecord> {
  if (input.type !== 'quote') return {}
  return {
    validUntil: input.validUntil,
    quoteStatus: input.quoteStatus ?? 'open',
    salesOrder: (input.salesOrder ?? stored?.salesOrder) || undefined,
  }
}

function originFields(input: InvoiceInput, stored?: InvoiceRecord): Partial<InvoiceRecord> {
  return {
    recurringId: input.recurringId ?? stored?.recurringId,
    source: input.source ?? stored?.source,
    orderId: input.orderId ?? stored?.orderId,
    channel: input.channel ?? stored?.channel,
    shortfallId: input.shortfallId ?? stored?.shortfallId,
    workOrderId: input.workOrderId ?? stored?.workOrderId,
    paperRef: cleanText(input.paperRef) ?? stored?.paperRef,
    imported: stored?.imported,
  }
}
