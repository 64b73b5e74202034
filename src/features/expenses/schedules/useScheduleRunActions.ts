/** What a due run of a recurring expense offers where it stands among other things that fall due. */
import { router } from 'expo-router'

import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'

/**
 * Returns a builder instead of a finished row, so the hooks run once per render and the caller can
 * make a row for each run. Paying is left out without the right to manage expenses and while
 * viewing as someone else; the link to the schedule stays in either case.
 */
export function useScheduleRunActions(): (scheduleId: RecordId, runOn: IsoDay, title: string) => RowRecord {
  const { manageExpenses } = useCapabilities()
  const mayPay = useViewAs() === null && manageExpenses
  return (scheduleId, runOn, title) => {
    const leading = mayPay ? [payAction(scheduleId, runOn)] : []
    return { title, menu: [...leading, scheduleLink(scheduleId)], leading }
  }
}

function payAction(record: RecordId, run: IsoDay): RowAction {
  return {
    key: 'pay',
    label: 'تسجيل الدفع',
    short: 'دفع',
    icon: 'wallet-money',
    tone: 'paid',
    // Pressing only opens the expenses page with the schedule and the day of the run as
    // parameters. Nothing is recorded here.
    onPress: () => router.push({ pathname: '/expenses', params: { record, run } }),
  }
}

function scheduleLink(id: RecordId): RowAction {
  return {
    key: 'schedule',
    label: 'فتح الجدول',
    short: 'الجدول',
    icon: 'calendar-date',
    tone: 'neutral',
    onPress: () => router.push({ pathname: '/expenses/schedule/[id]', params: { id } }),
  }
}
