/** Which days of workers and machines a bill or an expense settled, by what the days themselves name. */
import type { Books } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { byId, groupedBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type EquipmentDay, equipmentCharge } from './machines/equipment'
import { ofProject } from './project'
import type { LabourDay } from './site/labour'

export const wagesByExpense = groupedBy((day: LabourDay) => day.expenseId)
export const rentByExpense = groupedBy((day: EquipmentDay) => day.expenseId)
export const rentByBill = groupedBy((day: EquipmentDay) => day.entryId)

type Days = Pick<Books, 'labourDays' | 'equipmentDays'>
type DaysAndBills = Days & Pick<Books, 'entries'>

/** Tells the expenses that paid for days from the others. */
export function paysForDays({ labourDays, equipmentDays }: Days): (expenseId: RecordId) => boolean {
  const [wages, rent] = [wagesByExpense(labourDays), rentByExpense(equipmentDays)]
  return (id) => wages.has(id) || rent.has(id)
}

/**
 * What an expense came to beyond the days that it paid, which are counted themselves. Anything but 0 where its amount
 * was corrected, or where another phone took one of the days off while it was paid.
 */
export function beyondItsDays(
  { id, amount }: Expense,
  { labourDays, equipmentDays, entries }: DaysAndBills,
): MoneyAmount {
  const wages = sumOf(wagesByExpense(labourDays).get(id), ({ rate }) => rate)
  // Billed on another phone as well, a day stands for its bill, and the money that left is a cost of its own.
  const rent = rentByExpense(equipmentDays)
    .get(id)
    ?.filter(({ entryId }) => !byId(entries).has(entryId ?? ''))
  return amount - wages - sumOf(rent, equipmentCharge)
}

/** With which records days are settled. Their ids begin so. */
export type Settlement = 'rent' | 'wage'

const isSettlement = (kind: Settlement, id: RecordId) => id.startsWith(`${kind}_`)

const rentBills = groupedBy(({ id }: PartyEntry) => (isSettlement('rent', id) ? 'rent' : undefined))

export type Surplus = {
  readonly id: RecordId
  readonly date: IsoDay
  readonly note?: string
  readonly amount: MoneyAmount
  /** On whose account the bill stands. Absent for money that was paid. */
  readonly supplierId?: RecordId
}

/**
 * What was paid on a project, or billed, beyond the days that it is for: where two phones without a line settle some of
 * the same days, each leaves a record, and the days name only one of them.
 */
export function surplusSettlements(
  kind: Settlement,
  projectId: RecordId,
  lists: DaysAndBills & Pick<Books, 'expenses' | 'equipment'>,
): readonly Surplus[] {
  const paid = ofProject(lists.expenses, projectId)
    .filter(({ id }) => isSettlement(kind, id))
    .map((expense) => {
      const { id, date, note } = expense
      return { id, date, note, amount: beyondItsDays(expense, lists) }
    })
  const bills = kind === 'rent' ? rentBills(lists.entries).get(kind) : NO_ROWS
  // A bill that names no day names no project either: it is told where its lessor's machines have worked.
  const lessors = new Set(
    ofProject(lists.equipmentDays, projectId).map(
      ({ equipmentId }) => byId(lists.equipment).get(equipmentId)?.supplierId,
    ),
  )
  const here = (bills ?? NO_ROWS).filter(({ partyId }) => lessors.has(partyId))
  const billed = here.map(({ id, date, note, partyId: supplierId, amount }) => {
    const days = rentByBill(lists.equipmentDays).get(id)
    return { id, date, note, supplierId, amount: amount - sumOf(days, equipmentCharge) }
  })
  return [...paid, ...billed].filter(({ amount }) => amount > 0)
}

const KEPT_WHILE_PAYING = ['projectId', 'supplierId', 'stockPurchase'] as const

/** Filed elsewhere, it would be hidden from the site engineer, who would pay the days again. */
export function paidDaysProblem(days: Days, before: Expense, after: Expense): string | null {
  const isMoved = KEPT_WHILE_PAYING.some(
    (field) => (before[field] || undefined) !== (after[field] || undefined),
  )
  return isMoved && paysForDays(days)(before.id)
    ? 'دُفعت بهذا المصروف أيام عمل في مشروع، فلا يُنقل إلى غيره. احذفه وادفع الأيام من جديد.'
    : null
}

export function daysSettledBy(
  { labourDays, equipmentDays }: Days,
  kind: 'entry' | 'expense',
  id: RecordId,
): readonly RecordId[] {
  const settled =
    kind === 'entry'
      ? [rentByBill(equipmentDays).get(id)]
      : [wagesByExpense(labourDays).get(id), rentByExpense(equipmentDays).get(id)]
  return settled.flatMap((days = NO_ROWS) => days.map((day) => day.id))
}
