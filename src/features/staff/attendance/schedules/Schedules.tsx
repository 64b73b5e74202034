/** The work schedules of the business, and how many work by each. */
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import type { RecordId } from '@/core/records/record'
import { EMPLOYEE_NOUN, scheduleSummary } from '@/core/staff/attendance/words'
import { writesHrRules } from '@/core/staff/hrFile'
import { scheduleUsers, type WorkSchedule } from '@/core/staff/workSchedules'
import { counted } from '@/core/values/counted'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { ManagersOnly } from '@/features/staff/attendance/ManagersOnly'
import { useData } from '@/store/state/snapshot'
import { useActingRole, useCapabilities } from '@/store/team/capabilities'
import { useHrSettings } from '@/store/views/attendance'
import { useSchedules } from '@/store/views/staff'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Avatar } from '@/ui/panels/Avatar'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'

const TITLE = 'جداول الدوام'

function openSchedule(id: RecordId): void {
  // The id travels as a route parameter. The word "new" takes the same path as a real id, and the
  // schedule screen tells the two apart.
  router.push({ pathname: '/attendance/schedule/[id]', params: { id } })
}

/**
 * Takes no arguments, so it can be handed straight to `onPress` and `onAction` without a press
 * event being mistaken for an id.
 */
const openNew = () => openSchedule('new')

export function Schedules() {
  return (
    <ManagersOnly title={TITLE}>
      <SchedulesPage />
    </ManagersOnly>
  )
}

/**
 * Keeps two cases apart: `schedules` undefined means still loading, while an empty array means
 * that there are none yet. Only the second shows the invitation to create the first schedule.
 */
function SchedulesPage() {
  const { bottom } = useSafeAreaInsets()
  const { role } = useActingRole()
  // Decides whether the add actions appear. Those who may not edit can still open a schedule from
  // its row.
  const mayEdit = writesHrRules(role, useCapabilities())
  const schedules = useSchedules()
  // While loading, the length is undefined and not 0, so the panel branch is drawn with its
  // loading line. The "new" tour anchor appears in either branch but just one of them is drawn at
  // a time; readers without the right to edit get the "card" anchor on a filled list. The list
  // anchor wraps the first row alone, so its id occurs once. The tour itself is mounted only after
  // the schedules are known, when its anchors can be settled.
  return (
    <Screen>
      <PageHeader title={TITLE} subtitle="أيام العمل وأوقاته، والسماح بالتأخير، والإضافي" back />
      <FormScroll contentContainerStyle={[styles.page, { paddingBottom: bottom + 24 }]}>
        {schedules?.length === 0 ? (
          <TourAnchor id="attendanceSchedules.new">
            <EmptyState
              icon="clock"
              title="لا جداول دوام بعد"
              body="أنشئ جدولًا ليُعرف من تأخر ومن غاب."
              action="جدول جديد"
              onAction={mayEdit ? openNew : undefined}
            />
          </TourAnchor>
        ) : (
          <TourAnchor id={mayEdit ? 'attendanceSchedules.new' : 'attendanceSchedules.card'}>
            <Panel
              title={TITLE}
              icon="clock-circle"
              count={schedules?.length}
              action={
                mayEdit && schedules
                  ? { label: 'جدول', accessibilityLabel: 'جدول دوام جديد', kind: 'add', onPress: openNew }
                  : undefined
              }
            >
              {!schedules && <Quiet>جارٍ التحميل…</Quiet>}
              {schedules?.map((schedule, place) =>
                place === 0 ? (
                  <TourAnchor key={schedule.id} id="attendanceSchedules.list">
                    <ScheduleRow schedule={schedule} />
                  </TourAnchor>
                ) : (
                  <ScheduleRow key={schedule.id} schedule={schedule} />
                ),
              )}
            </Panel>
          </TourAnchor>
        )}
      </FormScroll>
      {schedules && <ModuleTour id="attendanceSchedules" />}
    </Screen>
  )
}

/**
 * Each row works out its own users from the employee files and the settings, so the head count
 * follows a change in either.
 */
function ScheduleRow({ schedule }: { schedule: WorkSchedule }) {
  const files = useData(({ hrFiles }) => hrFiles)
  const { employeeIds, isDefault } = scheduleUsers(schedule.id, files, useHrSettings())
  // Becomes false when nobody uses the schedule, so the row shows no count at all instead of a
  // zero.
  const users = employeeIds.length > 0 && counted(employeeIds.length, EMPLOYEE_NOUN)
  // Filtering drops the parts that are false before joining. A default schedule with no users gets
  // one remark and no separator; a schedule that is neither default nor used gives blank text, and
  // the title below then omits the brackets.
  const remarks = [isDefault && 'الافتراضي', users].filter(Boolean).join(' · ')
  return (
    <PanelRow
      leading={<Avatar name={schedule.name} tone={isDefault ? 'accent' : 'neutral'} />}
      title={remarks ? `${schedule.name} (${remarks})` : schedule.name}
      subtitle={scheduleSummary(schedule)}
      onPress={() => openSchedule(schedule.id)}
    />
  )
}

const styles = StyleSheet.create({ page: { paddingHorizontal: 16 } })
