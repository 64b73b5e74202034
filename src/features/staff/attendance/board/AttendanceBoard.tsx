/** One day of the whole staff: who came, who is late, who is missing. */
import { type Href, router } from 'expo-router'
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { TodayBoard } from '@/core/staff/attendance/board'
import { writesHrRules } from '@/core/staff/hrFile'
import { formatDay } from '@/core/values/days'
import { ModuleTour } from '@/features/onboarding/tours/ModuleTour'
import { ManagersOnly } from '@/features/staff/attendance/ManagersOnly'
import { useActingRole, useCapabilities } from '@/store/team/capabilities'
import { useTodayBoard, useTripoliNow, useUnknownPins } from '@/store/views/attendance'
import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Panel, PanelHead, PanelSlice, Quiet } from '@/ui/panels/Panel'
import { StatementHero } from '@/ui/panels/StatementHero'
import { DayStrip } from '@/ui/pickers/DayStrip'
import { MoreMenu } from '@/ui/rows/menu'
import { RecordList } from '@/ui/rows/RecordList'
import { BoardRow } from './BoardRow'
import { type BoardItem, boardItems } from './boardItems'
import { UnknownPins } from './UnknownPins'

/**
 * Names the locked page, the page itself and the panel shown while it loads.
 */
const TITLE = 'الحضور'

/**
 * The pages of attendance that the header's menu leads to, after its first entry, which picks a
 * day. The label also serves as the entry's key, so no two may be the same.
 */
const LINKS: readonly { readonly label: string; readonly icon: FlatIconName; readonly to: Href }[] = [
  { label: 'جداول الدوام', icon: 'clock-circle', to: '/attendance/schedules' },
  { label: 'إعدادات الحضور', icon: 'settings', to: '/attendance/settings' },
  { label: 'أجهزة البصمة', icon: 'smartphone-2', to: '/attendance/devices' },
  { label: 'الموظفون', icon: 'user-id', to: '/staff' },
]

/**
 * The board is a component of its own so that its hooks, and the data they read, come into play
 * only when ManagersOnly shows its children.
 */
export function AttendanceBoard() {
  return (
    <ManagersOnly title={TITLE}>
      <BoardPage />
    </ManagersOnly>
  )
}

function BoardPage() {
  // The first ten characters of the time are the day: 2025-03-09T08:15 gives 2025-03-09. It is the
  // day in Tripoli, whatever zone the device is set to.
  const today = useTripoliNow().slice(0, 10)
  // Today is only where the choice begins. If the date changes while the page is open, the chosen
  // day stays and is no longer treated as today.
  const [day, setDay] = useState(today)
  // Held here and not in DayStrip, as the menu in the header opens the same picker.
  const [isPicking, setPicking] = useState(false)
  const board = useTodayBoard(day)
  // Stays undefined as long as there is no board, which is not the same as an empty list: the
  // first means loading, the second that nobody works that day.
  const items = useMemo(() => board && boardItems(board.rows), [board])

  const menu = [
    { key: 'day', label: 'اختر يومًا', icon: 'calendar-date' as const, onPress: () => setPicking(true) },
    ...LINKS.map(({ label, icon, to }) => ({ key: label, label, icon, onPress: () => router.push(to) })),
  ]
  // Heads and people share one list, so each kind has its own key: the bucket's for a head, the
  // employee's id for a row. The tour is mounted under the same condition as the figures it is
  // anchored to, so it does not start without them.
  return (
    <Screen>
      <PageHeader
        title={TITLE}
        subtitle="من حضر ومن تأخر ومن غاب، من جهاز البصمة أو بيد المدير"
        back
        action={<MoreMenu items={menu} />}
      />
      <RecordList<BoardItem>
        rows={items}
        keyOf={(item) => (item.kind === 'head' ? item.bucket.key : item.row.employee.id)}
        kindOf={({ kind }) => kind}
        head={
          <View style={styles.head}>
            <DayStrip day={day} today={today} onChange={setDay} picking={[isPicking, setPicking]} />
            {board && board.rows.length > 0 && (
              <TourAnchor id="attendance.board">
                <Figures board={board} isToday={day === today} />
              </TourAnchor>
            )}
          </View>
        }
        loading={
          <Panel title={TITLE} icon="users-group-rounded">
            <Quiet>جارٍ التحميل…</Quiet>
          </Panel>
        }
        empty={
          <EmptyState
            icon="girl"
            title="لا يوجد موظفون يعملون في هذا اليوم"
            body="أضف موظفيك من «الموظفون» أولًا."
            action="الموظفون"
            onAction={() => router.push('/staff')}
          />
        }
        foot={<Strangers />}
      >
        {(item) => <Item item={item} />}
      </RecordList>
      {board && board.rows.length > 0 && <ModuleTour id="attendance" />}
    </Screen>
  )
}

/**
 * The sums for the chosen day. The wording and the badge depend on whether it is today, since who
 * is at work now says nothing about another day.
 */
function Figures({ board: { day, rows, counts }, isToday }: { board: TodayBoard; isToday: boolean }) {
  // Those who are off are not expected. Of 10 rows with 2 off, 8 are; with 4 present, 2 late and 1
  // missing a punch the hero reads 7 of 8. If everybody is off the "of" part is left out.
  const expected = rows.length - counts.off
  // Coming late or lacking a punch still counts as having come, so these two are in the large
  // number and again in the figures below it.
  return (
    <StatementHero
      icon="users-group-rounded"
      caption={isToday ? 'حضروا اليوم' : `حضروا يوم ${formatDay(day)}`}
      value={String(counts.present + counts.late + counts.missingPunch)}
      symbol={expected > 0 ? `من ${expected}` : undefined}
      badge={isToday && counts.atWork > 0 ? `في العمل الآن ${counts.atWork}` : undefined}
      stats={[
        { label: 'متأخر', value: String(counts.late) },
        { label: 'غائب', value: String(counts.absent) },
        { label: 'لم يصل بعد', value: String(counts.notYetIn) },
        { label: 'بصمة ناقصة', value: String(counts.missingPunch) },
      ]}
    />
  )
}

/**
 * One item of the list, drawn as a slice of a panel. The head opens the panel and the row with
 * isLast closes it, so the slices look like one panel though the list holds them apart. boardItems
 * gives no head without rows, so no panel stays open.
 */
function Item({ item }: { item: BoardItem }) {
  const { title, icon, tone } = item.bucket
  if (item.kind === 'head') {
    return (
      <PanelSlice first>
        <PanelHead title={title} icon={icon} tone={tone} count={item.count} />
      </PanelSlice>
    )
  }
  // The gap to the next group is on the outer view, as inside the slice it would only make the
  // panel longer.
  return (
    <View style={item.isLast && styles.endOfPanel}>
      <PanelSlice last={item.isLast}>
        <BoardRow row={item.row} tone={tone} />
      </PanelSlice>
    </View>
  )
}

/**
 * Punches whose owner is not known, below the list. They do not depend on the day chosen above.
 */
function Strangers() {
  const pins = useUnknownPins()
  const { role } = useActingRole()
  // Seeing the page is not enough to tie a number to an employee: that takes the right to write HR
  // rules, and without it the numbers are only listed.
  const mayEdit = writesHrRules(role, useCapabilities())
  // Comes after the hooks, which have to run in the same order on each render.
  if (!pins || pins.length === 0) return null
  return (
    <View style={styles.foot}>
      <UnknownPins pins={pins} editable={mayEdit} />
    </View>
  )
}

const styles = StyleSheet.create({
  head: { gap: 12, paddingHorizontal: 16, paddingBottom: 12 },
  endOfPanel: { paddingBottom: 12 },
  foot: { paddingHorizontal: 16 },
})
