/**
 * Every move of a custody names its holder: the phone of a site engineer loads only the money that names him, and
 * without a part of it he would read another balance than the office.
 */
import { custodyFigures, type StaffCustody } from '@/core/projects/site/custody'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'

export function marksOf({ id: custodyId, holderUid: custodyHolder }: Pick<StaffCustody, 'id' | 'holderUid'>) {
  return { custodyId, custodyHolder }
}

/** For those that came before him, or came back from the trash since. */
export function markMoves(writes: WriteBatch, custody: StaffCustody): void {
  for (const { id, source } of custodyFigures(custody, getData()).lines) {
    const name = source === 'transfer' ? 'transfers' : 'expenses'
    if (storedRow(name, id)?.custodyHolder !== custody.holderUid) {
      batchMerge(writes, name, id, marksOf(custody))
    }
  }
}
