/** A document that this device has saved, also while the list of them is still loading. */
import { haveArrived } from '@/books/frame/arrival'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { readKeptDoc } from '@/store/live/reads'
import { recordOf } from '@/store/live/rowMirror'
import { storedRow } from '@/store/state/snapshot'
import { userDoc } from '@/store/writes/paths'

export async function storedInvoice(id: RecordId): Promise<InvoiceRecord | undefined> {
  const shown = storedRow('invoices', id)
  if (shown || haveArrived('invoices')) return shown
  return recordOf((await readKeptDoc(userDoc('invoices', id)))?.data())
}
