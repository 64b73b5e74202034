/** One employee's attendance: a day of his, its corrections, and the month around it. */
import { router } from 'expo-router'
import { useRef, useState } from 'react'
import { type ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import type { RecordId } from '@/core/records/record'
import { dayLabel } from '@/core/staff/attendance/dayLabel'
import type { AttendanceDay } from '@/core/staff/attendance/deriveDay'
import { hoursText } from '@/core/staff/attendance/words'
import type { Employee } from '@/core/staff/employee'
import { clockOf } from '@/core/staff/tripoliClock'
import { type IsoDay, isIsoDay } from '@/core/values/days'
import { ManagersOnly } from '@/features/staff/attendance/ManagersOnly'
import { useTimeSheet } from '@/features/staff/attendance/time/useTimeSheet'
import { useAttendanceDay, useFixesOfDay, useTripoliNow } from '@/store/views/attendance'
import { useEmployee } from '@/store/views/staff'
import { Button } from '@/ui/controls/Button'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { Card } from '@/ui/page/Card'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { StatementHero } from '@/ui/panels/StatementHero'
import { DayStrip } from '@/ui/pickers/DayStrip'
import { MoreMenu } from '@/ui/rows/menu'
import type { MenuChoice } from '@/ui/rows/rowRecord'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { ActionCard } from './ActionCard'
import { FixesPanel, PunchesPanel } from './DayPanels'
import { type DayAction, pendingOvertime } from './dayAction'
import { MonthPanel } from './MonthPanel'

const TITLE = 'الحضور'

/**
 * Shown when the employee or the day is known not to exist, as opposed to still loading.
 */
const GONE = {
  icon: 'zoom',
  title: 'هذا الموظف غير موجود',
  action: TITLE,
  // Replaces the page instead of pushing a new one, so going back does not return to an employee
  // who is not there.
  onAction: () => router.replace('/attendance'),
} as const

type EmployeeAttendanceProps = {
  employeeId: RecordId
  /** As the address names it. A day that is none, or still to come, gives way to today. */
  openOn: string | undefined
}

/**
 * The hooks that read the employee and the day sit in the child, so they run only once
 * ManagersOnly renders it.
 */
export function EmployeeAttendance(props: EmployeeAttendanceProps) {
  return (
    <ManagersOnly title={TITLE}>
      <LoadedDay {...props} />
    </ManagersOnly>
  )
}

/**
 * Holds which day is shown, and separates the three states of the data before DayPage mounts.
 * DayPage can then count on a real employee and a real day.
 */
function LoadedDay({ employeeId, openOn }: EmployeeAttendanceProps) {
  // The date is taken from Tripoli's local time, not from the phone's own time zone, and is worked
  // out again on each render.
  const today = useTripoliNow().slice(0, 10)
  // The address is read for the first render only; after that the day changes through setShown.
  // The format is checked before the comparison, because comparing as text gives calendar order
  // only for real ISO dates.
  const [shown, setShown] = useState<IsoDay>(isIsoDay(openOn) && openOn <= today ? openOn : today)
  const employee = useEmployee(employeeId)
  const day = useAttendanceDay(employeeId, shown)
  // Null means not found and undefined means still loading. This test must stay above the next
  // one, which is also true for null and would leave a missing employee on the loading page.
  if (employee === null || day === null) return <StatePage title={TITLE} empty={GONE} />
  if (!employee || !day) return <StatePage title={TITLE} />
  return <DayPage employee={employee} day={day} today={today} onDay={setShown} />
}

type DayPageProps = {
  employee: Employee
  day: AttendanceDay
  today: IsoDay
  onDay: (day: IsoDay) => void
}

/**
 * Owns the one action in progress. The menu, the offers and the punch rows all start one through
 * begin, and while it is set the ActionCard takes the place of the offers. Picking a day in the
 * strip or in the month goes through show.
 */
function DayPage({ employee, day, today, onDay }: DayPageProps) {
  const { bottom } = useSafeAreaInsets()
  const fixes = useFixesOfDay(employee.id, day.day)
  const [isPicking, setPicking] = useState(false)
  // Undefined means that no form is open.
  const [action, setAction] = useState<DayAction>()
  // One time sheet serves the page: the ActionCard opens it through time.open, and it is drawn
  // once, outside the scrolling content.
  const time = useTimeSheet()
  const page = useRef<ScrollView>(null)
  const close = () => setAction(undefined)
  // The open form is dropped before the day changes, because its action belongs to the old day. A
  // void, for one, names a punch of that day and must not be carried out on another.
  const show = (next: IsoDay) => {
    close()
    onDay(next)
  }

  /** The form stands above the row that asked for it. */
  const begin = (next: DayAction) => {
    setAction(next)
    // A punch row can be far down the page, so without this scroll the form would open out of
    // sight. The ref is empty until the scroll view is mounted, hence the optional call.
    page.current?.scrollTo({ y: 0, animated: true })
  }

  // The card's key joins the action's kind and the day, so a change of either mounts a new card
  // instead of reusing what was typed in the old one.
  return (
    <Screen>
      <PageHeader
        title={employee.name}
        subtitle={employee.title || TITLE}
        back
        action={<MoreMenu items={menuOf(employee, day, begin)} />}
      />
      <FormScroll ref={page} contentContainerStyle={[styles.page, { paddingBottom: bottom + 24 }]}>
        <DayStrip day={day.day} today={today} onChange={show} picking={[isPicking, setPicking]} />
        <DayFigure day={day} />
        {action ? (
          <ActionCard
            key={`${action.kind} ${day.day}`}
            action={action}
            day={day}
            openTime={time.open}
            onClose={close}
          />
        ) : (
          <Offers day={day} onAction={begin} />
        )}
        <PunchesPanel day={day} onAction={begin} />
        <FixesPanel fixes={fixes} />
        <MonthPanel employeeId={employee.id} day={day.day} onPick={show} />
      </FormScroll>
      {time.sheet}
    </Screen>
  )
}

type OnAction = (action: DayAction) => void

/**
 * Offers the same actions as the page body, plus marking the day and the link to the employee's
 * page. It stays reachable while a form is open and the offers are hidden, and choosing another
 * action there replaces the current one.
 */
function menuOf(employee: Employee, day: AttendanceDay, onAction: OnAction): MenuChoice[] {
  // Spread into the list below only while some overtime still waits, so a fully approved day does
  // not offer it.
  const overtime: MenuChoice = {
    key: 'overtime',
    label: 'الموافقة على الإضافي',
    icon: 'check-circle',
    onPress: () => onAction({ kind: 'overtime' }),
  }
  return [
    {
      key: 'punch',
      label: 'إضافة بصمة',
      icon: 'stopwatch',
      onPress: () => onAction({ kind: 'punch' }),
    },
    {
      key: 'range',
      label: 'حاضر من … إلى …',
      icon: 'clock-circle',
      onPress: () => onAction({ kind: 'range' }),
    },
    { key: 'mark', label: 'اعتبر اليوم…', icon: 'flag', onPress: () => onAction({ kind: 'mark' }) },
    ...(pendingOvertime(day) > 0 ? [overtime] : []),
    {
      key: 'file',
      label: 'صفحة الموظف',
      icon: 'user-id',
      onPress: () => router.push({ pathname: '/employee/[id]', params: { id: employee.id } }),
    },
  ]
}

/**
 * With no expected hours, a rest day is told apart from a day without a schedule. Otherwise every
 * period is listed, so a day of 08:00 to 12:00 and 16:00 to 20:00 shows both and not one long
 * stretch.
 */
function hoursNote({ expected, status }: AttendanceDay): string {
  if (expected.length === 0) return status === 'rest' ? 'يوم راحة في جدوله' : 'لا جدول دوام لهذا اليوم'
  return `الدوام ${expected.map(({ start, end }) => `${clockOf(start)} إلى ${clockOf(end)}`).join('، ')}`
}

function DayFigure({ day }: { day: AttendanceDay }) {
  // The hero has room for one badge. Being at work now wins, and Ramadan hours show only when he
  // is not.
  const ramadan = day.ramadan ? 'دوام رمضان' : undefined
  return (
    <StatementHero
      icon="clock-circle"
      caption={dayLabel(day)}
      value={hoursText(day.workedMin)}
      symbol="ساعة عمل"
      badge={day.atWork ? 'في العمل' : ramadan}
      note={hoursNote(day)}
      stats={[
        { label: 'التأخير', value: hoursText(day.lateMin) },
        { label: 'الخروج المبكر', value: hoursText(day.earlyMin) },
        { label: 'الإضافي', value: hoursText(day.overtimeMin) },
      ]}
    />
  )
}

/** What the day most likely needs. */
function Offers({ day, onAction }: { day: AttendanceDay; onAction: OnAction }) {
  // What is left after approval: 90 minutes of overtime with 60 approved leaves 30, and the card
  // below asks about those 30. At zero or less it is hidden. When a leaving is missing, adding it
  // becomes the main button and the plain punch steps back to secondary.
  const pending = pendingOvertime(day)
  return (
    <>
      {day.missingOut && <Button onPress={() => onAction({ kind: 'missing' })}>أضف الخروج</Button>}
      <View style={styles.pair}>
        <Button
          variant={day.missingOut ? 'secondary' : 'primary'}
          onPress={() => onAction({ kind: 'punch' })}
          style={styles.half}
        >
          إضافة بصمة
        </Button>
        <Button variant="secondary" onPress={() => onAction({ kind: 'range' })} style={styles.half}>
          حاضر من … إلى …
        </Button>
      </View>
      {pending > 0 && (
        <Card style={styles.pending}>
          <Text bold>{`إضافي ${hoursText(pending)} ساعة ينتظر الموافقة`}</Text>
          <Muted size={12.5}>لا يُحسب الإضافي في هذا الجدول إلا بموافقة المدير.</Muted>
          <Button variant="secondary" onPress={() => onAction({ kind: 'overtime' })}>
            الموافقة على الإضافي
          </Button>
        </Card>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  page: { gap: 12, paddingHorizontal: 16 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
  pending: { gap: 8 },
})
