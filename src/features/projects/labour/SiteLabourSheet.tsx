/** The site engineer ticks who came to his project, and pays wages from the custody in his hand. */
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { markLabourDay, unmarkLabourDay } from '@/books/projects/labour/labourDays'
import type { Project } from '@/core/projects/project'
import type { StaffCustody } from '@/core/projects/site/custody'
import { type LabourDay, labourDayId, type Worker, wagesOf, workersOn } from '@/core/projects/site/labour'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { counted, NOUNS } from '@/core/values/counted'
import type { IsoDay } from '@/core/values/days'
import { formatMoney } from '@/core/values/money'
import { useCurrentDay } from '@/store/views/currentDay'
import { useLabourOn, useOwedWages } from '@/store/views/labour'
import { useWorkers } from '@/store/views/lists'
import { useMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TickRow } from '@/ui/forms/TickRow'
import { refusalText } from '@/ui/notices/refusals'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { DayStrip } from '@/ui/pickers/DayStrip'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { useWagePayment } from './useWagePayment'
import { WageRow } from './WageRow'

/**
 * What the sheet is given. Without a custody the owed wages are still listed, but with no button
 * to pay them.
 */
type SiteLabourSheetProps = {
  project: Project
  /** His own, while it is open. */
  custody?: StaffCustody
  onClose: () => void
}

/**
 * Only the attendance follows the picked day. The owed wages below it get no day, so they stay the
 * same for the project whichever day the strip shows.
 */
export function SiteLabourSheet({ project, custody, onClose }: SiteLabourSheetProps) {
  const today = useCurrentDay()
  // Undefined until a day is picked, and until then the sheet follows the current day.
  const [pickedDay, setDay] = useState<IsoDay>()
  const day = pickedDay ?? today
  return (
    <EditSheet
      title={`اليومية · ${project.name}`}
      // Each tick is written at once.
      isTyped={false}
      onClose={onClose}
      footer={<Button onPress={onClose}>تم</Button>}
    >
      <DayStrip day={day} today={today} onChange={setDay} />
      <Attendance project={project} day={day} />
      <OwedWages project={project} custody={custody} />
    </EditSheet>
  )
}

/**
 * The list of workers for one day with a tick for each who came. There is no save button: a press
 * writes or removes the mark through `tick`, and the rows are redrawn from the store's views.
 */
function Attendance({ project, day }: { project: Project; day: IsoDay }) {
  const written = useMoneyText()
  const decimals = useSetting('decimals')
  const mayWrite = useViewAs() === null
  const workers = useWorkers()
  const marks = useLabourOn(day)
  const [error, setError] = useState<string>()
  // Who is unticked by mistake gets back the wage that the office gave that day.
  const unticked = useRef(new Map<RecordId, LabourDay>())
  // `marks` covers all projects, so the head count and the total of wages must be taken from this
  // project's marks only.
  const here = marks?.filter(({ projectId }) => projectId === project.id) ?? NO_ROWS
  const came = here.length > 0 ? `حضر ${counted(here.length, NOUNS.worker)}` : 'لم يُعلَّم أحد بعد'
  // Stays undefined until both lists have loaded, which keeps the loading line apart from the line
  // for an empty list. It is given the marks of all projects, so a man who is at another one is
  // shown as such and not as free.
  const listed = workers && marks && workersOn(workers, marks)

  // The mark decides the direction: with one the press removes it, without one it writes a new
  // one.
  const tick = async (worker: Worker, mark: LabourDay | undefined) => {
    setError(undefined)
    try {
      if (mark) {
        // Remembered only after the removal went through, so a refused removal leaves nothing
        // behind to restore.
        await unmarkLabourDay(mark.id)
        unticked.current.set(mark.id, mark)
      } else {
        // The lookup relies on a mark's id being labourDayId of the day and the worker, so a wage
        // is restored only on the day it was taken from. Say his usual wage is 50_000 and the
        // office gave him 70_000 that day: unticking keeps the mark, and ticking again writes
        // 70_000 with its note. With nothing remembered, the rate falls back to 50_000.
        const { rate = worker.dailyWage, note } = unticked.current.get(labourDayId(day, worker.id)) ?? {}
        await markLabourDay({ worker, projectId: project.id, date: day, rate, note })
      }
    } catch (failure) {
      // A refusal is shown in the panel and does not leave `tick`, whose promise the row's onPress
      // hands back.
      setError(refusalText(failure))
    }
  }

  return (
    <Panel title={came} hint={written(wagesOf(here))}>
      <View style={styles.refusal}>
        <RefusalNote text={error} />
      </View>
      {!listed && <Quiet>جارٍ التحميل…</Quiet>}
      {listed?.length === 0 && (
        <Quiet>لا عمال في الخدمة بعد. يضيفهم المكتب من «اليومية» باسم كل عامل ويوميته.</Quiet>
      )}
      {listed?.map(({ worker, mark }) => {
        // A man marked at another project is shown unticked and locked, so he cannot be moved from
        // this sheet.
        const isElsewhere = mark !== undefined && mark.projectId !== project.id
        // The wage of the day itself comes before the usual one, since the two may differ.
        const wage = formatMoney(mark?.rate ?? worker.dailyWage, decimals)
        // A mark with an expenseId has been paid, so its row is locked as well: it can no longer
        // be unticked here.
        return (
          <TickRow
            key={worker.id}
            label={worker.name}
            detail={isElsewhere ? 'اليوم في مشروع آخر' : `اليومية ${wage}`}
            chip={mark?.expenseId ? 'دُفعت' : undefined}
            checked={mark !== undefined && !isElsewhere}
            disabled={!mayWrite || isElsewhere || Boolean(mark?.expenseId)}
            divided
            onPress={() => tick(worker, mark)}
          />
        )
      })}
    </Panel>
  )
}

/**
 * Pays from the custody alone. No method, bank account or drawer is passed on, unlike on the
 * office's page.
 */
function OwedWages({ project, custody }: Pick<SiteLabourSheetProps, 'project' | 'custody'>) {
  const mayWrite = useViewAs() === null
  // While loading this counts as nothing owed, so the panel appears only once there are rows to
  // show.
  const owed = useOwedWages(project.id) ?? NO_ROWS
  const payment = useWagePayment({ project, custody })
  // The notice stands outside the condition on purpose: paying the last worker empties the list
  // and removes the panel, but the message and its undo must remain. While one wage is being paid,
  // the buttons of all the rows are disabled.
  return (
    <>
      {owed.length > 0 && (
        <Panel title="لم تُدفع بعد على هذا المشروع" tone="debt">
          <View style={styles.refusal}>
            <RefusalNote text={payment.error} />
          </View>
          {owed.map((worker) => (
            <WageRow
              key={worker.workerId}
              worker={worker}
              onlyOwed
              action="ادفع من العهدة"
              isBusy={payment.busyKey === worker.workerId}
              disabled={payment.busyKey !== undefined}
              onPay={custody && mayWrite ? () => payment.pay(worker, worker.workerId) : undefined}
            />
          ))}
          {!custody && <Quiet>تُدفع الأجور من المكتب، أو من عهدتك حين تُفتح لك عهدة.</Quiet>}
        </Panel>
      )}
      {payment.notice}
    </>
  )
}

const styles = StyleSheet.create({ refusal: { paddingHorizontal: 14 } })
