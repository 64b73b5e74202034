import type { Books } from '@/core/books'
import { type EntryKind, isSupplierRefund, type PartyEntry } from '@/core/parties/partyEntry'
import { daysSettledBy } from '@/core/projects/settledDays'

/** An opening balance is emptied in its own form. */
const TYPED_KINDS: readonly EntryKind[] = ['bill', 'adjustment', 'fx']

/**
 * Whether an entry was typed on the account itself. One that came with another record is taken back with that, except the return of
 * a cheque: the cheque does not tell what it had paid.
 */
export function isTypedOnAccount(entry: PartyEntry, books: Books): boolean {
  const { id, kind, batchId, returnId, hold, bounces } = entry
  const isTyped = TYPED_KINDS.includes(kind) || isSupplierRefund(entry) || Boolean(bounces)
  if (!isTyped || batchId || returnId || hold) return false
  const isClaim = books.subClaims?.some((claim) => claim.entryId === id)
  return !isClaim && daysSettledBy(books, 'entry', id).length === 0
}
