/** An opening balance that took over the debts of converted invoices, when one of them returns to the books. */
import type { PartyEntry } from '@/core/parties/partyEntry'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'

/** As it stands, and as each import that was written over it keeps it. */
export type Balance = Pick<PartyEntry, 'amount' | 'date' | 'note' | 'imported'>

/** Whether the repair `batch` is among what was written there. */
export function standsOver({ imported }: Balance, batch: RecordId): boolean {
  return imported?.batch === batch || Boolean(imported?.prior && standsOver(imported.prior, batch))
}

/**
 * The balance without a debt that the repair had added, also in what later imports would put back. With its last debt
 * the repair itself goes. Nothing where the balance was of its making.
 */
export function openingWithout(
  balance: Balance,
  owing: MoneyAmount,
  batch: RecordId,
  isLast: boolean,
): Balance | undefined {
  const { date, note, imported } = balance
  const amount = balance.amount - owing
  const prior = imported?.prior
  if (imported?.batch !== batch) {
    const before = prior && openingWithout(prior, owing, batch, isLast)
    const mark = imported && withoutAbsent({ ...imported, prior: before })
    return withoutAbsent({ amount, date, note, imported: mark })
  }
  if (!isLast) return withoutAbsent({ amount, date, note, imported })
  if (prior) return withoutAbsent({ ...prior, amount })
  return amount === 0 ? undefined : withoutAbsent({ amount, date, note })
}
