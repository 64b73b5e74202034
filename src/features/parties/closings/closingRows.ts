/** The rows that a closing gathers, as they stand in the books today. Its totals are those of its own day. */

import type { AccountClosing } from '@/core/parties/closing'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { cleanText, type RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

export type ClosingRow = {
  readonly id: RecordId
  readonly kind: 'sale' | 'return'
  readonly number: string
  readonly date: IsoDay
  readonly total: MoneyAmount
}

export function documentRow({ id, type, number, date, total }: InvoiceRecord): ClosingRow {
  return { id, kind: type === 'return' ? 'return' : 'sale', number, date, total }
}

function entryRow({ id, note, date, amount }: PartyEntry): ClosingRow {
  const number = cleanText(note) ?? (amount > 0 ? 'فاتورة' : 'سداد')
  return { id, kind: 'sale', number, date, total: Math.max(0, amount) }
}

/** A customer's closing finds its rows among his documents, a supplier's among his entries. */
export function closingRows(
  { invoiceIds, entryIds = [] }: AccountClosing,
  documents: readonly InvoiceRecord[] = [],
  entries: readonly PartyEntry[] = [],
): ClosingRow[] {
  const gathered = new Set([...invoiceIds, ...entryIds])
  const isGathered = ({ id }: { readonly id: RecordId }) => gathered.has(id)
  return [...documents.filter(isGathered).map(documentRow), ...entries.filter(isGathered).map(entryRow)]
}
