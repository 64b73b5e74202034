/**
 * Adjustments that lowered what a customer owes. Nothing tells whether one was a discount on goods, which is gone when
 * they come back, or stood for something that he gave. So whoever takes the goods back is asked.
 */
import type { PartyEntry } from '@/core/parties/partyEntry'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { InvoiceRecord } from './invoice'

type Entry = Pick<PartyEntry, 'kind' | 'amount' | 'createdAt' | 'returnId'>

const isWaiver = ({ kind, amount }: Pick<Entry, 'amount'> & Partial<Pick<Entry, 'kind'>>) =>
  kind === 'adjustment' && amount < 0

/** What stood in his favour before a sale was no discount on it. `entries` are those of its customer. */
export function waivedSince(
  { createdAt = '' }: Pick<InvoiceRecord, 'createdAt'>,
  entries: Rows<Entry>,
): MoneyAmount {
  const since = (entries ?? NO_ROWS).filter(
    (entry) => isWaiver(entry) && (entry.createdAt ?? '') >= createdAt,
  )
  return -sumOf(since, ({ amount }) => amount)
}

/** What is left of his waivers once returns have taken back theirs. */
export function waiversLeft(entries: readonly Entry[]): MoneyAmount {
  return -sumOf(entries, (entry) => (isWaiver(entry) || entry.returnId ? entry.amount : 0))
}
