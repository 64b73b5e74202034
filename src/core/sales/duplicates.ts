/**
 * Sales that may have been entered twice: typed again from the same paper, or counted already in the totals
 * that were carried over from before. Two papers with different numbers are two sales, however alike, and so are those of
 * two schedules.
 */
import { groupBy, groupedBy, NO_ROWS, perList, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type IsoDay, monthOf } from '@/core/values/days'
import { toLatinDigits } from '@/core/values/typedNumbers'
import { documentsByCustomer, type InvoiceRecord } from './invoice'
import type { PriorSale } from './priorSale'
import { hasAllComeBack, returnedFrom } from './returns'

export type DuplicateBooks = {
  readonly invoices: Rows<InvoiceRecord>
  readonly priorSales: Rows<PriorSale>
  /** The day on which the books began, where it was set. */
  readonly startDate: IsoDay | undefined
}

type SaleMatch = {
  readonly kind: 'invoice'
  readonly invoice: InvoiceRecord
  readonly why: 'ref' | 'same'
}

export type DuplicateMatch = SaleMatch | { readonly kind: 'prior'; readonly row: PriorSale }

/** A sale that is stored, or one that is still being drafted. */
export type SaleProbe = Pick<
  InvoiceRecord,
  'customerId' | 'total' | 'date' | 'createdAt' | 'recurringId' | 'notDuplicateOf'
> & {
  readonly id?: RecordId
  /** The number on its paper, as it was read or typed. */
  readonly ref?: string
}

const LONGEST_REF = 40

/** The form in which the numbers of two papers are compared. Empty where there is none. */
export function cleanRef(text: string | undefined): string {
  if (!text) return ''
  return toLatinDigits(text).replace(/\s+/g, '').replace(/^#/, '').toLowerCase().slice(0, LONGEST_REF)
}

/** The number of the paper that a sale was entered from. Imports have left it in its notes or its one line. */
export function paperRefOf({ paperRef, notes, items }: InvoiceRecord): string | undefined {
  if (paperRef) return cleanRef(paperRef) || undefined
  const [onlyLine, ...others] = items
  const left =
    /^\[استيراد #(.+?)] /.exec(notes ?? '') ??
    (others.length === 0 ? /^مبيعات من المنظومة السابقة #(.+)/.exec(onlyLine?.name ?? '') : null)
  return cleanRef(left?.[1]) || undefined
}

const isSale = ({ type }: InvoiceRecord) => type === 'sale'

const salesByRef = groupedBy((invoice: InvoiceRecord) => (isSale(invoice) ? paperRefOf(invoice) : undefined))

const dayAndTotal = ({ date, total }: Pick<InvoiceRecord, 'date' | 'total'>) => `${date} ${total}`

const salesByDayAndTotal = perList((ofCustomer: readonly InvoiceRecord[]) =>
  groupBy(ofCustomer.filter(isSale), dayAndTotal),
)

/** The sales that come in question, found through indexes: none is compared with every other. */
function likelySales(probe: SaleProbe, { invoices }: Pick<DuplicateBooks, 'invoices'>): SaleMatch[] {
  const ref = cleanRef(probe.ref)
  const { customerId, total, recurringId } = probe
  const ofPaper = ref ? (salesByRef(invoices).get(ref) ?? NO_ROWS) : NO_ROWS
  const his = customerId && total > 0 ? documentsByCustomer(invoices).get(customerId) : undefined
  const alike = salesByDayAndTotal(his).get(dayAndTotal(probe)) ?? NO_ROWS
  return [
    ...ofPaper
      .filter((sale) => !customerId || !sale.customerId || sale.customerId === customerId)
      .map((invoice) => ({ kind: 'invoice', invoice, why: 'ref' }) as const),
    ...alike
      .filter((sale) => !ref || !paperRefOf(sale))
      .filter((sale) => !recurringId || !sale.recurringId || sale.recurringId === recurringId)
      .map((invoice) => ({ kind: 'invoice', invoice, why: 'same' }) as const),
  ]
}

/** Whether a carried-over total may count the sale. One that was imported after the sale was written does not. */
function maySumUp(row: PriorSale, { createdAt, date }: SaleProbe, startDate: IsoDay | undefined): boolean {
  if (createdAt && row.createdAt && row.createdAt >= createdAt) return false
  if (row.period === 'day') return row.date === date
  return monthOf(row.date) === monthOf(date) && (!startDate || date < startDate)
}

export function saleDuplicates(probe: SaleProbe, books: DuplicateBooks): DuplicateMatch[] {
  const { id, notDuplicateOf = NO_ROWS } = probe
  const isAnother = ({ invoice }: SaleMatch) =>
    invoice.id !== id &&
    !notDuplicateOf.includes(invoice.id) &&
    !(id && invoice.notDuplicateOf?.includes(id)) &&
    !isUndone(invoice, books)
  const priors = (books.priorSales ?? NO_ROWS).filter(
    (row) => maySumUp(row, probe, books.startDate) && !notDuplicateOf.includes(row.id),
  )
  return [
    ...likelySales(probe, books).filter(isAnother),
    ...priors.map((row) => ({ kind: 'prior', row }) as const),
  ]
}

/** Its goods have all come back, as after a void. A sale written in its stead is the only one that counts. */
function isUndone(sale: InvoiceRecord, { invoices }: Pick<DuplicateBooks, 'invoices'>): boolean {
  return hasAllComeBack(sale, returnedFrom([sale.id], invoices))
}

export function invoiceDuplicates(invoice: InvoiceRecord, books: DuplicateBooks): DuplicateMatch[] {
  if (!isSale(invoice) || isUndone(invoice, books)) return []
  return saleDuplicates({ ...invoice, ref: paperRefOf(invoice) }, books)
}

/** Whoever copies a sale knows that there are others like it. */
export function markedAsCopy(copy: InvoiceRecord, invoices: Rows<InvoiceRecord>): InvoiceRecord {
  if (!isSale(copy)) return copy
  const alike = likelySales(copy, { invoices }).map(({ invoice }) => invoice.id)
  return alike.length > 0 ? { ...copy, notDuplicateOf: alike } : copy
}

export type Suspect = { readonly invoice: InvoiceRecord; readonly matches: readonly DuplicateMatch[] }

/** One customer's sales that may be entered twice. A pair stands under the sale that comes first. */
export function customerDuplicates(customerId: RecordId, books: DuplicateBooks): Suspect[] {
  const told = new Set<RecordId>()
  const his = documentsByCustomer(books.invoices).get(customerId) ?? NO_ROWS
  const alike = salesByDayAndTotal(his)
  const hasPriors = Boolean(books.priorSales?.length)
  // Nearly all of a long history stands alone, and seeing so is much cheaper than asking of each sale.
  const isAlone = (invoice: InvoiceRecord) =>
    !hasPriors && (alike.get(dayAndTotal(invoice)) ?? NO_ROWS).length < 2 && !paperRefOf(invoice)
  return his.flatMap((invoice) => {
    if (isAlone(invoice)) return NO_ROWS
    const matches = invoiceDuplicates(invoice, books).filter(
      (match) => match.kind === 'prior' || !told.has(match.invoice.id),
    )
    if (matches.length === 0) return []
    told.add(invoice.id)
    return { invoice, matches }
  })
}
