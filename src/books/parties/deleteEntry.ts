/** Taking entries off a party's account, and putting one back. */

import type { DeletionOptions } from '@/books/frame/deletion'
import { addDeletion, clearChequesAgain, closedSinceProblem, putBack } from '@/books/frame/deletion'
import { reopenChequeFor } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { unvoidMoney } from '@/books/frame/voids'
import { clearTrash } from '@/books/frame/writeTrash'
import type { Cheque } from '@/core/money/cheques'
import type { PartyEntry, PartyKind } from '@/core/parties/partyEntry'
import type { RecordId } from '@/core/records/record'
import { refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

/** A payment that is paired with the entry stays. */
export function deleteEntry(id: RecordId, options: DeletionOptions = {}): Promise<PartyEntry | undefined> {
  return inTurn(async () => {
    requireUid()
    const entry = storedRow('entries', id)
    if (!entry) return undefined
    await assertPeriodOpen(entry.date)
    return together((writes) => addDeletion(writes, 'entry', id, options)?.entry)
  })
}

export function restoreEntry(
  entry: PartyEntry,
  { cheques }: { readonly cheques?: readonly Cheque[] } = {},
): Promise<void> {
  return inTurn(async () => {
    requireUid()
    await assertPeriodOpen(entry.date)
    refuseIf(closedSinceProblem(cheques))
    await together((writes) => {
      putBack(writes, 'entries', [entry])
      clearChequesAgain(writes, cheques)
      untrail(writes, 'entries', entry.id)
      unvoidMoney(writes, entry)
      clearTrash(writes, 'entry', entry.id)
    })
  })
}

/** Empties the account of a party that is being deleted. */
export function removeEntriesOf(writes: WriteBatch, party: PartyKind, partyId: RecordId): void {
  for (const entry of entriesOf(party, partyId)) {
    batchDelete(writes, 'entries', entry.id)
    reopenChequeFor(writes, entry.id)
  }
}

export function entriesOf(party: PartyKind, partyId: RecordId): PartyEntry[] {
  return getData().entries?.filter((entry) => entry.party === party && entry.partyId === partyId) ?? []
}
