/** The rent of hired machines: billed by the lessor, or paid at once. Either settles the days that it is for. */

import { putBuiltInCategory } from '@/books/expenses/categories'
import { deleteExpense } from '@/books/expenses/deleteExpense'
import { plannedExpense, putExpense } from '@/books/expenses/saveExpense'
import { wholeList } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { deleteEntry } from '@/books/parties/deleteEntry'
import { putEntry } from '@/books/parties/entries'
import { settlementId } from '@/books/projects/settlementId'
import type { ExpenseInput } from '@/core/expenses/expense'
import {
  EQUIPMENT_CATEGORY,
  type EquipmentDay,
  equipmentBillNote,
  equipmentCharge,
  isBilled,
  type Machine,
  settledEquipmentDays,
} from '@/core/projects/machines/equipment'
import type { Project } from '@/core/projects/project'
import { oldestFirst, type RecordId } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import type { WriteBatch } from '@/platform/database/types'
import { hasLoaded, storedRow } from '@/store/state/snapshot'
import { batchPutKeeping } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

type RentedDays = {
  readonly machine: Pick<Machine, 'name' | 'supplierId'>
  /** Those that are billed by now, or stand on another project, are passed over. */
  readonly days: readonly Pick<EquipmentDay, 'id'>[]
  readonly project?: Pick<Project, 'id' | 'name'>
  readonly date?: IsoDay
}

type Rent = {
  readonly id: RecordId
  readonly days: readonly EquipmentDay[]
  readonly amount: MoneyAmount
  readonly note: string
}

/** Gives the id of the bill on the lessor's account. */
export function billEquipment(rented: RentedDays): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const partyId = lessorOf(rented.machine)
    const { id, days, amount, note } = rentOf(rented)
    refuseIf(amountLimitProblem(amount))
    const { date = isoDay() } = rented
    await assertPeriodOpen(date)

    const categoryId = EQUIPMENT_CATEGORY.id
    await together((writes) => {
      putEntry(writes, { id, party: 'supplier', partyId, kind: 'bill', amount, date, note, categoryId })
      putBuiltInCategory(writes, EQUIPMENT_CATEGORY)
      settle(writes, days, { entryId: id, billedOn: date })
    })
    return id
  })
}

/** Also for a machine that has a lessor: he may be paid without a bill. Gives the id of the expense. */
export function payEquipment({
  method,
  bankAccountId,
  drawerOf,
  ...rented
}: RentedDays & Pick<ExpenseInput, 'method' | 'bankAccountId' | 'drawerOf'>): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { id, days, amount, note } = rentOf(rented)
    const { date = isoDay(), project } = rented
    const paid = { id, date, amount, note, method, bankAccountId, drawerOf, projectId: project?.id }
    const expense = await plannedExpense({ ...paid, categoryId: EQUIPMENT_CATEGORY.id })
    await together((writes) => {
      putExpense(writes, expense)
      putBuiltInCategory(writes, EQUIPMENT_CATEGORY)
      settle(writes, days, { expenseId: id, billedOn: date })
    })
    return id
  })
}

/** The days go on naming what is deleted, so that they are settled again should it come back from the trash. */
export async function unbillEquipment(settledBy: Pick<EquipmentDay, 'entryId' | 'expenseId'>): Promise<void> {
  if (settledBy.entryId) await deleteEntry(settledBy.entryId)
  if (settledBy.expenseId) await deleteExpense(settledBy.expenseId)
}

function lessorOf({ supplierId }: Pick<Machine, 'supplierId'>): RecordId {
  const isGone = !supplierId || (hasLoaded('suppliers') && !storedRow('suppliers', supplierId))
  if (isGone) {
    throw new LedgerRefusal('لم يُحدَّد مؤجر هذه المعدة. اختره في بيانات المعدة، أو ادفع نقدًا.')
  }
  return supplierId
}

function rentOf({ machine, days: given, project }: RentedDays): Rent {
  const stored = given.flatMap(({ id }) => storedRow('equipmentDays', id) ?? [])
  if (stored.some(({ owned }) => owned)) {
    throw new LedgerRefusal('معدات الشركة لا تُدفع ولا تُسجّل على مورّد: يومها تحميل على المشروع فقط.')
  }
  const days = settledEquipmentDays(stored, wholeList('expenses'), wholeList('entries'))
    .filter((day) => !isBilled(day) && (!project || day.projectId === project.id))
    .sort(oldestFirst)
  if (days.length === 0) throw new LedgerRefusal('لا أيام غير مسجلة لهذه المعدة.')
  const amount = sumOf(days, equipmentCharge)
  if (amount <= 0) throw new LedgerRefusal('الإيجار صفر، فلا شيء يُسجَّل.')
  return {
    id: settlementId('rent', days),
    days,
    amount,
    note: equipmentBillNote(machine.name, days, project?.name),
  }
}

/**
 * At the price that was billed, whatever another phone makes of the day meanwhile. Where that phone bills what is paid
 * here, the day names both: with either deleted, it is still settled by the other.
 */
function settle(
  writes: WriteBatch,
  days: readonly EquipmentDay[],
  marks: Pick<EquipmentDay, 'entryId' | 'expenseId' | 'billedOn'>,
): void {
  const other = marks.entryId ? 'expenseId' : 'entryId'
  for (const day of days) {
    // Known here already, it was deleted: then the day names it no longer.
    const isGone = storedRow('equipmentDays', day.id)?.[other]
    const settled = { share: undefined, hourlyRate: undefined, ...day, [other]: undefined, ...marks }
    batchPutKeeping(writes, 'equipmentDays', settled, isGone ? [] : [other])
  }
}
