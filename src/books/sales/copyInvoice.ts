/** New documents made from a stored one: a copy of it, or the sale that a quote becomes. */
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { copyProblem } from '@/core/projects/contract/claims'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { isoDay } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { plannedInvoice, saveInvoice } from './saveInvoice'

/** Dated today and unpaid. The devices of the first are sold already, and a warranty starts anew. */
export async function duplicateInvoice(id: RecordId): Promise<RecordId | undefined> {
  const original = storedRow('invoices', id)
  if (!original) return undefined
  refuseIf(copyProblem(original))
  return saveInvoice({
    ...termsOf(original),
    type: original.type,
    items: original.items.map(({ units: _units, warrantyUntil: _until, ...line }) => line),
    paymentType: 'credit',
  })
}

/** Gives the sale's id. No money is taken with it. A quote that was converted before makes another sale. */
export function convertQuote(id: RecordId): Promise<RecordId | undefined> {
  const quote = storedRow('invoices', id)
  if (quote?.type !== 'quote') return Promise.resolve(undefined)

  // From the quote and what it made before, as they are at this press: a double tap, or two phones offline,
  // make one sale.
  const saleId = quote.convertedToId ? `${quote.convertedToId}-again` : `${id}-sale`
  return inTurn(async () => {
    if (storedRow('invoices', saleId)) return saleId
    const { items, projectId } = quote
    const terms = { ...termsOf(quote), items, projectId, paymentType: 'cash' } as const
    const { write } = await plannedInvoice({ ...terms, id: saleId, type: 'sale', quoteId: id })
    await together(write)
    return saleId
  })
}

function termsOf({ customerId, customerName, customerPhone, discount, taxRate, notes }: InvoiceRecord) {
  return { customerId, customerName, customerPhone, discount, taxRate, notes, date: isoDay() }
}
