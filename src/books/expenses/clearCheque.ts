/**
 * Clearing a cheque: its money is written on the cheque's own day if that is open, and the cheque then names that record.
 * The cheque is asked first, so one that was closed meanwhile, or by the tap before, moves no money.
 */

import { assertPeriodOpen } from '@/books/frame/periodLock'
import { getSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { assertChequeMayMove, moveCheque } from '@/books/money/cheques'
import { type AccountCollection, collectionOf, plannedCollection, putCollection } from '@/books/sales/collect'
import { type Cheque, clearingDay } from '@/core/money/cheques'
import { hasSoldGoods } from '@/core/parties/billKind'
import type { ForeignFigures } from '@/core/parties/partyEntry'
import { newId, type RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { plannedExpense, putExpense } from './saveExpense'

export type ChequeTender = {
  /** Whose account takes the money. A cheque that was written under a name alone stays so. */
  readonly partyId: RecordId
  readonly amount: MoneyAmount
  readonly method: string
  readonly bankAccountId?: RecordId
  readonly drawerOf?: string
}

export function clearReceivedCheque(
  { id, ...cheque }: Pick<Cheque, 'id' | 'date'>,
  { partyId, amount, method, bankAccountId, drawerOf }: ChequeTender,
): Promise<AccountCollection> {
  return inTurn(async () => {
    requireUid()
    assertChequeMayMove(id, 'cleared')
    const date = clearingDay(cheque, (await getSettings()).booksClosedThrough)
    await assertPeriodOpen(date)
    const groupId = moneyIdOf(id, (paidId) => collectionOf(paidId))
    const collection = plannedCollection(partyId, amount, method, date, {
      bankAccountId,
      drawerOf,
      groupId,
    })
    await together((writes) => {
      moveCheque(writes, id, 'cleared', (collection.payments[0] ?? collection.creditEntry)?.id)
      putCollection(writes, collection)
    })
    return collection
  })
}

/** Gives the id of the expense that pays the supplier. With foreign figures it pays off that much of a debt in his currency. */
export function clearIssuedCheque(
  { id, projectId, ...cheque }: Pick<Cheque, 'id' | 'date' | 'projectId'>,
  { partyId, ...money }: ChequeTender & Partial<ForeignFigures>,
): Promise<RecordId> {
  return inTurn(async () => {
    assertChequeMayMove(id, 'cleared')
    const date = clearingDay(cheque, (await getSettings()).booksClosedThrough)
    const expenseId = moneyIdOf(id, (paidId) => storedRow('expenses', paidId))
    const stockPurchase = hasSoldGoods(partyId, getData()) || undefined
    const links = { projectId, supplierId: partyId, stockPurchase }
    const expense = await plannedExpense({ ...money, id: expenseId, date, ...links })
    await together((writes) => {
      moveCheque(writes, id, 'cleared', expense.id)
      putExpense(writes, expense)
    })
    return expense.id
  })
}

/**
 * From the cheque, so that two phones which clear it offline take its money once. Where they spread it over other sales,
 * `settleUnseenMoney` drops what the cheque does not name.
 */
function moneyIdOf(chequeId: RecordId, isTaken: (id: RecordId) => unknown): RecordId {
  const id = `${chequeId}-paid`
  return isTaken(id) ? newId() : id
}
