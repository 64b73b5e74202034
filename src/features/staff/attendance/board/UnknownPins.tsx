/*
 * Lists the device numbers that have punched without a known owner, and lets whoever may do so tie
 * each to an employee. A choice in a row goes through tiePin into the employee's HR file. The rows
 * keep no state of their own: a number goes away when the caller's list no longer has it.
 */
import { StyleSheet, View } from 'react-native'

import { hrFileOf, saveHrFile } from '@/books/staff/hrFiles'
import type { UnknownPin } from '@/core/staff/attendance/punchOwners'
import { PUNCH_NOUN } from '@/core/staff/attendance/words'
import { clockOf } from '@/core/staff/tripoliClock'
import { counted } from '@/core/values/counted'
import { formatDay } from '@/core/values/days'
import { useEmployees } from '@/store/views/staff'
import { alertRefusal } from '@/ui/notices/refusals'
import { Panel } from '@/ui/panels/Panel'
import { Picker } from '@/ui/pickers/Picker'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * The pins are expected once each, since the number is the key of its row.
 */
type UnknownPinsProps = {
  pins: readonly UnknownPin[]
  /** Whether each number can be tied to an employee here. */
  editable: boolean
}

/** Numbers that punched on the devices, and belong to nobody yet. */
export function UnknownPins({ pins, editable }: UnknownPinsProps) {
  return (
    <Panel
      title="بصمات لا يُعرف صاحبها"
      icon="question-circle"
      tone="warn"
      count={pins.length}
      hint="رقم في الجهاز لم يُربط بموظف بعد"
    >
      {pins.map((unknown) => (
        <PinRow key={unknown.pin} unknown={unknown} editable={editable} />
      ))}
    </Panel>
  )
}

/**
 * Settles without throwing in either case, as a failure is turned into an alert here. That is why
 * the picker can call it without waiting for it or catching anything.
 */
async function tiePin(pin: string, employeeId: string): Promise<void> {
  try {
    // The numbers he already has go in first, or the new one would take their place: ["7"] and 12
    // make ["7", "12"]. The file is read at the moment of the choice, and an employee without one
    // starts with this number alone.
    await saveHrFile(employeeId, { pins: [...(hrFileOf(employeeId)?.pins ?? []), pin] })
  } catch (error) {
    alertRefusal(error, 'تعذّر الربط')
  }
}

/**
 * The time of the last punch is split for display: its first ten characters give the day and
 * clockOf the hour.
 */
function PinRow({ unknown: { pin, count, lastAt }, editable }: { unknown: UnknownPin; editable: boolean }) {
  const { c } = useTheme()
  // Until the employees are loaded the picker has only its prompt.
  const employees = useEmployees() ?? []
  // Those who no longer work here are left out. The job title beside the name helps to tell two
  // people of the same name apart.
  const owners = employees
    .filter(({ active }) => active)
    .map(({ id, name, title }) => ({ value: id, label: name, detail: title }))
  // The picker's value stays empty whatever is chosen, because the choice is saved at once and not
  // kept. The prompt is an option too, with an empty value, and the test before tiePin makes
  // choosing it do nothing.
  return (
    <View style={[styles.row, { borderColor: c.ruleSoft }]}>
      <View style={styles.line}>
        <View style={[styles.badge, { backgroundColor: c.warnSoft }]}>
          <Num bold tone={c.warn} numberOfLines={1}>
            {pin}
          </Num>
        </View>
        <View style={styles.words}>
          <Text bold>{`الرقم ${pin} في الجهاز`}</Text>
          <Muted size={12.5}>
            {`${counted(count, PUNCH_NOUN)}، آخرها ${formatDay(lastAt.slice(0, 10))} ${clockOf(lastAt)}`}
          </Muted>
        </View>
      </View>
      {editable && (
        <Picker
          flow={false}
          title={`من صاحب الرقم ${pin}؟`}
          value=""
          options={[{ value: '', label: 'من هذا؟' }, ...owners]}
          onChange={(employeeId) => employeeId && tiePin(pin, employeeId)}
        />
      )}
    </View>
  )
}

/**
 * The badge grows with its number between 40 and 96 wide, and the words take the rest of the line.
 */
const styles = StyleSheet.create({
  row: { gap: 8, padding: 14, borderTopWidth: StyleSheet.hairlineWidth },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  badge: {
    minWidth: 40,
    maxWidth: 96,
    minHeight: 40,
    paddingHorizontal: 8,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
  },
  words: { flex: 1 },
})
