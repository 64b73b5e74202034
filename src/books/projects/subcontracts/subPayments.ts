/** Paying a subcontractor ahead of his work, and releasing what was held back from him. */

import { putBuiltInCategory } from '@/books/expenses/categories'
import { plannedExpense, putExpense } from '@/books/expenses/saveExpense'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { putEntry } from '@/books/parties/entries'
import { subReleaseNote } from '@/core/projects/subcontracts/subClaims'
import { SUBCONTRACT_CATEGORY, type Subcontract } from '@/core/projects/subcontracts/subcontracts'
import { newId, type RecordId } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import {
  figuresNow,
  projectNameOf,
  putSubHold,
  refuseUntilAccountArrives,
  standingSubcontract,
} from './subHolds'

type Movement = {
  /** Made by the form when it opens, so that a second press moves nothing more. */
  readonly id?: RecordId
  readonly amount: MoneyAmount
  readonly date?: IsoDay
}

type AdvanceInput = Movement & {
  /** The id of a payment method. */
  readonly method: string
  readonly bankAccountId?: RecordId
  readonly drawerOf?: string
}

/** Gives the id of the expense. As a payment on his account it lowers what he is owed from this day on. */
export function paySubAdvance(contract: Pick<Subcontract, 'id'>, input: AdvanceInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { id = newId(), amount, date = isoDay(), method, bankAccountId, drawerOf } = input
    if (storedRow('expenses', id)) return id
    if (!isPositive(amount)) throw new LedgerRefusal('اكتب مبلغ الدفعة المقدمة.')

    const subcontract = standingSubcontract(contract)
    const { supplierId, projectId, scope, supplierName } = subcontract
    const note = `دفعة مقدمة · ${scope || supplierName}`
    const paid = { id, date, amount, method, bankAccountId, drawerOf, supplierId, projectId, note }
    const expense = await plannedExpense(paid)
    await together((writes) => {
      putExpense(writes, expense)
      putSubHold(writes, subcontract, id, { kind: 'advance', amount, date, expenseId: id })
    })
    return id
  })
}

/** Gives the id of the bill that makes the money due. He is paid like any supplier. */
export function releaseSubRetention(contract: Pick<Subcontract, 'id'>, input: Movement): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { id = newId(), amount, date = isoDay() } = input
    if (storedRow('entries', id)) return id
    refuseUntilAccountArrives()
    const subcontract = standingSubcontract(contract)
    if (!isPositive(amount)) throw new LedgerRefusal('اكتب المبلغ المدفوع.')
    if (amount > figuresNow(subcontract).held) {
      throw new LedgerRefusal('المبلغ أكبر من المحجوز لهذا المقاول.')
    }
    await assertPeriodOpen(date)

    await together((writes) => {
      putEntry(writes, {
        id,
        party: 'supplier',
        partyId: subcontract.supplierId,
        kind: 'bill',
        amount,
        date,
        categoryId: putBuiltInCategory(writes, SUBCONTRACT_CATEGORY),
        note: subReleaseNote(projectNameOf(subcontract)),
        hold: 'release',
      })
      putSubHold(writes, subcontract, id, { kind: 'release', amount, date, entryId: id })
    })
    return id
  })
}
