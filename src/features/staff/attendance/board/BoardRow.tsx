/*
 * Draws one employee on the day's board: the state of the day under the name, the times at the
 * end, and the actions of the row. The caller passes the tone of the group, while the colour of
 * the subtitle follows from the bucket here, so that only trouble stands out.
 */
import { StyleSheet, View } from 'react-native'

import type { BoardRow as Row } from '@/core/staff/attendance/board'
import { dayLabel } from '@/core/staff/attendance/dayLabel'
import { firstIn, inOutLine, lastOut } from '@/core/staff/attendance/words'
import { Avatar } from '@/ui/panels/Avatar'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Tone } from '@/ui/theme/tones'
import { attendanceActions } from './attendanceActions'

/** One employee's day in a line, with when he came and went at its end. */
export function BoardRow({ row: { employee, day, bucket }, tone }: { row: Row; tone: Tone }) {
  const { c } = useTheme()
  const label = dayLabel(day)
  // On a day off the subtitle keeps to the label, even if there are punches; the times at the end
  // of the row do not depend on the bucket.
  const times = bucket === 'off' ? undefined : inOutLine(day)
  // A bucket that is not listed gives undefined, and the subtitle then gets no colour of its own.
  // The cast below lets such a bucket be looked up.
  const alarm = { absent: c.debt, missingPunch: c.warn, late: c.warn }
  return (
    <PanelRow
      record={attendanceActions(employee, day.day, label)}
      leading={<Avatar name={employee.name} tone={tone} />}
      title={employee.name}
      subtitle={times ? `${label} · ${times}` : label}
      subtitleColor={alarm[bucket as keyof typeof alarm]}
      subtitleLines={2}
      accessibilityLabel={`${employee.name}، ${label}`}
      trailing={<Times arrival={firstIn(day)} leaving={lastOut(day)} atWork={day.atWork} />}
    />
  )
}

const NONE = '--:--'

/**
 * Arrival above, leaving below, and nothing at all if both are missing. A leaving without an
 * arrival keeps its place, with dashes above it.
 */
function Times({ arrival, leaving, atWork }: { arrival?: string; leaving?: string; atWork: boolean }) {
  const { c } = useTheme()
  if (!arrival && !leaving) return null
  // Someone who came at 08:05 and is still at work gets dots, as his leaving is yet to come; once
  // he is not at work, dashes say that it is missing.
  const notYet = atWork ? '··' : NONE
  return (
    <View style={styles.times}>
      <Num bold size={14}>
        {arrival ?? NONE}
      </Num>
      <Num size={12.5} tone={c.muted}>
        {leaving ?? notYet}
      </Num>
    </View>
  )
}

const styles = StyleSheet.create({ times: { alignItems: 'flex-end' } })
