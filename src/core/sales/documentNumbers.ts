/**
 * The numbers of sales documents: how they are written, which are taken, and which were given twice.
 * Sales, quotes and returns of one series share one counter. The owner's series is the empty one.
 */
import { SERIES_LETTERS } from '@/core/money/paymentMethods'
import { groupBy, groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { DocumentType, InvoiceRecord } from './invoice'

/** What is left of a deleted document or voucher, so that a gap in the numbers is explained. */
export type VoidRecord = StoredRecord & {
  readonly number: string
  readonly kind: DocumentType | 'receipt' | 'payout'
  readonly date: IsoDay
  readonly total: MoneyAmount
  /** The name of the customer or supplier. */
  readonly party?: string
  /** Whose sale it was: money may still come in for it once the trash is empty. */
  readonly customerId?: RecordId
  readonly deletedAt: IsoTime
  readonly deletedBy?: string
  readonly deletedByName?: string
}

/** A void before it is stamped with its id and with who deleted when. */
export type VoidedPaper = Pick<VoidRecord, 'number' | 'kind' | 'date' | 'total' | 'party' | 'customerId'>

/**
 * Made from the record that bore the number, so that two phones which delete it offline void the number once. The number
 * is part of it: a record that is made again under its old id bears another, and both stay void.
 */
export function voidId({ kind, number }: Pick<VoidRecord, 'kind' | 'number'>, recordId: RecordId): RecordId {
  return `void-${kind}-${recordId}-${number}`.replaceAll('/', '-')
}

/** The record that bore the number. */
export function voidedRecordId({ id, kind, number }: Pick<VoidRecord, 'id' | 'kind' | 'number'>): RecordId {
  return id.slice(`void-${kind}-`.length, -`-${number}`.length)
}

export function voidOfDocument(document: InvoiceRecord): VoidedPaper {
  const { number, type, date, total, customerName, customerId } = document
  // The oldest documents were stored without a type.
  const kind = type ?? 'sale'
  return withoutAbsent({ number, kind, date, total, party: customerName || undefined, customerId })
}

type Numbered = Pick<InvoiceRecord, 'id' | 'number' | 'createdAt'>

type Voided = Pick<VoidRecord, 'number' | 'kind'>

/** Far beyond it, one more is the same number again, and all documents would bear it. */
const LAST_SERIAL = 999_999_999_999

/** The number that a new book begins with, as it was typed: whole, and at least 1. */
export function firstSerialOf(typed: number): number {
  return Math.min(LAST_SERIAL, Math.max(1, Math.floor(typed) || 1))
}

const QUOTE_MARK = 'Q-'
const RETURN_MARK = 'R-'

const leadOf = (series: string) => (series ? `${series}-` : '')

function markOf(type: DocumentType, prefix: string): string {
  if (type === 'quote') return QUOTE_MARK
  return type === 'return' ? RETURN_MARK : prefix
}

export function numberFor(type: DocumentType, prefix: string, series: string, serial: number): string {
  return `${leadOf(series)}${markOf(type, prefix)}${serial}`
}

/** The number of a receipt, a final invoice or a purchase as people read it. The owner's series has no letter. */
export function numberInSeries(serial: number, series = ''): string {
  return `${leadOf(series)}${serial}`
}

export function seriesOfNumber(number: string): string {
  return SERIES_LETTERS.find((letter) => number.startsWith(leadOf(letter))) ?? ''
}

/** Null for a number of another series or prefix. */
export function serialIn(number: string, prefix: string, series: string): number | null {
  const isOfSeries = series ? number.startsWith(leadOf(series)) : seriesOfNumber(number) === ''
  if (!isOfSeries) return null

  const rest = number.slice(leadOf(series).length)
  for (const mark of [QUOTE_MARK, RETURN_MARK, prefix]) {
    const digits = rest.slice(mark.length)
    if (rest.startsWith(mark) && /^\d+$/.test(digits)) return Number(digits)
  }
  return null
}

const documentsByNumber = groupedBy(({ number }: Numbered) => number || undefined)

/** The documents that bear a number. Nearly always there is one at most. */
export function documentsNumbered<Document extends Numbered>(
  number: string,
  documents: Rows<Document>,
): readonly Document[] {
  return (documentsByNumber(documents).get(number) as Document[] | undefined) ?? NO_ROWS
}

const voidsByNumber = groupedBy(({ kind, number }: Voided) =>
  kind === 'receipt' || kind === 'payout' ? undefined : number || undefined,
)

/** A deleted document's number stays taken. Vouchers count on their own, and block none. */
export function isNumberTaken(
  number: string,
  documents: Rows<Numbered>,
  voids?: Rows<Voided>,
  exceptId?: RecordId,
): boolean {
  return (
    documentsNumbered(number, documents).some(({ id }) => id !== exceptId) || voidsByNumber(voids).has(number)
  )
}

/** After `limit` steps it gives the number that it has reached, taken or not. */
export function firstFree(start: number, isTaken: (serial: number) => boolean, limit = 100_000): number {
  let serial = start
  for (let steps = 0; steps < limit && isTaken(serial); steps++) serial++
  return serial
}

type SerialSearch = {
  readonly invoices: Rows<Numbered>
  readonly voids?: Rows<Voided>
  readonly type: DocumentType
  readonly prefix: string
  readonly series: string
  /** Absent where the series' counter is not known on this device. */
  readonly counter?: number | null
}

/** A fresh number past the counter and past every document of the series. */
export function nextFreeSerial(search: SerialSearch): { serial: number; number: string } {
  const { invoices, voids, type, prefix, series, counter } = search
  let start = Math.max(1, counter ?? 1)
  for (const { number } of invoices ?? NO_ROWS) {
    if (number) start = Math.max(start, (serialIn(number, prefix, series) ?? 0) + 1)
  }
  const isTaken = (tried: number) => isNumberTaken(numberFor(type, prefix, series, tried), invoices, voids)
  const serial = firstFree(start, isTaken)
  return { serial, number: numberFor(type, prefix, series, serial) }
}

function byCreation(a: Numbered | undefined, b: Numbered | undefined): number {
  return compareText(a?.createdAt, b?.createdAt) || compareText(a?.id, b?.id)
}

/** A number that two offline devices both gave out, and the documents that bear it, the first written first. */
export type NumberClash<Document> = { readonly number: string; readonly invoices: readonly Document[] }

/** In the order in which the clashes arose. */
export function byClash(a: NumberClash<Numbered>, b: NumberClash<Numbered>): number {
  return byCreation(a.invoices[1], b.invoices[1])
}

export function duplicateNumbers<Document extends Numbered>(
  documents: Rows<Document>,
): NumberClash<Document>[] {
  const duplicates: NumberClash<Document>[] = []
  for (const [number, invoices] of groupBy(documents, (document) => document.number || undefined)) {
    if (invoices.length > 1) duplicates.push({ number, invoices: invoices.sort(byCreation) })
  }
  return duplicates.sort(byClash)
}

/** The other documents that bear this one's number, the first written first. */
export function numberTwins<Document extends Numbered>(
  { id, number }: Numbered,
  documents: Rows<Document>,
): Document[] {
  if (!number) return []
  return (documents ?? NO_ROWS).filter((other) => other.number === number && other.id !== id).sort(byCreation)
}
