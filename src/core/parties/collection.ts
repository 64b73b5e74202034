/** How money that a customer pays on his whole account is spread over his sales. */
import type { Books } from '@/core/books'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { allocateOldestFirst, type Slice } from '@/core/sales/payment'
import type { MoneyAmount } from '@/core/values/money'
import { accountBalanceOf, creditFor, owingSalesOf } from './remaining'

export type AccountSpread = {
  /** The oldest sales first. */
  readonly slices: readonly Slice[]
  /** What finds no debt, and becomes his credit. */
  readonly surplus: MoneyAmount
  /** Sales that are paid out of his credit at the same time. */
  readonly fromCredit: readonly Slice[]
}

/**
 * Who pays all that his account owes has paid every sale: credit of his had made that less than the sales ask for,
 * so it is spent on the rest of them. Otherwise it stays his: it may be an advance for work that is still to come.
 */
export function spreadOverAccount(books: Books, customerId: RecordId, amount: MoneyAmount): AccountSpread {
  const owing = owingSalesOf(books, customerId)
  const { slices, surplus } = allocateOldestFirst(owing, amount)
  const balance = accountBalanceOf(books, customerId)
  if (balance <= 0 || amount < balance) return { slices, surplus, fromCredit: NO_ROWS }

  const paid = new Map(slices.map((slice) => [slice.id, slice.amount]))
  const left = owing.map((sale) => ({ ...sale, owing: sale.owing - (paid.get(sale.id) ?? 0) }))
  return { slices, surplus, fromCredit: allocateOldestFirst(left, creditFor(books, customerId)).slices }
}
