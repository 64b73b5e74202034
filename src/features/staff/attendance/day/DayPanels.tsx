/** The punches of an employee's day, and what the manager decided about them. */
import { StyleSheet, View } from 'react-native'

import { removeFix } from '@/books/staff/attendance/fixes'
import type { RecordId } from '@/core/records/record'
import type { DayPunchRow } from '@/core/staff/attendance/dayPunches'
import type { AttendanceDay } from '@/core/staff/attendance/deriveDay'
import { fixTitle, ROLE_LABEL, sourceLabel } from '@/core/staff/attendance/words'
import type { AttendanceFix } from '@/core/staff/punches'
import { clockOf } from '@/core/staff/tripoliClock'
import type { IsoDay } from '@/core/values/days'
import { alertRefusal } from '@/ui/notices/refusals'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { openRowMenu } from '@/ui/rows/menu'
import type { MenuChoice } from '@/ui/rows/rowRecord'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { toneColors } from '@/ui/theme/tones'
import type { DayAction } from './dayAction'

/**
 * Starts the removal without waiting for it, and turns a rejection into an alert so that a failed
 * undo does not end as an unhandled promise. Both panels undo through here: a punch row with the
 * id of the fix behind it, a correction row with its own.
 */
function takeBack(fixId: RecordId): void {
  removeFix(fixId).catch((error) => alertRefusal(error, 'تعذّر التراجع'))
}

/**
 * The day is already derived. The panel writes nothing about a void itself, but reports it through
 * onAction.
 */
type PunchesPanelProps = { day: AttendanceDay; onAction: (action: DayAction) => void }

export function PunchesPanel({ day, onAction }: PunchesPanelProps) {
  // Picks the one menu entry that a row offers. The order counts because the tests can overlap: a
  // voided row is asked about first, whether or not it carries a punch, so it is offered for
  // restoring and never for voiding again. After that, a row without a punch record is taken as
  // one that a fix added, and what remains is a recorded punch that can be voided.
  const choiceFor = ({ role, fixId, punch, at }: DayPunchRow): MenuChoice | undefined => {
    // Shared by the two entries that remove a fix. A row without a fixId does nothing when
    // pressed.
    const undo = { key: 'undo', onPress: () => fixId && takeBack(fixId) }
    if (role === 'voided') return { ...undo, label: 'احتسبها من جديد', icon: 'check-circle' }
    if (!punch) return { ...undo, label: 'احذف هذه البصمة المضافة', icon: 'trash-bin-trash', danger: true }
    // Voiding needs a reason, so this only hands the request up for a form to be opened. Undoing
    // asks for none and is written at once.
    const cancel = () => onAction({ kind: 'void', punchId: punch.id, at })
    return { key: 'void', label: 'إلغاء البصمة', icon: 'trash-bin-trash', danger: true, onPress: cancel }
  }

  return (
    <Panel
      title="البصمات"
      icon="stopwatch"
      count={day.punches.length}
      hint={day.directionFrom === 'state' ? 'الاتجاه من أزرار الجهاز' : 'الأولى دخول والتي بعدها خروج'}
    >
      {day.punches.length === 0 && <Quiet>لا بصمات في هذا اليوم.</Quiet>}
      {day.punches.map((row) => {
        const choice = choiceFor(row)
        // The menu is titled with the time of the punch, which tells apart rows of the same role.
        const open = () => choice && openRowMenu({ title: `بصمة ${clockOf(row.at)}`, items: [choice] })
        return <PunchRow key={row.id} row={row} day={day.day} onPress={open} />
      })}
    </Panel>
  )
}

function PunchRow({ row, day, onPress }: { row: DayPunchRow; day: IsoDay; onPress: () => void }) {
  const { c } = useTheme()
  const label = ROLE_LABEL[row.role]
  // Undefined for a row without a punch, and the subtitle then drops it along with a missing note.
  const pin = row.punch?.pin && `رقم ${row.punch.pin}`
  return (
    <PanelRow
      leading={<TimeTile row={row} day={day} />}
      title={row.unpaired ? `${label}، بلا بصمة تقابلها` : label}
      subtitle={[sourceLabel(row.source), pin, row.punch?.note].filter(Boolean).join(' · ')}
      subtitleColor={row.unpaired ? c.warn : undefined}
      accessibilityLabel={`${label} ${clockOf(row.at)}`}
      onPress={onPress}
    />
  )
}

/** A night's punches are on two dates, and one of them is not the day's. */
function otherDay(date: IsoDay, day: IsoDay): string | undefined {
  // Dates written as YYYY-MM-DD sort as text in calendar order, so a plain comparison is enough:
  // 2025-03-04 against the day 2025-03-03 gives the next day.
  if (date === day) return undefined
  return date > day ? 'اليوم التالي' : 'اليوم السابق'
}

function TimeTile({ row: { role, at }, day }: { row: DayPunchRow; day: IsoDay }) {
  // Just the two paired roles get the accent colour. Others, voided among them, stay neutral.
  const counts = role === 'in' || role === 'out'
  const { bg, fg } = toneColors(useTheme().c, counts ? 'accent' : 'neutral')
  // The first ten characters of a local time are its date: 2025-03-04T01:00:00 gives 2025-03-04.
  const other = otherDay(at.slice(0, 10), day)
  return (
    <View style={[styles.tile, { backgroundColor: bg }]}>
      <Num bold tone={fg}>
        {clockOf(at)}
      </Num>
      {other && (
        <Text size={10} tone={fg}>
          {other}
        </Text>
      )}
    </View>
  )
}

/** Only on a day that has any. */
export function FixesPanel({ fixes }: { fixes: readonly AttendanceFix[] }) {
  if (fixes.length === 0) return null
  return (
    <Panel
      title="التصحيحات"
      icon="pen-new-square"
      count={fixes.length}
      hint="ما قرره المدير، والبصمات الأصلية كما هي"
    >
      {fixes.map((fix) => {
        // The row and its menu share this title, which falls back to empty text when the fix has
        // no words of its own.
        const title = fixTitle(fix) ?? ''
        const undo: MenuChoice = {
          key: 'undo',
          label: 'تراجع عن هذا التصحيح',
          icon: 'undo-left-round',
          danger: true,
          onPress: () => takeBack(fix.id),
        }
        return (
          <PanelRow
            key={fix.id}
            title={title}
            subtitle={[fix.reason, fix.createdByName].filter(Boolean).join(' · ')}
            onPress={() => openRowMenu({ title, items: [undo] })}
          />
        )
      })}
    </Panel>
  )
}

const styles = StyleSheet.create({
  tile: {
    minWidth: 62,
    minHeight: 44,
    paddingHorizontal: 6,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
