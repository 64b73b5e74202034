import type { RecordId } from '@/core/records/record'
import { DocSendBar } from '@/features/print/DocSendBar'
import { custodyStatementJob } from '@/features/print/projectJobs'
import { usePrinting } from '@/features/print/usePrinting'

/** The statement of all moves of a custody: on paper, or as a file. */
export function StatementBar({ custodyId }: { custodyId: RecordId }) {
  const printing = usePrinting((target) => custodyStatementJob(custodyId, target), 'مشاركة كشف العهدة')
  return (
    <DocSendBar
      paper="a4"
      printing={printing}
      printLabel="طباعة الكشف"
      failure="تعذّر تجهيز كشف العهدة. حاول مجددًا."
    />
  )
}
