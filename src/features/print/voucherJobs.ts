/** Makes the job of a voucher that is to be printed or sent. */
import { issueVoucherSerial } from '@/books/sales/voucherNumbers'
import type { MoneyRecordRef } from '@/core/parties/vouchers'
import type { CapabilitySet } from '@/core/team/capabilities'
import { getData } from '@/store/state/snapshot'
import { useMoneyRecord } from '@/store/views/vouchers'
import { paperFor } from './invoiceJobs'
import type { PrintJob } from './resolvePrint'

/** The voucher gets its number first, and that may be refused. Nothing where the books don't hold the money. */
export async function numberedVoucherJob(
  record: MoneyRecordRef,
  rights: CapabilitySet,
  target: PrintJob['target'],
): Promise<PrintJob | undefined> {
  await issueVoucherSerial(record, rights)
  const { settings } = getData()
  const view = useMoneyRecord.read(record)
  if (!settings || !view) return undefined
  return {
    doc: { kind: 'voucher', vouchers: view.fields },
    settings,
    paper: paperFor(target, settings),
    copies: target === 'printer' ? (settings.printCopies?.receipt ?? 1) : 1,
    target,
  }
}
