/** What an employee's row offers. */
import { type Href, router } from 'expo-router'

import type { Employee } from '@/core/staff/employee'
import { formatDay, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { leavingAction } from '@/features/staff/leaving'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { preview } from '@/ui/rows/RecordPreview'
import { callAction, editAction, whatsappAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'

/**
 * Worked out by the list and handed in, so this hook does not read the payroll itself.
 */
export type EmployeeStanding = {
  /** What he still owes of his advances. */
  readonly advance: MoneyAmount
  /**
   * Null when no salary has been paid; the preview then says so instead of giving a day.
   */
  readonly lastPaid: IsoDay | null
}

// biome-ignore format: a table reads better in rows
const PAY = {
  salary: { label: 'صرف راتب', short: 'راتب', icon: 'money-roll', tone: 'paid' },
  advance: { label: 'سلفة', icon: 'hand-money', tone: 'warn' },
} as const

/**
 * Gives back a builder rather than a record, so the hooks run once for the whole list and the
 * builder can be called for each row.
 */
export function useEmployeeActions(): (employee: Employee, standing: EmployeeStanding) => RowRecord {
  const { manageExpenses, manageSettings } = useCapabilities()
  // While the business is viewed as another, paying and changing are left out, and calling and
  // messaging stay.
  const mayWrite = useViewAs() === null
  const dateFormat = useSetting('dateFormat')
  const written = useMoneyText()

  return (employee, { advance, lastPaid }) => {
    const { id, name, phone, title = 'موظف', salary, active } = employee
    // Called with nothing it leads to the plain page; with { pay: 'salary' } the page also gets
    // pay among its parameters.
    const pageWith = (open?: { readonly pay?: keyof typeof PAY; readonly edit?: '1' }): Href => ({
      pathname: '/employee/[id]',
      params: { id, ...open },
    })
    // One key of PAY serves as the action's key, its look and the page's parameter, so renaming it
    // changes all three.
    const payAction = (pay: keyof typeof PAY): RowAction => ({
      key: pay,
      ...PAY[pay],
      onPress: () => router.push(pageWith({ pay })),
    })

    // Paying needs an employee who is still at work. One who left keeps the changing actions,
    // which include the one that brings him back.
    const pays = mayWrite && active && manageExpenses ? [payAction('salary'), payAction('advance')] : []
    const call = callAction(phone)
    const changes =
      mayWrite && manageSettings
        ? [
            editAction(() => router.push(pageWith({ edit: '1' })), 'تعديل بيانات الموظف'),
            leavingAction(employee),
          ]
        : []

    // The same pays and call lists stand in the menu and at the row's two ends, so a condition set
    // above holds in both places. An advance of zero or less is written as 0 with the words for no
    // debt.
    return {
      title: name,
      href: pageWith(),
      ...preview({
        icon: 'user-id',
        kicker: title,
        title: name,
        subtitle: phone,
        amount:
          advance > 0
            ? { word: 'سلفة متبقية عليه', value: advance, tone: 'warn' }
            : { word: 'لا سلفة عليه', value: 0, tone: 'paid' },
        facts: [
          { label: 'الراتب', value: written(salary) },
          { label: 'آخر راتب', value: lastPaid ? formatDay(lastPaid, dateFormat) : 'لم يُصرف بعد' },
        ],
        status: active ? undefined : { text: 'غادر', tone: 'warn' },
      }),
      menu: [...pays, ...call, ...whatsappAction(phone), ...changes],
      leading: pays,
      trailing: call,
    }
  }
}
