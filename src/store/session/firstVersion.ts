/**
 * The first version knew no catalogue and no customers, only the names that had been typed on invoices.
 * The ids made here depend on the rows alone, so a move that is cut short and repeated makes no doubles.
 */

import type { Product } from '@/core/catalogue/product'
import { DEFAULT_PAYMENT_METHODS } from '@/core/money/paymentMethods'
import type { CustomerRecord } from '@/core/parties/parties'
import { groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { DEFAULT_SETTINGS, type StoredSettings } from '@/core/settings/settings'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { LegacyData } from './legacyData'

/** A row of its table "products". */
type TypedName = {
  readonly name: string
  readonly lastPrice?: MoneyAmount
  readonly usageCount?: number
  readonly lastUsedAt?: IsoTime
}

/**
 * Lies beneath the stored settings, so it fills only what they lack.
 */
const SETTINGS_SINCE: StoredSettings = {
  theme: DEFAULT_SETTINGS.theme,
  defaultTaxRate: 0,
  paymentMethods: DEFAULT_PAYMENT_METHODS,
  template: 'classic',
  logoPosition: 'start',
  showSignature: false,
  showStamp: true,
  terms: '',
  showTafqit: true,
  onboarded: true,
}

/**
 * Lists not rebuilt here, such as expenses, pass through as they are. Missing settings stay
 * undefined instead of turning into defaults.
 */
export function upgradeFirstVersion(data: LegacyData, products: Rows<unknown>, now: IsoTime): LegacyData {
  const customers = customersOf(data.invoices, now)
  // Both the keys and the later lookup go through cleanText, so an invoice finds the customer that
  // was made from its own name.
  const customerIds = new Map<string | undefined, RecordId>(customers.map(({ name, id }) => [name, id]))
  return {
    ...data,
    catalog: ((products ?? NO_ROWS) as readonly TypedName[]).map((row, at) => productOf(row, at, now)),
    customers,
    invoices: data.invoices.map((row) => completed(row, customerIds.get(cleanText(row.customerName)))),
    payments: data.payments.map((payment) => ({ ...payment, method: payment.method ?? 'cash' })),
    settings: data.settings && { ...SETTINGS_SINCE, ...withoutAbsent(data.settings) },
  }
}

/**
 * The id comes from the row's position, 0 giving legacy-product-1, so a repeated move must read
 * the table in the same order. Stock is not tracked, because the old rows hold no quantity.
 */
function productOf(row: TypedName, at: number, now: IsoTime): Product {
  return {
    id: `legacy-product-${at + 1}`,
    name: row.name,
    costPrice: 0,
    salePrice: row.lastPrice ?? 0,
    stock: 0,
    trackStock: false,
    usageCount: row.usageCount ?? 0,
    lastUsedAt: row.lastUsedAt ?? now,
  }
}

/**
 * One customer for each cleaned name, numbered in the order of the groups. The phone is the first
 * non-empty one among his invoices; without any, the field is left out.
 */
function customersOf(invoices: readonly InvoiceRecord[], now: IsoTime): CustomerRecord[] {
  const byName = groupBy(invoices, ({ customerName }) => cleanText(customerName))
  return [...byName].map(([name, his], at) =>
    withoutAbsent({
      id: `legacy-customer-${at + 1}`,
      name,
      phone: his.find(({ customerPhone }) => customerPhone)?.customerPhone,
      createdAt: now,
    }),
  )
}

/**
 * Fills only what is null or undefined, so a stored tax rate is kept, even 0. Without a matching
 * customer no customerId is written, not even an undefined one.
 */
function completed(invoice: InvoiceRecord, customerId: RecordId | undefined): InvoiceRecord {
  return {
    ...invoice,
    type: invoice.type ?? 'sale',
    taxRate: invoice.taxRate ?? 0,
    items: invoice.items.map((line) => ({ ...line, costAtSale: line.costAtSale ?? 0 })),
    ...(customerId && { customerId }),
  }
}
