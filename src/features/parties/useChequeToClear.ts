import { useState } from 'react'

import { type Cheque, type ChequeKind, isOpenCheque } from '@/core/money/cheques'
import type { RecordId } from '@/core/records/record'
import { storedRow } from '@/store/state/snapshot'

/** The cheque that another page has sent here, as it stood on arrival. One that was closed meanwhile is none. */
export function useChequeToClear(id: RecordId | undefined, kind: ChequeKind): Cheque | undefined {
  const [cheque] = useState(() => (id ? storedRow('cheques', id) : undefined))
  return cheque && isOpenCheque(cheque) && cheque.kind === kind ? cheque : undefined
}
