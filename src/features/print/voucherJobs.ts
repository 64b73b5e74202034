/** Makes the job of a voucher that is to be printed or sent. */
import { issueVoucherSerial } from '@/books/sales/voucherNumbers'
import type { MoneyRecordRef } from '@/core/parties/vouchers'
import type { CapabilitySet } from '@/core/team/capabilities'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { useMoneyRecord } from '@/store/views/vouchers'
import { refusalText } from '@/ui/notices/refusals'
import { paperFor } from './invoiceJobs'
import type { PrintJob } from './resolvePrint'

/** Said where no file could be made of it. */
export const VOUCHER_UNSENT = 'تعذّر تجهيز الإيصال. حاول مجددًا.'

const UNNUMBERED: Readonly<Record<PrintJob['target'], string>> = {
  printer: 'تعذّر ترقيم الإيصال، فلم يُطبع. حاول مجددًا.',
  pdf: 'تعذّر ترقيم الإيصال. حاول مجددًا.',
}

/** The voucher gets its number first, and that may be refused. Nothing where the books don't hold the money. */
export async function numberedVoucherJob(
  record: MoneyRecordRef,
  rights: CapabilitySet,
  target: PrintJob['target'],
): Promise<PrintJob | undefined> {
  await issueVoucherSerial(record, rights).catch((error) => {
    throw new LedgerRefusal(refusalText(error, UNNUMBERED[target]))
  })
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
