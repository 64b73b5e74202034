/** New documents made from a stored one: a copy of it, or the sale that a quote becomes. */
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { isoDay } from '@/core/values/days'
import { storedRow } from '@/store/state/snapshot'
import { userDoc } from '@/store/writes/paths'
import { updateDoc } from '@/store/writes/primitives'
import { saveInvoice } from './saveInvoice'

/** Dated today and unpaid. The devices of the first are sold already, and a warranty starts anew. */
export async function duplicateInvoice(id: RecordId): Promise<RecordId | undefined> {
  const original = storedRow('invoices', id)
  if (!original) return undefined
  return saveInvoice({
    ...termsOf(original),
    type: original.type,
    items: original.items.map(({ units: _units, warrantyUntil: _until, ...line }) => line),
    paymentType: 'credit',
  })
}

/** Gives the sale's id. No money is taken with it. */
export async function convertQuote(id: RecordId): Promise<RecordId | undefined> {
  const quote = storedRow('invoices', id)
  if (quote?.type !== 'quote') return undefined

  const { items, projectId } = quote
  const saleId = await saveInvoice({ ...termsOf(quote), type: 'sale', items, paymentType: 'cash', projectId })
  await updateDoc(userDoc('invoices', id), { quoteStatus: 'accepted', convertedToId: saleId })
  return saleId
}

function termsOf({ customerId, customerName, customerPhone, discount, taxRate, notes }: InvoiceRecord) {
  return { customerId, customerName, customerPhone, discount, taxRate, notes, date: isoDay() }
}
