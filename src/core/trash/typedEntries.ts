import type { Books } from '@/core/books'
import type { EntryKind, PartyEntry } from '@/core/parties/partyEntry'
import { daysSettledBy } from '@/core/projects/settledDays'

/** An opening balance is emptied in its own form. */
const TYPED_KINDS: readonly EntryKind[] = ['bill', 'adjustment', 'fx']

/** Whether an entry was typed on the account itself. One that came with another record is taken back with that. */
export function isTypedOnAccount({ id, kind, batchId, returnId, hold }: PartyEntry, books: Books): boolean {
  if (!TYPED_KINDS.includes(kind) || batchId || returnId || hold) return false
  const isClaim = books.subClaims?.some((claim) => claim.entryId === id)
  return !isClaim && daysSettledBy(books, 'entry', id).length === 0
}
