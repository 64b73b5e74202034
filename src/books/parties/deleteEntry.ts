/** Taking entries off a party's account, and putting one back. */

import { followPurchase } from '@/books/frame/boughtGoods'
import type { DeletionOptions } from '@/books/frame/deletion'
import {
  addDeletion,
  chequesGoneWith,
  clearChequesAgain,
  closedSinceProblem,
  putBack,
} from '@/books/frame/deletion'
import { markBounced, refuseIfBounced, refuseIfSettled, reopenChequeFor } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { unvoidMoney } from '@/books/frame/voids'
import { clearTrash } from '@/books/frame/writeTrash'
import { daysOfGoods } from '@/core/accounting/boughtByAmount'
import type { Cheque } from '@/core/money/cheques'
import { entriesByCustomer, type PartyEntry, type PartyKind } from '@/core/parties/partyEntry'
import { NO_ROWS, recordsWith } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { waiversLeft } from '@/core/sales/waivers'
import { deletedEntryId } from '@/core/trash/trashItem'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

/** One that paid a sale from the customer's credit goes with that payment only: he could spend the credit twice. */
export function deleteEntry(id: RecordId, options?: DeletionOptions): Promise<PartyEntry | undefined> {
  // Checks and writes share one turn, so what entryDeletion has read from the store is what the
  // batch is then built on.
  return inTurn(async () => together(await entryDeletion(id, options)))
}

/** For an operation that deletes more. */
export async function entryDeletion(
  id: RecordId,
  options: DeletionOptions = {},
): Promise<(writes: WriteBatch) => PartyEntry | undefined> {
  requireUid()
  const entry = storedRow('entries', id)
  // An unknown id is no error: nothing is checked or written, and the caller gets undefined.
  if (!entry) return () => undefined
  // A deletion must fit the period of the entry's own date and also the days that daysOfGoods
  // finds for it among the stock moves.
  await assertPeriodOpen(entry.date, ...daysOfGoods(id, getData().stockMoves))
  if (entry.returnId) {
    throw new LedgerRefusal('هذا راجع بضاعة. احذف الراجع من صفحة المورّد، فترجع معه البضاعة إلى المخزون.')
  }
  refuseIf(takenBackProblem(entry))
  refuseIfSettled([id])
  const { payments = NO_ROWS } = getData()
  // The entry's own batchId is asked for first, since two absent ids would compare equal and tie
  // this entry to a payment that has nothing to do with it. A payment of the same batch without
  // fromBalance does not hold the entry back.
  if (
    entry.batchId &&
    payments.some(({ fromBalance, batchId }) => fromBalance && batchId === entry.batchId)
  ) {
    throw new LedgerRefusal('سُدّدت بهذا الرصيد فاتورة. احذف دفعتها، فيعود معها إلى رصيده.')
  }
  refuseIfBounced([id])
  // All refusals lie behind by now. What is returned only writes, so that a caller can run it in
  // one batch with its own deletions.
  return (writes) => {
    markBounced(writes, entry, false)
    return addDeletion(writes, 'entry', id, options)?.entry
  }
}

export function restoreEntry(
  entry: PartyEntry,
  given: { readonly cheques?: readonly Cheque[] } = {},
): Promise<void> {
  return inTurn(async () => {
    requireUid()
    await assertPeriodOpen(entry.date, ...daysOfGoods(entry.id, getData().stockMoves))
    // The second question is asked only if the first finds nothing, so one reason is given at a
    // time.
    refuseIf(secondOpeningProblem(entry) ?? nothingToBounceProblem(entry))
    // An empty list counts as given: only where the caller hands over no list are the cheques
    // looked up. That happens before the batch below clears the entry from the trash.
    const cheques = given.cheques ?? (await chequesGoneWith('entry', deletedEntryId(entry)))
    refuseIf(closedSinceProblem(cheques, entry))
    await together((writes) => {
      putBack(writes, 'entries', [entry])
      markBounced(writes, entry, true)
      // Only an entry that the store does not hold is new to its purchase; for one that is still
      // there the purchase is not followed again.
      if (!storedRow('entries', entry.id)) followPurchase(writes, { after: entry })
      clearChequesAgain(writes, cheques)
      untrail(writes, 'entries', entry.id)
      unvoidMoney(writes, entry)
      clearTrash(writes, 'entry', deletedEntryId(entry))
    })
  })
}

/** Without the discount, what a return has taken back of it would be a debt for nothing. */
function takenBackProblem(entry: PartyEntry): string | null {
  if (entry.kind !== 'adjustment' || entry.amount >= 0) return null
  // The entry is left out by identity, not by id, so the row must be the one that the list holds.
  // A copy would leave it among the others and hide what is missing.
  const others = entriesOf(entry.party, entry.partyId).filter((other) => other !== entry)
  return waiversLeft(others) < 0 ? 'رجعت بضاعة هذا الخصم وأُلغي معها. احذفه بعد أن تحذف مرتجعها.' : null
}

/** Another may have been typed since this one was deleted, mostly under its id: the two would count his debt twice. */
function secondOpeningProblem({ id, kind, party, partyId, createdAt }: PartyEntry): string | null {
  // The id alone cannot tell two openings apart, as a new one may have taken over the id of the
  // deleted one; createdAt decides. The same row still in the store is no second opening.
  const isSame = (other: PartyEntry) => other.id === id && other.createdAt === createdAt
  const isSecond =
    kind === 'opening' && entriesOf(party, partyId).some((other) => other.kind === kind && !isSame(other))
  return isSecond ? 'لهذا الحساب رصيد سابق آخر كُتب بعده. احذفه أولًا إن أردت استعادة هذا.' : null
}

/** Money of the returned cheque may have been deleted since, and would then leave the books a second time. */
function nothingToBounceProblem({ bounces, amount }: PartyEntry): string | null {
  if (!bounces) return null
  const { payments, entries } = getData()
  // A payment from the balance brought no new money, so there is nothing in it to bounce.
  const paid = recordsWith(bounces, payments).filter(({ fromBalance }) => !fromBalance)
  const onAccount = recordsWith(bounces, entries).filter((entry) => entry.amount < 0)
  // Payments count above 0 and money on account below 0, hence the absolute amounts: 3,000 paid
  // and -2,000 on account make 5,000. A bounce of 5,000 can come back, one of 6,000 is refused.
  const left = sumOf([...paid, ...onAccount], (row) => Math.abs(row.amount))
  return left < amount ? 'حُذفت دفعة هذا الصك بعد حذف حركته. استعد الدفعة أولًا.' : null
}

/** Empties the account of a party that is being deleted. */
export function removeEntriesOf(writes: WriteBatch, party: PartyKind, partyId: RecordId): void {
  const entries = entriesOf(party, partyId)
  // Answers for the whole account, including entries that the loop has not reached yet.
  const isGone = (id: RecordId) => entries.some((entry) => entry.id === id)
  for (const entry of entries) {
    batchDelete(writes, 'entries', entry.id)
    reopenChequeFor(writes, entry, isGone)
    followPurchase(writes, { before: entry })
  }
}

export function entriesOf(party: PartyKind, partyId: RecordId): readonly PartyEntry[] {
  // Read afresh from the store on each call. Without rows the result is an empty list, so callers
  // filter and loop without asking.
  const { entries } = getData()
  if (party === 'customer') return entriesByCustomer(entries).get(partyId) ?? NO_ROWS
  return entries?.filter((entry) => entry.party === party && entry.partyId === partyId) ?? NO_ROWS
}
