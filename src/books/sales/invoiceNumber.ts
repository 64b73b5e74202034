/** The number of a sales document: taken at its first save, and changed only when another bears it too. */

import { auditLabelOf } from '@/books/frame/auditLabel'
import { counterOfSeries, currentSeries, nextSerial, type Serial } from '@/books/frame/numbering'
import { getSettings } from '@/books/frame/settings'
import { INVOICES_STILL_LOADING } from '@/books/frame/stillLoading'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { updateStamp } from '@/books/frame/updateStamp'
import type { RecordId } from '@/core/records/record'
import {
  isNumberTaken,
  nextFreeSerial,
  numberFor,
  numberTwins,
  seriesOfNumber,
} from '@/core/sales/documentNumbers'
import type { DocumentType, InvoiceRecord } from '@/core/sales/invoice'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

export type NextNumber = Pick<Serial, 'take'> & { readonly number: string }

type NumberOptions = {
  readonly floor?: number
  /** The serial of another document that the same batch writes. */
  readonly after?: Serial
}

/** The next number of this person's series that no document bears and no deleted one keeps. */
export async function nextInvoiceNumber(
  type: DocumentType,
  options: NumberOptions = {},
): Promise<NextNumber & Serial> {
  const { numberPrefix } = await getSettings()
  const series = currentSeries()
  const numberOf = (serial: number) => numberFor(type, numberPrefix, series, serial)
  const { invoices, voids } = getData()
  const serial = await nextSerial('nextNumber', {
    ...options,
    taken: (candidate) => isNumberTaken(numberOf(candidate), invoices, voids),
  })
  return { number: numberOf(serial.value), ...serial }
}

/** Settles a number that two phones gave out while offline. Gives the number that the document bears then. */
export function renumberInvoice(id: RecordId): Promise<string> {
  return inTurn(async () => {
    requireUid()
    const invoice = storedRow('invoices', id)
    if (!invoice) throw new LedgerRefusal(INVOICES_STILL_LOADING)
    if (numberTwins(invoice, getData().invoices).length === 0) return invoice.number

    const { number, take } = await freshNumberOf(invoice)
    await together((writes) => {
      batchMerge(writes, 'invoices', id, { number, linesAsOf: undefined, ...updateStamp() })
      take(writes)
    })
    recordAudit({
      action: 'edit',
      coll: 'invoices',
      docId: id,
      label: auditLabelOf({ type: invoice.type, number }),
      reason: `رقم مكرر: كانت #${invoice.number} وتحمله فاتورة أخرى، فأُعطيت رقمًا جديدًا`,
      before: { number: invoice.number },
      after: { number },
    })
    return number
  })
}

/** The document stays in its series. Another person's counter is not ours to move: he will step over the number. */
async function freshNumberOf({ type, number }: InvoiceRecord): Promise<NextNumber> {
  const { numberPrefix: prefix } = await getSettings()
  const { invoices, voids } = getData()
  const series = seriesOfNumber(number)
  const free = nextFreeSerial({ invoices, voids, type, prefix, series, counter: counterOfSeries(series) })
  return series === currentSeries()
    ? nextInvoiceNumber(type, { floor: free.serial })
    : { number: free.number, take: () => {} }
}
