/** The number of a sales document: taken at its first save, and changed only when another bears it too. */

import { auditLabelOf } from '@/books/frame/auditLabel'
import { counterOfSeries, currentSeries, takeSerial } from '@/books/frame/numbering'
import { getSettings } from '@/books/frame/settings'
import { INVOICES_STILL_LOADING } from '@/books/frame/stillLoading'
import { inTurn } from '@/books/frame/turns'
import { updateStamp } from '@/books/frame/updateStamp'
import type { RecordId } from '@/core/records/record'
import {
  nextFreeSerial,
  numberFor,
  numberTwins,
  seriesOfNumber,
  takenNumbers,
} from '@/core/sales/documentNumbers'
import type { DocumentType, InvoiceRecord } from '@/core/sales/invoice'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'

/** The next number of this person's series that no document bears and no deleted one keeps. */
export async function takeInvoiceNumber(type: DocumentType, floor?: number): Promise<string> {
  const { numberPrefix } = await getSettings()
  const series = currentSeries()
  const numberOf = (serial: number) => numberFor(type, numberPrefix, series, serial)
  const isTaken = takenNumberTest()
  return numberOf(await takeSerial('nextNumber', { floor, taken: (serial) => isTaken(numberOf(serial)) }))
}

/** The first number tried is nearly always free, which one pass shows. Only after a clash are all collected. */
function takenNumberTest(): (number: string) => boolean {
  let taken: ReadonlySet<string> | undefined
  return (number) => {
    const { invoices, voids } = getData()
    const bearsIt = (row: { readonly number: string }) => row.number === number
    if (!taken && !invoices?.some(bearsIt) && !voids?.some(bearsIt)) return false
    taken ??= takenNumbers(invoices, voids)
    return taken.has(number)
  }
}

/** Settles a number that two phones gave out while offline. Gives the number that the document bears then. */
export function renumberInvoice(id: RecordId): Promise<string> {
  return inTurn(async () => {
    requireUid()
    const invoice = storedRow('invoices', id)
    if (!invoice) throw new LedgerRefusal(INVOICES_STILL_LOADING)
    if (numberTwins(invoice, getData().invoices).length === 0) return invoice.number

    const number = await takeFreshNumber(invoice)
    await mergeDoc(userDoc('invoices', id), { number, ...updateStamp() })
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
async function takeFreshNumber({ type, number }: InvoiceRecord): Promise<string> {
  const { numberPrefix: prefix } = await getSettings()
  const { invoices, voids } = getData()
  const series = seriesOfNumber(number)
  const free = nextFreeSerial({ invoices, voids, type, prefix, series, counter: counterOfSeries(series) })
  return series === currentSeries() ? takeInvoiceNumber(type, free.serial) : free.number
}
