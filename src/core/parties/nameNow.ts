/** A paper keeps the name that its party bore when it was written. Lists and greetings call him by the present one. */
import type { Cheque } from '@/core/money/cheques'
import { byId, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { CustomerRecord, SupplierRecord } from './parties'

type Written = { readonly customerId?: RecordId; readonly customerName?: string }

/** `writtenName` is the one on the paper, where that is another. */
export type ListedByName<Row extends Written> = Row & { readonly writtenName?: string }

type Customers = Rows<Pick<CustomerRecord, 'id' | 'name'>>

export function underNameNow<Row extends Written>(row: Row, customers: Customers): ListedByName<Row> {
  const { customerId, customerName: writtenName } = row
  const known = customerId ? byId(customers).get(customerId) : undefined
  if (!known || known.name === writtenName) return row
  return Object.assign({}, row, { customerName: known.name, writtenName })
}

type Bill = { readonly supplierId?: RecordId; readonly supplierName?: string }

/** Empty on a bill that names nobody. */
export function supplierNameNow(
  { supplierId = '', supplierName = '' }: Bill,
  suppliers: Rows<Pick<SupplierRecord, 'id' | 'name'>>,
): string {
  return byId(suppliers).get(supplierId)?.name || supplierName
}

type Parties = { readonly customers?: Customers; readonly suppliers?: Customers }

/** Received from a customer, or issued to a supplier. */
export function chequeUnderNameNow(cheque: Cheque, { customers, suppliers }: Parties): Cheque {
  const party = byId(cheque.kind === 'received' ? customers : suppliers).get(cheque.partyId ?? '')
  return !party || party.name === cheque.partyName ? cheque : { ...cheque, partyName: party.name }
}

/** Finds the documents that mention a text, letter for letter: in their number, their customer's name, or a line. */
export function mentions(text: string, customers: Customers): (document: InvoiceRecord) => boolean {
  const called = new Set(customers?.filter(({ name }) => name.includes(text)).map(({ id }) => id))
  return ({ number, customerId = '', customerName, items }) =>
    number?.includes(text) ||
    customerName?.includes(text) ||
    called.has(customerId) ||
    items.some(({ name }) => name?.includes(text))
}
