/** One work schedule: its hours, how strictly they are kept, and who works by them. */
import { router } from 'expo-router'
import { StyleSheet } from 'react-native'

import { deleteSchedule } from '@/books/staff/attendance/schedules'
import type { RecordId } from '@/core/records/record'
import type { Employee } from '@/core/staff/employee'
import { type HrFile, type HrRules, writesHrRules } from '@/core/staff/hrFile'
import type { WorkSchedule } from '@/core/staff/workSchedules'
import { ManagersOnly } from '@/features/staff/attendance/ManagersOnly'
import { showAlert } from '@/platform/device/alerts'
import { useData, useRecord } from '@/store/state/snapshot'
import { useActingRole, useCapabilities } from '@/store/team/capabilities'
import { useHrSettings } from '@/store/views/attendance'
import { useEmployees, useSchedules } from '@/store/views/staff'
import { Button } from '@/ui/controls/Button'
import { Field } from '@/ui/forms/Field'
import { FormBar } from '@/ui/forms/FormBar'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { alertRefusal } from '@/ui/notices/refusals'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { MoreMenu } from '@/ui/rows/menu'
import type { MenuChoice } from '@/ui/rows/rowRecord'
import { Muted } from '@/ui/text/Muted'
import { Members, Rules, Week } from './ScheduleParts'
import { withHoursOfFirstDay } from './scheduleForm'
import { useScheduleForm } from './useScheduleForm'

/**
 * Serves as the page title while loading or when the schedule is gone, and moves to the subtitle
 * once the editor shows a schedule's own name.
 */
const TITLE = 'جدول الدوام'

/**
 * Shown when the data has loaded but no schedule has this id, for instance after it was deleted
 * elsewhere.
 */
const GONE = {
  icon: 'zoom',
  title: 'هذا الجدول غير موجود',
  action: 'جداول الدوام',
  // Replaces the page instead of pushing, so that going back from the list does not return to a
  // schedule that no longer exists.
  onAction: () => router.replace('/attendance/schedules'),
} as const

/** `id` is "new" for a schedule that is still to be made. */
export function ScheduleScreen({ id }: { id: RecordId }) {
  return (
    <ManagersOnly title={TITLE}>
      <LoadedSchedule id={id} />
    </ManagersOnly>
  )
}

/**
 * Gathers what the editor needs and picks one of three outcomes: still loading, schedule gone, or
 * the editor. The form copies its opening values just once, so it must not be mounted before the
 * data is here.
 */
function LoadedSchedule({ id }: { id: RecordId }) {
  const schedules = useSchedules()
  // A null result becomes undefined, the one value by which the editor and its form recognise a
  // schedule that is not yet stored.
  const schedule = useUntilLeft(id, useRecord('schedules', id)) ?? undefined
  const files = useData(({ hrFiles }) => hrFiles)
  const hr = useHrSettings()
  const employees = useEmployees()
  // All four are awaited together. Members and the default mark are worked out from the files and
  // settings when the form opens; with a list still missing, the form would open wrong and stay
  // so.
  if (!schedules || !files || !hr || !employees) return <StatePage title={TITLE} />
  // This comes after the loading check, since before it a missing record could just mean that
  // nothing has loaded. The id "new" never has a record and goes on to the editor with no
  // schedule.
  if (!schedule && id !== 'new') return <StatePage title={TITLE} empty={GONE} />
  // By its id alone: its own save must not begin the form anew.
  return (
    <Editor key={id} schedule={schedule} schedules={schedules} files={files} hr={hr} employees={employees} />
  )
}

type EditorProps = {
  schedule: WorkSchedule | undefined
  schedules: readonly WorkSchedule[]
  files: readonly HrFile[]
  hr: HrRules
  employees: readonly Employee[]
}

/**
 * Draws the form and leaves its state to `useScheduleForm`; the parts below receive the whole
 * `state` and change it through the same `change`. Without the right to edit, the same page is
 * shown read-only, with no menu and no save bar.
 */
function Editor({ schedule, schedules, files, hr, employees }: EditorProps) {
  const { role } = useActingRole()
  const mayEdit = writesHrRules(role, useCapabilities())
  const state = useScheduleForm(schedule, files, hr)
  const { form, change, isBusy, error, save, close } = state
  const readOnly = !mayEdit

  const copyHours: MenuChoice = {
    key: 'copy',
    label: 'انسخ أوقات أول يوم عمل إلى بقية الأيام',
    icon: 'round-transfer-horizontal',
    // Changes the typed week only; nothing is stored until the form is saved. If Saturday comes
    // first with 09:00 to 17:00, the other working days take those hours and rest days keep
    // theirs.
    onPress: () => change({ week: withHoursOfFirstDay(form.week) }),
  }
  // A list, not a single choice, so that an unsaved schedule, which has nothing to delete, adds no
  // entry when it is spread into the menu.
  const remove: MenuChoice[] = schedule
    ? [
        {
          key: 'delete',
          label: 'حذف الجدول',
          icon: 'trash-bin-trash',
          danger: true,
          // `close` is the form's own way out, so leaving after a deletion takes the same route as
          // leaving after a save.
          onPress: () => askToDelete(schedule, close),
        },
      ]
    : []

  // The heading reads the stored name, not the typed one, so it stays the same while the name is
  // being edited. Saving is disabled while the name is blank; spaces alone count as blank because
  // of the trim.
  return (
    <Screen>
      <PageHeader
        title={schedule?.name ?? 'جدول جديد'}
        subtitle={TITLE}
        back
        action={mayEdit && <MoreMenu items={[copyHours, ...remove]} />}
      />
      <FormScroll
        contentContainerStyle={styles.page}
        footer={
          mayEdit && (
            <FormBar>
              <RefusalNote text={error} />
              <Button busy={isBusy} disabled={!form.name.trim()} onPress={save}>
                {schedule ? 'حفظ التغييرات' : 'حفظ الجدول'}
              </Button>
            </FormBar>
          )
        }
      >
        {!mayEdit && <Muted>تعديل جداول الدوام لصاحب النشاط والشريك والمدير.</Muted>}
        <Field label="اسم الجدول">
          <Input
            placeholder="الدوام الصباحي"
            maxLength={60}
            readOnly={readOnly}
            value={form.name}
            onChangeText={(name) => change({ name })}
          />
        </Field>
        <Week state={state} readOnly={readOnly} />
        <Rules state={state} readOnly={readOnly} />
        <Members
          state={state}
          readOnly={readOnly}
          employees={employees}
          schedules={schedules}
          files={files}
        />
      </FormScroll>
    </Screen>
  )
}

/**
 * Nothing is deleted until the destructive button is pressed. The message is built from the stored
 * name, even if another has been typed in the form.
 */
function askToDelete(schedule: WorkSchedule, close: () => void): void {
  // Both handlers go to one `then`, so the refusal alert answers a failed deletion only, not an
  // error thrown by `close`. When the deletion fails, `close` is not called and the page stays
  // open.
  const remove = () => deleteSchedule(schedule.id).then(close, (error) => alertRefusal(error, 'تعذّر الحذف'))
  showAlert({
    title: `حذف «${schedule.name}»؟`,
    message: 'يُحذف الجدول، ولا تتغير البصمات. الأيام التي قرأته تُقرأ بلا جدول.',
    buttons: [
      { text: 'رجوع', style: 'cancel' },
      { text: 'احذف', style: 'destructive', onPress: remove },
    ],
  })
}

const styles = StyleSheet.create({ page: { gap: 12, paddingHorizontal: 16, paddingBottom: 24 } })
