/*
 * Keeps an employee's details as texts while they are typed, and turns them back into a record on
 * save. The texts at opening serve twice: they tell whether anything was written, and which fields
 * were edited. A save lays the edited fields over the values the employee already had and hands
 * the result to saveEmployee.
 */
import { saveEmployee } from '@/books/staff/employees'
import { editedOnly, filledCount } from '@/core/parties/partyForms'
import type { Employee } from '@/core/staff/employee'
import { EMPLOYEE_EXTRAS, employeeExtras, employeeExtrasInput } from '@/core/staff/employeeDetails'
import { isoDay } from '@/core/values/days'
import { parseMoney, toDecimalString } from '@/core/values/money'
import { isAlike } from '@/store/views/likeness'
import { useSetting } from '@/store/views/settings'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useOpenForm } from '@/ui/forms/useNewDay'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { askToDiscard, useLeaveQuestion } from '@/ui/page/useLeaveQuestion'

/**
 * The salary becomes a decimal string here and is parsed again in save, and both must use the same
 * decimals or the amount would shift.
 */
const textsOf = (employee: Employee | undefined, decimals: number) => ({
  name: employee?.name ?? '',
  salary: employee ? toDecimalString(employee.salary, decimals) : '',
  title: employee?.title ?? '',
  phone: employee?.phone ?? '',
  startedAt: employee?.startedAt ?? isoDay(),
  ...employeeExtras(employee),
})

/**
 * An employee as he is typed, and his saving. Only what was changed here is written: another device may have changed
 * the rest since the form was opened.
 */
export function useEmployeeForm(employee: Employee | undefined, onDone: () => void) {
  const decimals = useSetting('decimals')
  const { opening: opened, form, setForm } = useOpenForm(() => textsOf(employee, decimals))
  const change = (fields: Partial<typeof form>) => setForm((before) => ({ ...before, ...fields }))
  const idOfNew = useKeptForm(`employee ${employee?.id}`, form, opened, change)
  // An existing employee keeps his own id; a new one takes the id that the kept form supplies.
  const id = employee?.id ?? idOfNew
  const isWritten = !isAlike(form, opened, 1)
  useLeaveQuestion(isWritten)
  const { isBusy, run } = useOneAtATime()

  const save = () => {
    const { name, salary, title, phone, startedAt, ...extras } = form
    const typed = {
      ...employeeExtrasInput(extras),
      name,
      salary: parseMoney(salary, decimals),
      title,
      phone,
      startedAt,
    }
    // Name, salary and first day are sent even when untouched. For a new employee they start from
    // what was typed and a salary of 0, so one left empty is saved as 0, and a typed one replaces
    // it through editedOnly.
    const current = employee ?? { name, salary: 0, startedAt }
    const input = {
      id,
      name: current.name,
      salary: current.salary,
      startedAt: current.startedAt,
      ...editedOnly(typed, form, opened),
    }
    // A refusal goes to alertRefusal and onDone is not called, so the form stays open with its
    // text.
    return run(() => saveEmployee(input).then(onDone, alertRefusal))
  }

  return {
    form,
    change,
    filled: filledCount(form, EMPLOYEE_EXTRAS),
    wasFilled: filledCount(opened, EMPLOYEE_EXTRAS) > 0,
    isBusy,
    save,
    close: () => (isWritten ? askToDiscard(onDone) : onDone()),
  }
}
