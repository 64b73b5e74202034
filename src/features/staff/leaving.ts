import { saveEmployee } from '@/books/staff/employees'
import type { Employee } from '@/core/staff/employee'
import { alertRefusal } from '@/ui/notices/refusals'
import type { RowAction } from '@/ui/rows/rowRecord'

/** An employee is never deleted: he leaves, keeps his record, and may come back. */
export function leavingAction({ id, name, salary, active }: Employee, onDone?: () => void): RowAction {
  return {
    key: 'active',
    label: active ? 'غادر العمل' : 'عاد إلى العمل',
    icon: active ? 'user-cross-rounded' : 'user-check-rounded',
    tone: 'neutral',
    // His private details, which the views lay over his row, stay out of it.
    onPress: () => saveEmployee({ id, name, salary, active: !active }).then(onDone, alertRefusal),
  }
}
