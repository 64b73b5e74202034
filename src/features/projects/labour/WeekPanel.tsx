/** What the workers of a project earned this week, and what they are still owed for it and for earlier ones. */
import { StyleSheet, View } from 'react-native'

import type { Project } from '@/core/projects/project'
import { labourWeek, type WorkerTotals } from '@/core/projects/site/labour'
import { addDays, formatDayShort, type IsoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { TenderFields } from '@/features/parties/TenderFields'
import type { Tender } from '@/features/parties/useTender'
import { EarlierHeading, WeekSum } from '@/features/projects/daybook/weekSums'
import { useCapabilities } from '@/store/team/capabilities'
import { useLabourWeek, useOwedWages } from '@/store/views/labour'
import { useViewAs } from '@/store/writes/viewAs'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { Panel, Quiet } from '@/ui/panels/Panel'
import type { useWagePayment } from './useWagePayment'
import { WageRow } from './WageRow'

/**
 * The tender and the payment come from the page, so that they outlive this panel when another
 * project is chosen.
 */
type WeekPanelProps = {
  project: Project
  /**
   * Any day of the week to show. The panel follows the day picked on the page, so "this week" may
   * be a past one.
   */
  day: IsoDay
  tender: Tender
  /** Its notice floats over the whole page, which draws it. */
  payment: ReturnType<typeof useWagePayment>
}

export function WeekPanel({ project, day, tender, payment }: WeekPanelProps) {
  const { manageExpenses } = useCapabilities()
  // Decides both the fields for the means of payment and the button on each row. Whoever may not
  // pay still sees the sums.
  const mayPay = useViewAs() === null && manageExpenses
  const { from, to } = labourWeek(day)
  const thisWeek = useLabourWeek(project.id, day)
  // Ends on the day before this week starts, so no day is counted in both lists. If the week
  // starts on the 10th, the earlier wages run up to and including the 9th.
  const earlier = useOwedWages(project.id, addDays(from, -1))
  // Waits for both, so that the panel does not first claim an empty week.
  if (!thisWeek || !earlier) return <LoadingCard />

  // What is left of this week only. The earlier weeks are not part of it, which is why the fields
  // above the rows also check `earlier.length`.
  const unpaid = sumOf(thisWeek, (worker) => worker.unpaid)
  // Draws both lists. Rows of earlier weeks tell only of the owed days, while those of this week
  // also show the days worked and their total.
  const rowsOf = (workers: readonly WorkerTotals[], isEarlier: boolean) =>
    workers.map((worker) => {
      // The same worker can stand in both lists, so his id alone would mark two buttons as busy.
      // For the worker `ali` the keys are "false ali" and "true ali", and only the pressed row
      // shows that it is working.
      const key = `${isEarlier} ${worker.workerId}`
      return (
        <WageRow
          key={key}
          worker={worker}
          onlyOwed={isEarlier}
          action="ادفع"
          isBusy={payment.busyKey === key}
          onPay={mayPay ? () => payment.pay(worker, key) : undefined}
        />
      )
    })

  return (
    <Panel
      title="هذا الأسبوع"
      icon="calendar-date"
      hint={`${formatDayShort(from)} إلى ${formatDayShort(to)}`}
    >
      {mayPay && (unpaid > 0 || earlier.length > 0) && (
        <View style={styles.fields}>
          <TenderFields label="يُدفع من" tender={tender} />
          <RefusalNote text={payment.error} />
        </View>
      )}
      {thisWeek.length === 0 ? (
        <Quiet>لا أيام مسجلة هذا الأسبوع على هذا المشروع.</Quiet>
      ) : (
        <>
          {rowsOf(thisWeek, false)}
          <WeekSum total={sumOf(thisWeek, ({ total }) => total)} open={unpaid} openWord="باقي" />
        </>
      )}
      {earlier.length > 0 && (
        <>
          <EarlierHeading>لم تُدفع من أسابيع سابقة</EarlierHeading>
          {rowsOf(earlier, true)}
        </>
      )}
    </Panel>
  )
}

const styles = StyleSheet.create({ fields: { gap: 12, paddingHorizontal: 14, paddingBottom: 14 } })
