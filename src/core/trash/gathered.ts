/**
 * A final invoice was handed over with its totals, so what it gathers stays as it was for as long as it stands.
 * What the customer pays later is no part of it.
 */

import type { Books } from '@/core/books'
import type { AccountClosing } from '@/core/parties/closing'
import { consolidate } from '@/core/parties/consolidation'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { closingIndex, isCountedIn, type WrittenMoney } from '@/core/parties/reckoning'
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { chequeBehind, creditPaidBeside, creditSpentBy } from './companions'

const GATHERED = 'هذا المستند داخل فاتورة نهائية. احذف الفاتورة النهائية أولًا.'
const CREDIT_GATHERED = 'صُرف فيه رصيد محسوب في فاتورة نهائية. احذف الفاتورة النهائية أولًا.'

/** Why a document may not be deleted, or null. */
export function gatheredProblem(closings: Rows<AccountClosing>, id: RecordId): string | null {
  return closingIndex(closings).has(id) ? GATHERED : null
}

/** Why money may not be deleted, or null. A cheque that the bank sends back is news of today, and no correction. */
export function gatheredDeletionProblem(books: Books, payments: readonly Payment[]): string | null {
  const cash = payments.filter((payment) => !chequeBehind(books, payment))
  const fromCredit = cash.flatMap((payment) => creditPaidBeside(books, payment))
  return (
    gatheredMoneyProblem(books.closings, [...cash, ...fromCredit]) ??
    gatheredCreditProblem(books.closings, creditSpentBy(books, payments))
  )
}

/** Why entries may not be deleted, or null: with them, credit would come back that a final invoice counts as spent. */
export function gatheredCreditProblem(
  closings: Rows<AccountClosing>,
  entries: readonly Pick<PartyEntry, 'id'>[],
): string | null {
  const isCounted = closings?.some(({ spent = {} }) => entries.some(({ id }) => id in spent))
  return isCounted ? CREDIT_GATHERED : null
}

/** Why money may not be lowered, or null. */
export function gatheredMoneyProblem(
  closings: Rows<AccountClosing>,
  payments: readonly WrittenMoney[],
): string | null {
  return payments.some(isCountedIn(closings)) ? GATHERED : null
}

/** Why a document may not be written as it was edited, or null. Its day, its notes and the like may change. */
export function gatheredEditProblem(
  closings: Rows<AccountClosing>,
  stored: InvoiceRecord,
  edited: InvoiceRecord,
): string | null {
  const problem = gatheredProblem(closings, stored.id)
  if (!problem) return null
  const ofProject = closingIndex(closings).get(stored.id)?.projectId
  const isSame =
    (!ofProject || edited.projectId === stored.projectId) &&
    edited.customerId === stored.customerId &&
    edited.total === stored.total &&
    isEqual(consolidate([{ ...edited, date: stored.date }]), consolidate([stored]))
  return isSame ? null : problem
}
