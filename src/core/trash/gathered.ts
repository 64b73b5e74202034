/**
 * A final invoice was handed over with its totals, so what it gathers stays as it was for as long as it stands.
 * What the customer pays later is no part of it.
 */

import type { Books } from '@/core/books'
import type { AccountClosing } from '@/core/parties/closing'
import { consolidate } from '@/core/parties/consolidation'
import { closingIndex, isCountedIn, type WrittenMoney } from '@/core/parties/reckoning'
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { chequeBehind, creditPaidBeside } from './companions'

const GATHERED = 'هذا المستند داخل فاتورة نهائية. احذف الفاتورة النهائية أولًا.'

/** Why a document may not be deleted, or null. */
export function gatheredProblem(closings: Rows<AccountClosing>, id: RecordId): string | null {
  return closingIndex(closings).has(id) ? GATHERED : null
}

/** Why money may not be deleted, or null. A cheque that another phone had returned by then has brought none. */
export function gatheredDeletionProblem(books: Books, payments: readonly Payment[]): string | null {
  const cameIn = payments.filter((payment) => {
    const cheque = chequeBehind(books, payment)
    return !cheque || cheque.status === 'cleared'
  })
  const fromCredit = cameIn.flatMap((payment) => creditPaidBeside(books, payment))
  return gatheredMoneyProblem(books.closings, [...cameIn, ...fromCredit])
}

/** Why money may not be lowered, or null. */
export function gatheredMoneyProblem(
  closings: Rows<AccountClosing>,
  payments: readonly WrittenMoney[],
): string | null {
  return payments.some(isCountedIn(closings)) ? GATHERED : null
}

/**
 * Why a document may not be written as it was edited, or null. Its day, its notes and the like may change. So may the unit of its goods,
 * where as many are billed at the same price: three that were called boxes were pieces.
 */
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
    isEqual(billedOn({ ...edited, date: stored.date }), billedOn(stored))
  return isSame ? null : problem
}

function billedOn(document: InvoiceRecord) {
  const { lines, ...totals } = consolidate([document])
  return { ...totals, lines: lines.map(({ asSold: _, ...line }) => line) }
}
