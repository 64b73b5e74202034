/** The voucher of a feed or a return: on paper, or as a file. */
import type { RecordId } from '@/core/records/record'
import { DocSendBar } from '@/features/print/DocSendBar'
import { numberedCustodyVoucherJob } from '@/features/print/projectJobs'
import { useAutomaticPrint } from '@/features/print/useAutomaticPrint'
import { usePrinting } from '@/features/print/usePrinting'
import { RefusalNote } from '@/ui/forms/RefusalNote'

const useVoucherPrinting = (transferId: RecordId) =>
  usePrinting((target) => numberedCustodyVoucherJob(transferId, target), 'مشاركة سند الصرف')

export function VoucherBar({ transferId }: { transferId: RecordId }) {
  return <DocSendBar paper="a5" printing={useVoucherPrinting(transferId)} />
}

/** So long after the form was closed, the phone can open its print dialog. */
const FORM_EXIT_MS = 500

/** Prints the voucher of a feed by itself once it is drawn, and is seen only where that fails. */
export function FreshVoucher({ transferId }: { transferId: RecordId }) {
  const { print, state } = useVoucherPrinting(transferId)
  useAutomaticPrint({ key: transferId, isOn: true, print, delayMs: FORM_EXIT_MS })
  const hasFailed = typeof state === 'object' && (state.kind === 'failed' || state.kind === 'refused')
  if (!hasFailed) return null
  return <RefusalNote text="سُجّلت التغذية، وتعذّرت طباعة سند الصرف. اطبعه من «سند» في الحركات." />
}
