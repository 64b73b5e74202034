/** Every recurring expense of the business, with its next run. */
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { ManagersOnly } from '@/features/expenses/ManagersOnly'
import { openSchedule } from '@/features/expenses/runs/DueList'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { useCurrentDay } from '@/store/views/currentDay'
import { useExpenseSchedules } from '@/store/views/lists'
import { useViewAs } from '@/store/writes/viewAs'
import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { UndoBar } from '@/ui/notices/UndoBar'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { RecordList } from '@/ui/rows/RecordList'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ScheduleForm, type ScheduleFormHandle } from './ScheduleForm'
import { ScheduleRow } from './ScheduleRow'
import { askToDeleteSchedule, pauseSchedule, useDeletedSchedule } from './useScheduleChanges'

const TITLE = 'المصروفات الدورية'

/**
 * SchedulesPage is a component of its own so that its hooks, and with them the reading of the
 * schedules, run only once ManagersOnly renders its children.
 */
export function ExpenseSchedules() {
  return (
    <ManagersOnly title={TITLE}>
      <SchedulesPage />
    </ManagersOnly>
  )
}

function SchedulesPage() {
  const { c } = useTheme()
  const today = useCurrentDay()
  const schedules = useExpenseSchedules()
  // Null from useViewAs is what permits writing. With anything else the header has no button, the
  // rows get writes={false} and the empty state offers no action.
  const mayWrite = useViewAs() === null
  const [isAdding, setAdding] = useState(false)
  // Set after a save and handed to pauseSchedule. Its bar gives way while deleted holds a
  // schedule, so the two bars never show together; a message not yet dismissed shows again once
  // deleted is cleared.
  const [message, setMessage] = useState<string>()
  // The bar for a deletion is keyed by the schedule's id, so deleting a second one mounts a fresh
  // bar instead of reusing that of the first.
  const { deleted, setDeleted, forget, restore } = useDeletedSchedule()
  // Filled only while the form is mounted, that is while isAdding is true, hence the optional call
  // below.
  const form = useRef<ScheduleFormHandle>(null)
  // Unmounts the form without a question, and what was typed goes with it. Callers that may lose
  // text go through the form's leave first.
  const close = () => setAdding(false)

  // One button opens and closes. Closing passes close to leave, so the form stays open if the
  // question about typed text is not agreed to.
  const formButton = mayWrite && (
    <TourAnchor id="expenseSchedules.new">
      <IconButton
        label={isAdding ? 'إغلاق' : 'مصروف دوري جديد'}
        onPress={() => (isAdding ? form.current?.leave(close) : setAdding(true))}
      >
        <LineIcon name={isAdding ? 'close' : 'plus'} size={20} color={c.inkSoft} />
      </IconButton>
    </TourAnchor>
  )
  // Closes directly rather than through leave, since the text has just been saved and there is
  // nothing left to ask about. The message is set on this page before the new schedule is opened.
  const finish = (id: string, done: string) => {
    close()
    setMessage(done)
    openSchedule(id)
  }

  // The empty state is held back while the form is open, and the tour is mounted only once there
  // is a list of schedules, even an empty one.
  return (
    <Screen>
      <PageHeader title={TITLE} subtitle="الإيجار والفواتير وما يتكرر" back action={formButton} />
      <RecordList
        hasFields
        rows={schedules}
        keyOf={({ id }) => id}
        tourId="expenseSchedules.list"
        head={
          <View style={styles.head}>
            {isAdding && <ScheduleForm ref={form} onCancel={close} onDone={finish} />}
          </View>
        }
        foot={<View style={styles.undoRoom} />}
        empty={
          isAdding ? null : (
            <EmptyState
              icon="calendar"
              title="لا مصروفات دورية بعد"
              body="أضف الإيجار مرة واحدة، فيظهر في يومه."
              action="مصروف دوري جديد"
              onAction={mayWrite ? () => setAdding(true) : undefined}
            />
          )
        }
      >
        {(schedule) => (
          <ScheduleRow
            schedule={schedule}
            today={today}
            writes={mayWrite}
            onPause={() => pauseSchedule(schedule, setMessage)}
            onDelete={() => askToDeleteSchedule(schedule, setDeleted)}
          />
        )}
      </RecordList>
      {message && !deleted && <UndoBar message={message} onDismiss={() => setMessage(undefined)} />}
      {deleted && (
        <UndoBar key={deleted.id} message="حُذف المصروف الدوري" onUndo={restore} onDismiss={forget} />
      )}
      {schedules && <ModuleTour id="expenseSchedules" />}
    </Screen>
  )
}

const styles = StyleSheet.create({
  head: { paddingHorizontal: 16, paddingBottom: 12 },
  undoRoom: { height: 114 },
})
