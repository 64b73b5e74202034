/** What the staff earn, what they were paid in a period, and what they still owe of their advances. */
import { NO_ROWS } from '@/core/records/lists'
import { newestFirst } from '@/core/records/record'
import type { Employee } from '@/core/staff/employee'
import {
  advanceOutstanding,
  lastSalaryDate,
  PAYROLL_KIND_LABEL,
  type PayrollEntry,
  staffSummary,
} from '@/core/staff/payroll'
import { compareNames } from '@/core/values/arabicText'
import { sumOf } from '@/core/values/numbers'
import { finish } from '@/features/reports/finish'
import { link, qty, type Report, type ReportKit } from '@/features/reports/kit'
import { columnsFor, tableOf } from '@/features/reports/table'

/**
 * Two time spans meet here. The monthly payroll, the headcount, the advances still owed and the
 * last salary date are worked out from the whole payroll, while the amounts paid and the list of
 * movements come from entries, which holds the chosen period only.
 */
export function buildPayroll(kit: ReportKit): Report {
  const { employees, payroll } = kit.ledger
  const { monthlyPayroll, outstandingAdvances, headcount } = staffSummary(employees, payroll)
  // filter() returns a new array even for NO_ROWS, so the sort reorders neither the ledger nor
  // that shared list.
  const entries = (payroll ?? NO_ROWS).filter(({ date }) => kit.within(date)).sort(newestFirst)
  // Adds up the amount of one kind of entry. The staff table's paid column adds up net over all
  // kinds instead, so the two need not match: an entry of amount 200 and net 150 counts as 200
  // here and 150 there.
  const paidAs = (asked: PayrollEntry['kind']) =>
    sumOf(entries, ({ kind, amount }) => (kind === asked ? amount : 0))
  // Copied first, as sort() works in place. Active staff come first: for an active a and an
  // inactive b the difference is 0 - 1 = -1. Names decide only when that difference is 0.
  const staff = [...(employees ?? NO_ROWS)].sort(
    (a, b) => Number(b.active) - Number(a.active) || compareNames(a.name, b.name),
  )

  const person = columnsFor<Employee>(kit)
  // An advance that has been repaid beyond its amount shows as 0, since Math.max cuts off anything
  // negative. A person without a salary yet has a null date, turned into undefined for the day
  // column.
  const columns = [
    {
      ...person.text('الموظف', 'employee', ({ name }) => name),
      // Only the displayed text marks someone who has left; the column's value stays the bare
      // name.
      text: ({ name, active }: Employee) => (active ? name : `${name} (ترك العمل)`),
    },
    person.money('الراتب', 'salary', ({ salary }) => salary),
    person.owed('سلفة باقية', 'advance_owed', ({ id }) => Math.max(0, advanceOutstanding(payroll, id))),
    person.money('مدفوع في الفترة', 'paid_in_period', ({ id }) =>
      sumOf(entries, ({ employeeId, net }) => (employeeId === id ? net : 0)),
    ),
    person.day('آخر راتب', undefined, ({ id }) => lastSalaryDate(payroll, id) ?? undefined),
  ]
  // A second set of column makers, typed for payroll entries. Their columns carry no digest name
  // because only the view of that table is used.
  const entry = columnsFor<PayrollEntry>(kit)

  // The view lists former staff too, so their past payments and advances can still be seen,
  // whereas the digest's rows are cut down to active staff. The advances tile turns to the warning
  // tone as soon as anything other than 0 is outstanding.
  return finish(
    kit,
    {
      title: 'الرواتب والسلف',
      headline: [
        { label: 'الرواتب الشهرية', value: kit.money(monthlyPayroll) },
        {
          label: 'سلف لم تُسترد',
          value: kit.money(outstandingAdvances),
          tone: outstandingAdvances === 0 ? undefined : 'warn',
        },
        { label: 'رواتب مدفوعة في الفترة', value: kit.money(paidAs('salary')) },
        { label: 'عدد الموظفين', value: qty(headcount) },
      ],
      sections: [
        tableOf(staff, columns, ({ id }) => ({ href: kit.href(link.employee(id)) })).view,
        {
          title: 'الحركات في الفترة',
          ...tableOf(
            entries,
            [
              entry.day('التاريخ', undefined, ({ date }) => date),
              entry.text('الموظف', undefined, ({ employeeName }) => employeeName),
              entry.text('النوع', undefined, ({ kind }) => PAYROLL_KIND_LABEL[kind]),
              entry.money('المبلغ', undefined, ({ amount }) => amount),
              entry.money('الصافي', undefined, ({ net }) => net),
            ],
            ({ employeeId }) => ({ href: kit.href(link.employee(employeeId)) }),
          ).view,
        },
      ],
      href: '/staff',
    },
    {
      figures: {
        monthly_payroll: kit.num(monthlyPayroll),
        outstanding_advances: kit.num(outstandingAdvances),
        headcount,
        salaries_paid: kit.num(paidAs('salary')),
        advances_given: kit.num(paidAs('advance')),
      },
      ...tableOf(
        staff.filter(({ active }) => active),
        columns,
      ).digest,
    },
  )
}
