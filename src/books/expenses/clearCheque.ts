/**
 * Clearing a cheque: its money is written on the cheque's own day, and the cheque then names that record.
 * The cheque is asked first, so one that was closed meanwhile, or by the tap before, moves no money.
 */

import { newLine } from '@/books/frame/turns'
import { assertChequeMayMove, setChequeStatus } from '@/books/money/cheques'
import { type AccountCollection, payCustomerAccount } from '@/books/sales/collect'
import type { Cheque } from '@/core/money/cheques'
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { saveExpense } from './saveExpense'

export type ChequeTender = {
  /** Whose account takes the money. A cheque that was written under a name alone stays so. */
  readonly partyId: RecordId
  readonly amount: MoneyAmount
  readonly method: string
  readonly bankAccountId?: RecordId
}

// The payment takes a turn of the common line by itself.
const inClearingTurn = newLine()

export function clearReceivedCheque(
  { id, date }: Pick<Cheque, 'id' | 'date'>,
  { partyId, amount, method, bankAccountId }: ChequeTender,
): Promise<AccountCollection> {
  return inClearingTurn(async () => {
    assertChequeMayMove(id, 'cleared')
    const collection = await payCustomerAccount(partyId, amount, method, date, { bankAccountId })
    await setChequeStatus(id, 'cleared', (collection.payments[0] ?? collection.creditEntry)?.id)
    return collection
  })
}

/** Gives the id of the expense that pays the supplier. */
export function clearIssuedCheque(
  { id, date, projectId }: Pick<Cheque, 'id' | 'date' | 'projectId'>,
  { partyId, ...money }: ChequeTender,
): Promise<RecordId> {
  return inClearingTurn(async () => {
    assertChequeMayMove(id, 'cleared')
    const expenseId = await saveExpense({ ...money, date, projectId, supplierId: partyId })
    await setChequeStatus(id, 'cleared', expenseId)
    return expenseId
  })
}
