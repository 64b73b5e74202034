/** What the audit trail keeps of a record. Each builder gives nothing for no record, and leaves blank fields out. */

import type { Product } from '@/core/catalogue/product'
import type { Shift } from '@/core/money/shift'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import type { ShopMembership } from '@/core/team/membership'
import type { AuditSnapshot } from './auditEvent'

/**
 * Lines beyond this number are not kept, so invoiceMoved does not notice a change confined to them
 * unless it also moves the total or another kept field.
 */
const MOST_LINES = 40

/**
 * A discount or tax rate of zero is turned into undefined and so left out. An invoice with a
 * discount of 0 therefore has the same snapshot as one with no discount, and invoiceMoved sees no
 * change between them.
 */
export function invoiceSnapshot(invoice: InvoiceRecord | null | undefined): AuditSnapshot | undefined {
  if (!invoice) return undefined
  const { number, type, date, customerName, total, discount, taxRate, items } = invoice
  return withoutBlanks({
    number,
    type,
    date,
    customerName,
    total,
    discount: discount?.value ? { mode: discount.mode, value: discount.value } : undefined,
    taxRate: taxRate || undefined,
    items: items.slice(0, MOST_LINES).map((line) => fieldsOf(line, ['name', 'qty', 'unitPrice'])),
  })
}

/** Whether an edit changed anything that the trail keeps of an invoice. */
export function invoiceMoved(before: InvoiceRecord | undefined, after: InvoiceRecord | undefined): boolean {
  // Comparing text works because the snapshot builders set the keys in a fixed order. Two missing
  // invoices count as equal, while one missing and one present count as moved.
  return JSON.stringify(invoiceSnapshot(before)) !== JSON.stringify(invoiceSnapshot(after))
}

export function paymentSnapshot(payment: Payment | null | undefined): AuditSnapshot | undefined {
  return fieldsOf(payment, ['amount', 'method', 'date', 'invoiceId'])
}

/**
 * A variance or count of 0 stays in the snapshot, since zero is not a blank.
 */
export function shiftSnapshot(shift: Shift | null | undefined): AuditSnapshot | undefined {
  return fieldsOf(shift, [
    'openedAt',
    'openedByName',
    'float',
    'closedAt',
    'counted',
    'expected',
    'variance',
    'leftInShop',
    'note',
  ])
}

export function priceSnapshot(product: Product | null | undefined): AuditSnapshot | undefined {
  return fieldsOf(product, ['name', 'salePrice', 'costPrice'])
}

export function memberSnapshot(
  member: Pick<ShopMembership, 'name' | 'role' | 'grants'> | null | undefined,
): AuditSnapshot | undefined {
  // An empty grants object is not blank to withoutBlanks, so the field has to be left out by name.
  const hasGrants = Object.keys(member?.grants ?? {}).length > 0
  return fieldsOf(member, hasGrants ? ['name', 'role', 'grants'] : ['name', 'role'])
}

function fieldsOf<Row extends object>(
  row: Row | null | undefined,
  names: readonly (keyof Row & string)[],
): AuditSnapshot | undefined {
  return row ? withoutBlanks(Object.fromEntries(names.map((name) => [name, row[name]]))) : undefined
}

/**
 * Only undefined and the empty string are dropped; null, 0 and false stay. Nested values are not
 * looked into.
 */
function withoutBlanks(fields: AuditSnapshot): AuditSnapshot {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined && value !== ''))
}
