/*
 * Holds the two print jobs of a ticket, receipt and label, and the notice that tells of their
 * failures. The hook owns both jobs and remembers which failures were closed, and the tiles only
 * start a job and show that it is busy.
 */
import { useState } from 'react'

import type { RecordId } from '@/core/records/record'
import { repairJob } from '@/features/print/tradeJobs'
import { type Printing, usePrinting } from '@/features/print/usePrinting'
import { DocTile } from '@/ui/controls/DocTile'
import type { Notice } from '@/ui/notices/NoticeRow'

const FAILED = {
  receipt: 'تعذّرت طباعة الإيصال. حاول مجددًا.',
  label: 'تعذّرت طباعة الملصق. حاول مجددًا.',
} as const

const isFailure = (state: Printing['state']) => typeof state === 'object' && state.kind === 'failed'

/** The paper that its owner takes along, and the label that goes onto the device. */
export function useTicketPaper(id: RecordId) {
  const receipt = usePrinting((target) => repairJob(id, 'receipt', target))
  const label = usePrinting((target) => repairJob(id, 'label', target))
  // Closed failures are remembered as the state values themselves and compared by identity. A
  // later failure that comes as a new object is therefore shown again.
  const [closed, setClosed] = useState<readonly Printing['state'][]>([])

  const failed = (['receipt', 'label'] as const).filter((name) => {
    const { state } = name === 'receipt' ? receipt : label
    return isFailure(state) && !closed.includes(state)
  })
  // If both jobs fail, one notice carries two lines, the receipt first.
  const notice: Notice | undefined =
    failed.length > 0 ? { tone: 'debt', lines: failed.map((name) => FAILED[name]) } : undefined
  // Closing replaces the remembered pair with both current states, so one press hides both
  // failures.
  return { receipt, label, notice, closeNotice: () => setClosed([receipt.state, label.state]) }
}

export type TicketPaper = ReturnType<typeof useTicketPaper>

export function PaperTiles({ receipt, label }: Pick<TicketPaper, 'receipt' | 'label'>) {
  return (
    <>
      <DocTile
        half
        icon="printer-minimalistic"
        label="إيصال الاستلام"
        busy={Boolean(receipt.busy)}
        onPress={receipt.print}
      />
      <DocTile half icon="tag-price" label="ملصق الجهاز" busy={Boolean(label.busy)} onPress={label.print} />
    </>
  )
}
