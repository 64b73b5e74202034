/** Sales documents as they are stored: sales, returns and quotes share one record. */

import type { SoldRecipe } from '@/core/catalogue/recipes'
import { groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import type { BatchTake } from '@/core/stock/batches'
import type { MergedLine } from '@/core/stock/merge/mergedLine'
import type { SoldUnitRef } from '@/core/stock/serials'
import { joinArabic } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { Quantity } from '@/core/values/units'
import type { CustomerSnapshot } from './partyDetails'

export type DocumentType = 'sale' | 'return' | 'quote'

export type PaymentType = 'cash' | 'credit'

export type QuoteStatus = 'open' | 'accepted' | 'declined'

/** `value` is a percentage of the subtotal, or an amount in thousandths. */
export type Discount = { readonly mode: 'amount' | 'percent'; readonly value: number }

export const NO_DISCOUNT: Discount = { mode: 'amount', value: 0 }

export type InvoiceLine = MergedLine & {
  /** Absent on a line of free text. */
  readonly productId?: RecordId
  readonly name: string
  /** In the product's own unit, also where the line was entered in packs. */
  readonly qty: Quantity
  readonly unitPrice: MoneyAmount
  /** What one unit cost the business on the day it was sold. */
  readonly costAtSale?: MoneyAmount
  readonly unit?: string
  readonly packUnit?: string
  /** How many packs of `packUnit` were entered. */
  readonly packQty?: number
  readonly recipe?: SoldRecipe
  /** Ingredients that the customer asked to leave out. */
  readonly omit?: readonly RecordId[]
  /** The line is a paid option of a dish. */
  readonly addOn?: boolean
  /** The expiry batches that the goods left, or went back to. */
  readonly batches?: readonly BatchTake[]
  /** The serial-numbered devices on the line. */
  readonly units?: readonly SoldUnitRef[]
  readonly warrantyUntil?: IsoDay
  /**
   * Added to an older sale, in the units of that day: its goods had been counted in others since. On a return of goods that nobody
   * counts: when they were sold, if that was before another unit.
   */
  readonly addedAt?: IsoTime
  /** False on a return whose goods do not go back to stock. */
  readonly restock?: boolean
  /** On a return: the sale that the goods came from, and the index of its line. */
  readonly sourceId?: RecordId
  readonly sourceLine?: number
  /** On a project's claim: the line holds money back (and is negative), or releases it. */
  readonly hold?: 'retention' | 'release'
  /** The quantity is a measured area. */
  readonly area?: boolean
}

export type InvoiceRecord = StoredRecord &
  CustomerSnapshot & {
    readonly number: string
    readonly type: DocumentType
    /** Absent for a walk-in customer. */
    readonly customerId?: RecordId
    /** May be empty. */
    readonly customerName: string
    readonly customerPhone?: string
    readonly date: IsoDay
    readonly items: readonly InvoiceLine[]
    readonly discount?: Discount
    /** A percentage. */
    readonly taxRate?: number
    readonly subtotal: MoneyAmount
    readonly total: MoneyAmount
    readonly paymentType: PaymentType
    readonly dueDate?: IsoDay
    readonly notes?: string
    readonly projectId?: RecordId
    /** On a return: the one sale that it was made against. */
    readonly returnOfId?: RecordId
    readonly returnReason?: string
    /** The last day of a quote. */
    readonly validUntil?: IsoDay
    readonly quoteStatus?: QuoteStatus
    /** When the customer accepted the quote through its link. Only the web service writes it. */
    readonly acceptedAt?: IsoTime
    /** The sale that a quote became. */
    readonly convertedToId?: RecordId
    /** The quote was taken as a sales order. */
    readonly salesOrder?: boolean
    /** What the customer owed before this document; worked out once, then kept. */
    readonly priorBalance?: MoneyAmount
    /** The recurring invoice or the lease that issued it. */
    readonly recurringId?: RecordId
    /**
     * Where it came from: "recurring" for the runs of recurring invoices and leases, "exchange" for goods taken in one, and "terms"
     * for what a contract or a fund bills.
     */
    readonly source?: string
    /** The counter or delivery order that it settles, and that order's channel. */
    readonly orderId?: RecordId
    readonly channel?: string
    /** What its driver was short of when he was settled for this sale and perhaps others. */
    readonly shortfallId?: RecordId
    readonly workOrderId?: RecordId
    /** It was another customer's first, and another phone may have taken his money for it since. */
    readonly reassigned?: true
    /** Ids of the business's sale tags. */
    readonly tags?: readonly RecordId[]
    /** The number on the paper that the sale was first written on. */
    readonly paperRef?: string
    /** Records that look like this one and that the user declared to be others, and payments that he confirmed. */
    readonly notDuplicateOf?: readonly RecordId[]
  }

/** Those of walk-in customers are in no group. */
export const documentsByCustomer = groupedBy(({ customerId }: InvoiceRecord) => customerId || undefined)

const byReassigned = groupedBy(({ reassigned }: InvoiceRecord) => reassigned)

export function reassignedSales(documents: Rows<InvoiceRecord>): readonly InvoiceRecord[] {
  return byReassigned(documents).get(true) ?? NO_ROWS
}

/** The `source` of a sale whose payment the terms of its project rule. */
export const BILLED_BY_TERMS = 'terms'

/** A quote counts in no balance, debt or statement. */
export function isLedgerDoc(document: Pick<InvoiceRecord, 'type'>): boolean {
  return document.type !== 'quote'
}

export const DOC_TYPE_LABEL: Readonly<Record<DocumentType, string>> = {
  sale: 'فاتورة',
  quote: 'عرض سعر',
  return: 'راجع',
}

export const SALES_ORDER_LABEL = 'طلبية'

export function docTypeLabel({ type, salesOrder }: Pick<InvoiceRecord, 'type' | 'salesOrder'>): string {
  return type === 'quote' && salesOrder ? SALES_ORDER_LABEL : DOC_TYPE_LABEL[type]
}

/** "فاتورة #12". */
export function documentName(document: Pick<InvoiceRecord, 'type' | 'salesOrder' | 'number'>): string {
  return `${docTypeLabel(document)} #${document.number}`
}

/** "الفاتورة #12", or how many they are where they are more than may be named. */
export function invoicesNamed(numbers: readonly string[], most = 2): string {
  if (numbers.length > most) return counted(numbers.length, NOUNS.invoice)
  const noun = ['الفاتورة', 'الفاتورتين'][numbers.length - 1] ?? 'الفواتير'
  return `${noun} ${joinArabic(numbers.map((number) => `#${number}`))}`
}

/** Whoever stands on a document without a name. */
export const WALK_IN = 'زبون نقدي'

export function customerLabel({ customerName }: Pick<InvoiceRecord, 'customerName'>): string {
  return customerName || WALK_IN
}
