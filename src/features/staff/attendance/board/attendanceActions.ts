/** What a row of the board offers beside the employee's day. */
import { type Href, router } from 'expo-router'

import type { RecordId } from '@/core/records/record'
import type { Employee } from '@/core/staff/employee'
import type { IsoDay } from '@/core/values/days'
import { preview } from '@/ui/rows/RecordPreview'
import { callAction, whatsappAction } from '@/ui/rows/rowActions'
import type { RowRecord } from '@/ui/rows/rowRecord'

/**
 * The day travels with the employee, so the page can open on the day chosen on the board and not
 * just on today.
 */
export function attendancePage(employeeId: RecordId, day: IsoDay): Href {
  return { pathname: '/attendance/[employeeId]', params: { employeeId, day } }
}

/**
 * The label is passed in, so the preview tells the day in the same words as the row it belongs to.
 */
export function attendanceActions(employee: Employee, day: IsoDay, label: string): RowRecord {
  const { id, name, title = 'موظف', phone } = employee
  // Both give a list, so that one without entries adds nothing when spread. The same two lists
  // serve the menu and the leading actions, which therefore offer the same ways to reach him.
  const [call, whatsapp] = [callAction(phone), whatsappAction(phone)]
  return {
    title: name,
    href: attendancePage(id, day),
    ...preview({
      icon: 'clock-circle',
      kicker: title,
      title: name,
      subtitle: phone,
      date: day,
      status: { text: label },
    }),
    menu: [
      {
        key: 'day',
        label: 'يومه في الحضور',
        short: 'يومه',
        icon: 'calendar-date',
        onPress: () => router.push(attendancePage(id, day)),
      },
      {
        key: 'file',
        label: 'ملف الموظف',
        short: 'ملفه',
        icon: 'user-id',
        tone: 'neutral',
        // Leads to the employee himself, and so takes no day along.
        onPress: () => router.push({ pathname: '/employee/[id]', params: { id } }),
      },
      ...call,
      ...whatsapp,
    ],
    leading: [...call, ...whatsapp],
  }
}
