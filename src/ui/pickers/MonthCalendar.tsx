/*
 * Draws a month as a bar of arrows over either a grid of days or a choice of months. The month on
 * show belongs to the owner: the arrows and the month choice both report a first day through
 * onMonth, and the new month comes back as a prop. Only the switch between the two views is kept
 * here. Browsing leaves the value alone, which changes only when a day cell calls onPick. The
 * latest day limits what can be picked, not which months can be looked at.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import {
  addMonths,
  dayParts,
  formatDay,
  type IsoDay,
  monthName,
  startOfMonth,
  WEEKDAYS_AR,
} from '@/core/values/days'
import { chosenState } from '@/ui/controls/chosenState'
import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon, type LineIconName } from '@/ui/icons/LineIcon'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { MonthChoice } from './MonthChoice'
import { monthGrid } from './monthGrid'

type MonthCalendarProps = {
  /** Any day of the month on show. */
  month: IsoDay
  /**
   * Gets the first of the month, from the arrows as well as from the month choice.
   */
  onMonth: (firstDay: IsoDay) => void
  /**
   * Marks the cell of the same day. It need not lie in the month on show, as the arrows move month
   * without it.
   */
  value: IsoDay
  /** The last day that can be picked; without it, any. */
  latest?: IsoDay
  onPick: (day: IsoDay) => void
}

/** One month's days. Arrows lead to the months around it and to the same month of other years, its name to any of them. */
export function MonthCalendar({ month, onMonth, latest, ...days }: MonthCalendarProps) {
  // Held above the bar and the body because both depend on it: the bar hides its month arrows, and
  // the body swaps days for months.
  const [isChoosing, setChoosing] = useState(false)
  const choose = (firstDay: IsoDay) => {
    // The owner gets the new month and the days come back in the same update, so the old month's
    // days do not flash up in between.
    onMonth(firstDay)
    setChoosing(false)
  }
  return (
    <View style={styles.calendar}>
      <MonthBar month={month} onMonth={onMonth} isChoosing={isChoosing} onChoosing={setChoosing} />
      {isChoosing ? (
        <MonthChoice month={month} latest={latest} onPick={choose} />
      ) : (
        <MonthDays month={month} latest={latest} {...days} />
      )}
    </View>
  )
}

function MonthDays({ month, value, latest, onPick }: Omit<MonthCalendarProps, 'onMonth'>) {
  // The blanks push the first day under its weekday. With 3 blanks the spacer is 3 × 14.28 =
  // 42.84% wide, which leaves room for four cells in the first row; from there on the wrapping
  // alone keeps the columns.
  const { blanks, days } = monthGrid(month)
  return (
    <>
      <View aria-hidden style={styles.week}>
        {WEEKDAYS_AR.map((name) => (
          <Muted
            key={name}
            size={9.5}
            align="center"
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.7}
            grow
          >
            {name}
          </Muted>
        ))}
      </View>
      <View style={styles.grid}>
        <View style={{ width: `${blanks * COLUMN_PERCENT}%` }} />
        {days.map((day) => (
          <DayCell
            key={day}
            day={day}
            isChosen={day === value}
            disabled={latest !== undefined && day > latest}
            onPress={() => onPick(day)}
          />
        ))}
      </View>
    </>
  )
}

type MonthBarProps = Pick<MonthCalendarProps, 'month' | 'onMonth'> & {
  isChoosing: boolean
  onChoosing: (isChoosing: boolean) => void
}

function MonthBar({ month, onMonth, isChoosing, onChoosing }: MonthBarProps) {
  const { c } = useTheme()
  // Renamed because month is already the IsoDay that was passed in.
  const { year, month: number } = dayParts(month)
  // Steps from the first of the month, so that a move from 31 January never has to look for a 31st
  // in February. A year is a step of 12 months and keeps the month.
  const arrow = (label: string, name: LineIconName, months: number) => (
    <IconButton label={label} onPress={() => onMonth(addMonths(startOfMonth(month), months))}>
      <LineIcon name={name} size={20} color={c.inkSoft} />
    </IconButton>
  )
  // While months are being chosen the year arrows stay: they move the years on offer by one, as
  // MonthChoice counts from the year of the month on show.
  return (
    <View style={styles.bar}>
      {arrow('السنة السابقة', 'farBack', -12)}
      {!isChoosing && arrow('الشهر السابق', 'back', -1)}
      <Pressable
        role="button"
        aria-live="polite"
        aria-label={`اختر الشهر، المعروض ${monthName(number)} ${year}`}
        aria-expanded={isChoosing}
        onPress={() => onChoosing(!isChoosing)}
        style={({ pressed }) => [styles.title, pressed && styles.pressed]}
      >
        <Text bold size={16}>
          {monthName(number)}{' '}
          <Num bold size={16}>
            {year}
          </Num>
        </Text>
        <LineIcon name={isChoosing ? 'up' : 'down'} size={14} color={c.inkSoft} />
      </Pressable>
      {!isChoosing && arrow('الشهر التالي', 'forward', 1)}
      {arrow('السنة التالية', 'farForward', 12)}
    </View>
  )
}

type DayCellProps = { day: IsoDay; isChosen: boolean; disabled: boolean; onPress: () => void }

function DayCell({ day, isChosen, disabled, onPress }: DayCellProps) {
  const { c } = useTheme()
  // Only for a day that is not chosen. A chosen day keeps the accent ink even when it is disabled,
  // and its accent background comes last in the list, so it also wins over the pressed shade.
  const plainTone = disabled ? c.ruleSoft : c.ink
  return (
    <Pressable
      role="button"
      aria-label={formatDay(day, 'long')}
      {...chosenState(isChosen)}
      disabled={disabled}
      onPress={onPress}
      style={styles.cell}
    >
      {({ pressed }) => (
        <View
          style={[
            styles.mark,
            pressed && { backgroundColor: c.paperAlt },
            isChosen && { backgroundColor: c.accent },
          ]}
        >
          <Num bold={isChosen} tone={isChosen ? c.accentInk : plainTone}>
            {dayParts(day).day}
          </Num>
        </View>
      )}
    </Pressable>
  )
}

/** A shade under a seventh: rounded up, the seventh day would wrap into the next week. */
const COLUMN_PERCENT = 14.28
/**
 * A least size, so that larger text can stretch the mark. As the radius it is more than half the
 * side, which rounds the mark fully.
 */
const MARK = 38

const styles = StyleSheet.create({
  calendar: { gap: 8 },
  bar: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  title: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: TOUCH_TARGET,
  },
  pressed: { opacity: 0.6 },
  week: { flexDirection: 'row' },
  grid: { flexDirection: 'row', flexWrap: 'wrap' },
  cell: {
    width: `${COLUMN_PERCENT}%`,
    minHeight: TOUCH_TARGET + 4,
    alignItems: 'center',
    justifyContent: 'center',
  },
  mark: {
    minWidth: MARK,
    minHeight: MARK,
    borderRadius: MARK,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
