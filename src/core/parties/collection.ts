/** How money that a customer pays is spread over his sales, and what his credit pays beside it. */
import type { Books } from '@/core/books'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import { allocateOldestFirst, type Slice } from '@/core/sales/payment'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { creditFor, owingSalesOf, salesOncePaid } from './remaining'

export type AccountSpread = {
  /** The oldest sales first. */
  readonly slices: readonly Slice[]
  /** What finds no debt, and becomes his credit. */
  readonly surplus: MoneyAmount
  /** Sales that are paid out of his credit at the same time. */
  readonly fromCredit: readonly Slice[]
}

export function spreadOverAccount(books: Books, customerId: RecordId, amount: MoneyAmount): AccountSpread {
  const { slices, surplus } = allocateOldestFirst(owingSalesOf(books, customerId), amount)
  return { slices, surplus, fromCredit: restFromCredit(books, customerId, slices) }
}

/**
 * What his credit pays of the rest of his sales, or of one, once he has paid all that it leaves uncovered. Whoever pays less
 * may have given that credit for work to come. How a project's sales are paid, its terms say.
 */
export function restFromCredit(
  books: Books,
  customerId: RecordId,
  paid: readonly Slice[],
  onlyOn?: RecordId,
): readonly Slice[] {
  const isAsked = ({ id, projectId }: DueInvoice) => !projectId && (!onlyOn || id === onlyOn)
  const before = salesOncePaid(books, customerId, NO_ROWS).filter(isAsked)
  const after = salesOncePaid(books, customerId, paid).filter(isAsked)
  const isSettled = (sales: readonly DueInvoice[]) => sumOf(sales, ({ uncovered }) => uncovered) === 0
  if (isSettled(before) || !isSettled(after)) return NO_ROWS
  const rest = after.map((sale) => ({ ...sale, owing: sale.due }))
  return allocateOldestFirst(rest, creditFor(books, customerId)).slices
}
