/** New documents made from a stored one: a copy of it, or the sale that a quote becomes. */
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { tellCountsOfNow } from '@/books/stock/acrossPhones'
import { isSameSize, partCountedBefore } from '@/core/catalogue/packs'
import { copyProblem } from '@/core/projects/contract/claims'
import { statementSaleProblem } from '@/core/projects/fund/fundStatement'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { unitsTrulyOn } from '@/core/stock/recounts'
import { hasModule } from '@/core/trade/modules'
import { isoDay } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { exactQty, roundQty } from '@/core/values/units'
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

type Written = Pick<InvoiceRecord, 'id' | 'createdAt' | 'items'> & Partial<Pick<InvoiceRecord, 'type'>>

/**
 * The same goods for the same money, where some are counted in another unit by now: 60 cans for 5 cartons. Two boxes stay two boxes,
 * whatever they turned out to hold.
 */
export function inUnitsNow<Of extends Written>(document: Of): Of {
  // What comes back goes on speaking of its sale.
  if (document.type === 'return') return document
  const items = document.items.map((line) => {
    const units = unitsTrulyOn(document, line, getData().stockMoves)
    return units === 1 ? line : recountedLine(line, units)
  })
  return { ...document, items }
}

function recountedLine(line: InvoiceLine, units: number): InvoiceLine {
  const { costAtSale = 0 } = line
  const part = partCountedBefore(storedRow('catalog', line.productId ?? ''), units)
  const { packUnit = part?.unit, packQty = part ? line.qty : 0 } = line
  const exact = line.qty * units
  // What was a pack may be the very unit of today.
  const isPacked = packQty > 0 && !isSameSize(exact / packQty, 1)
  const qty = isPacked ? exactQty(exact) : packQty || roundQty(exact) || exact
  // Of a larger unit it may be a part that no digits tell wholly. The price then makes up for it.
  const times = line.qty / qty
  return withoutAbsent({
    ...line,
    qty,
    unitPrice: line.unitPrice * times,
    costAtSale: costAtSale * times,
    packUnit: isPacked ? packUnit : undefined,
    packQty: isPacked ? packQty : undefined,
    unit: undefined,
    addedAt: undefined,
    batches: undefined,
  })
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
    items: inUnitsNow(original).items.map(({ units: _units, warrantyUntil: _until, ...line }) => line),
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
    const { items, projectId } = inUnitsNow(quote)
    const terms = { ...termsOf(quote), items, projectId, dueByTerms: true, paymentType: 'cash' } as const
    const { write } = await plannedInvoice({ ...terms, id: saleId, type: 'sale', quoteId: id })
    await together((writes) => {
      write(writes)
      tellCountsOfNow(writes, { hasNoDay: true, follows: [quote] })
    })
    return saleId
  })
}

function termsOf({ customerId, customerName, customerPhone, discount, taxRate, notes }: InvoiceRecord) {
  return { customerId, customerName, customerPhone, discount, taxRate, notes, date: isoDay() }
}
