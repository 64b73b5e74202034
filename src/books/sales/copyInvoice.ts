/** New documents made from a stored one: a copy of it, or the sale that a quote becomes. */
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { copyProblem } from '@/core/projects/contract/claims'
import { statementSaleProblem } from '@/core/projects/fund/fundStatement'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { hasModule } from '@/core/trade/modules'
import { isoDay } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { plannedInvoice, saveInvoice } from './saveInvoice'

/** Whether each piece of this product is sold under its own number. */
export function sellsDevices(productId: RecordId | undefined): boolean {
  const { settings } = getData()
  const isSerialized = productId !== undefined && storedRow('catalog', productId)?.serialized === true
  return isSerialized && settings !== undefined && hasModule(settings, 'serials')
}

/** Whether a new sale of these goods has to name numbered devices, for which only the editor can ask. */
export function asksForDevices(id: RecordId): boolean {
  return storedRow('invoices', id)?.items.some(({ productId }) => sellsDevices(productId)) ?? false
}

/** Dated today and unpaid. The devices of the first are sold already, and a warranty starts anew. */
export async function duplicateInvoice(id: RecordId): Promise<RecordId | undefined> {
  const original = storedRow('invoices', id)
  if (!original) return undefined
  const { projectHolds, fundStatements } = getData()
  refuseIf(copyProblem(original, projectHolds) ?? statementSaleProblem(id, fundStatements))
  return saveInvoice({
    ...termsOf(original),
    type: original.type,
    dueByTerms: original.type === 'sale',
    items: original.items.map(({ units: _units, warrantyUntil: _until, ...line }) => line),
    paymentType: 'credit',
    isCopy: true,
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
    const terms = { ...termsOf(quote), items, projectId, dueByTerms: true, paymentType: 'cash' } as const
    const { write } = await plannedInvoice({ ...terms, id: saleId, type: 'sale', quoteId: id })
    await together(write)
    return saleId
  })
}

function termsOf({ customerId, customerName, customerPhone, discount, taxRate, notes }: InvoiceRecord) {
  return { customerId, customerName, customerPhone, discount, taxRate, notes, date: isoDay() }
}
