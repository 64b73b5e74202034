/** Payroll: salaries, and the advances that later salaries pay back. */

import { addTo, groupedBy, perList, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, type StoredRecord } from '@/core/records/record'
import { formatDay, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { amountLimitProblem } from '@/core/values/typedLimits'
import type { Employee } from './employee'

export type PayrollKind = 'salary' | 'advance'

export type PayrollFigures = {
  /** The gross salary, or the advance given. */
  readonly amount: MoneyAmount
  /** The part of a salary kept back to recover advances; 0 on an advance. */
  readonly deducted: MoneyAmount
  /** The money that was actually paid. */
  readonly net: MoneyAmount
}

export type PayrollEntry = StoredRecord &
  PayrollFigures & {
    readonly employeeId: RecordId
    /** The name at the time of payment. */
    readonly employeeName: string
    readonly kind: PayrollKind
    readonly date: IsoDay
    readonly methodId: string
    readonly bankAccountId?: RecordId
    /** The user whose drawer the cash came out of, where that is not the writer. */
    readonly drawerOf?: string
    readonly memo?: string
    readonly projectId?: RecordId
  }

/** What a form knows of a row before it is saved. */
type PayrollDraft = Pick<PayrollEntry, 'kind' | 'amount'> & { readonly deducted?: MoneyAmount }

export type StaffSummary = {
  readonly monthlyPayroll: MoneyAmount
  readonly outstandingAdvances: MoneyAmount
  readonly headcount: number
}

export const PAYROLL_KIND_LABEL: Readonly<Record<PayrollKind, string>> = { advance: 'سلفة', salary: 'راتب' }

export function payrollFigures({ kind, amount, deducted = 0 }: PayrollDraft): PayrollFigures {
  const keptBack = kind === 'salary' && deducted > 0 ? deducted : 0
  return { amount, deducted: keptBack, net: amount - keptBack }
}

/** What each employee with a row still owes in advances; below zero where more was kept back than given. */
export const advancesByEmployee = perList(
  (rows: readonly PayrollEntry[]): ReadonlyMap<RecordId, MoneyAmount> => {
    const owed = new Map<RecordId, MoneyAmount>()
    for (const row of rows) addTo(owed, row.employeeId, row.kind === 'advance' ? row.amount : -row.deducted)
    return owed
  },
)

export function advanceOutstanding(rows: Rows<PayrollEntry>, employeeId: RecordId): MoneyAmount {
  return advancesByEmployee(rows).get(employeeId) ?? 0
}

const salariesByEmployee = groupedBy((row: PayrollEntry) =>
  row.kind === 'salary' ? row.employeeId : undefined,
)

export function lastSalaryDate(rows: Rows<PayrollEntry>, employeeId: RecordId): IsoDay | null {
  let last: IsoDay | null = null
  for (const { date } of salariesByEmployee(rows).get(employeeId) ?? []) {
    if (last === null || date > last) last = date
  }
  return last
}

/** Why a row cannot be saved, or null. `outstanding` is the employee's advance without this row. */
export function payrollProblem(
  row: PayrollDraft & Pick<PayrollEntry, 'date'>,
  outstanding: MoneyAmount,
  closedThrough?: IsoDay,
): string | null {
  const { amount, deducted } = payrollFigures(row)
  if (!(amount > 0)) {
    return row.kind === 'salary' ? 'اكتب قيمة الراتب. راتب بصفر لا يُسجَّل.' : 'اكتب قيمة السلفة.'
  }
  const limitProblem = amountLimitProblem(amount)
  if (limitProblem) return limitProblem
  if (deducted > amount) return 'الخصم أكبر من الراتب نفسه.'
  // A salary that deducts nothing passes even where earlier ones kept back too much.
  if (deducted > 0 && deducted > outstanding) {
    return outstanding > 0
      ? 'الخصم أكبر من السلفة المتبقية عليه. لا يمكن استرداد ما لم يُعطَ.'
      : 'لا سلفة متبقية على هذا الموظف، فلا شيء يُخصم.'
  }
  if (closedThrough && row.date <= closedThrough) {
    return `الدفاتر مقفلة حتى ${formatDay(closedThrough)}. اختر تاريخًا بعده، أو اطلب من صاحب النشاط فتح الفترة.`
  }
  return null
}

/** An advance stays for as long as the deductions of later salaries rest on it. */
export function payrollDeleteProblem(rows: Rows<PayrollEntry>, row: PayrollEntry): string | null {
  if (row.kind !== 'advance') return null
  const others = rows?.filter(({ id }) => id !== row.id)
  return advanceOutstanding(others, row.employeeId) < 0
    ? 'خُصمت هذه السلفة من راتب لاحق. احذف الراتب أولًا، أو اترك السلفة كما هي.'
    : null
}

export function staffSummary(
  employees: Rows<Pick<Employee, 'salary' | 'active'>>,
  rows: Rows<PayrollEntry>,
): StaffSummary {
  const active = employees?.filter((employee) => employee.active) ?? []
  return {
    monthlyPayroll: sumOf(active, (employee) => employee.salary),
    outstandingAdvances: sumOf(advancesByEmployee(rows).values(), (owed) => Math.max(owed, 0)),
    headcount: active.length,
  }
}

export function payrollMemo(row: Pick<PayrollEntry, 'kind' | 'employeeName' | 'memo'>): string {
  const heading = `${PAYROLL_KIND_LABEL[row.kind]} · ${row.employeeName}`
  const memo = cleanText(row.memo)
  return memo ? `${heading} · ${memo}` : heading
}
