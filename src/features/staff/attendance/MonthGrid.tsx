/*
 * Draws the days of a month as a calendar in weeks, with a legend of its colours below. The grid
 * is one wrapping row: a blank pushes the first day under its weekday, and the days after it fall
 * into place by their width alone. The chosen day belongs to the caller, which gets each press
 * through onPick and hands the new choice back as selected.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { dayLabel } from '@/core/staff/attendance/dayLabel'
import type { AttendanceDay } from '@/core/staff/attendance/deriveDay'
import { type DayTone, statusTone } from '@/core/staff/attendance/words'
import { WEEKDAY_LABEL, WEEKDAYS, weekdayOf } from '@/core/staff/workSchedules'
import { dayParts, formatDay, type IsoDay } from '@/core/values/days'
import { chosenState } from '@/ui/controls/chosenState'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { toneColors } from '@/ui/theme/tones'

/**
 * The tones here are to match those that statusTone gives the days, or a cell would have a colour
 * that the legend does not explain.
 */
const LEGEND: readonly { readonly tone: DayTone; readonly word: string }[] = [
  { tone: 'paid', word: 'حاضر' },
  { tone: 'warn', word: 'متأخر أو ناقص' },
  { tone: 'debt', word: 'غائب' },
  { tone: 'accent', word: 'إذن' },
  { tone: 'neutral', word: 'راحة أو عطلة' },
]

type MonthGridProps = {
  /** Those of one month, from the first on. */
  days: readonly AttendanceDay[]
  /**
   * Compared with each day as text. A day outside the given ones is no error: no cell is then
   * marked.
   */
  selected: IsoDay
  onPick: (day: IsoDay) => void
}

/** A month at a glance: each day in the colour of how it went. */
export function MonthGrid({ days, selected, onPick }: MonthGridProps) {
  const { c } = useTheme()
  const [first] = days
  // Without a first day there is no weekday to begin from, so an empty list draws nothing, the
  // legend included.
  if (!first) return null
  // The blank before the first day is as wide as the weekdays before it. With index 3 in WEEKDAYS
  // it takes 3 × 14.28 = 42.84%, so the first day lands in the fourth column; with index 0 it has
  // no width. The days must follow each other without a gap, as none of them is placed by its own
  // weekday.
  return (
    <View style={styles.calendar}>
      <View aria-hidden style={styles.week}>
        {WEEKDAYS.map((weekday) => (
          <Muted
            key={weekday}
            size={9.5}
            align="center"
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.7}
            grow
          >
            {WEEKDAY_LABEL[weekday]}
          </Muted>
        ))}
      </View>
      <View style={styles.grid}>
        <View style={{ width: `${WEEKDAYS.indexOf(weekdayOf(first.day)) * COLUMN_PERCENT}%` }} />
        {days.map((day) => (
          <DayCell key={day.day} day={day} isChosen={day.day === selected} onPress={() => onPick(day.day)} />
        ))}
      </View>
      <View style={styles.legend}>
        {LEGEND.map(({ tone, word }) => (
          <View key={tone} style={styles.entry}>
            <View style={[styles.dot, { backgroundColor: toneColors(c, tone).fg }]} />
            <Muted size={12}>{word}</Muted>
          </View>
        ))}
      </View>
    </View>
  )
}

/**
 * The number alone tells little to someone who hears the page, so the label reads out the date and
 * how the day went. The row of weekday names is hidden from screen readers.
 */
function DayCell({ day, isChosen, onPress }: { day: AttendanceDay; isChosen: boolean; onPress: () => void }) {
  const { c } = useTheme()
  // A day still to come cannot be pressed, so onPick does not get one from here.
  const isToCome = day.status === 'upcoming'
  const tone = statusTone(day)
  // Some days may have no tone. They get no background, and their number falls back to the plain
  // colour, fainter for a day to come.
  const colours = tone && toneColors(c, tone)
  const plain = isToCome ? c.rule : c.muted
  return (
    <Pressable
      role="button"
      aria-label={`${formatDay(day.day, 'long')}، ${dayLabel(day)}`}
      {...chosenState(isChosen)}
      disabled={isToCome}
      onPress={onPress}
      style={({ pressed }) => [styles.cell, pressed && styles.pressed]}
    >
      <View
        style={[
          styles.mark,
          colours && { backgroundColor: colours.bg },
          isChosen && [styles.chosen, { borderColor: c.accentFg }],
        ]}
      >
        <Num bold={isChosen} size={14} tone={colours?.fg ?? plain}>
          {dayParts(day.day).day}
        </Num>
      </View>
    </Pressable>
  )
}

/** A shade under a seventh: rounded up, the seventh day would wrap into the next week. */
const COLUMN_PERCENT = 14.28

/**
 * Has to stay below COLUMN_PERCENT: the styles are made while the module loads, when a const
 * further down cannot be read yet. The cells and the blank before them share that width, so the
 * two must change together.
 */
const styles = StyleSheet.create({
  calendar: { gap: 6, padding: 10 },
  week: { flexDirection: 'row' },
  grid: { flexDirection: 'row', flexWrap: 'wrap' },
  cell: { width: `${COLUMN_PERCENT}%`, height: 46, padding: 2 },
  pressed: { opacity: 0.6 },
  mark: { flex: 1, alignItems: 'center', justifyContent: 'center', borderRadius: 10 },
  chosen: { borderWidth: 2 },
  legend: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 14, rowGap: 4, paddingTop: 4 },
  entry: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  dot: { width: 8, height: 8, borderRadius: 4 },
})
