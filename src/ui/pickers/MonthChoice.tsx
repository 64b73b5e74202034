/*
 * Lists the months of three years as cells and reports the chosen one as its first day. The years
 * are counted from the month on show, not from today, so they shift when the owner moves that
 * month. Nothing is kept here: the owner takes the pick and decides what to show next.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { dayOf, dayParts, type IsoDay, monthName, startOfMonth } from '@/core/values/days'
import { chosenState } from '@/ui/controls/chosenState'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type MonthChoiceProps = {
  /** Any day of the month on show. */
  month: IsoDay
  /** The last day that can be picked; without it, any. */
  latest?: IsoDay
  onPick: (firstDay: IsoDay) => void
}

const YEARS = [0, 1, 2]
/**
 * Counted from 1, as dayOf is given them as month numbers.
 */
const MONTHS = Array.from({ length: 12 }, (_, index) => index + 1)

/** The months of three years: those ahead, as goods may keep for two, or past ones where no others can be picked. */
export function MonthChoice({ month, latest, onPick }: MonthChoiceProps) {
  const { year } = dayParts(month)
  // With the month on show in 2030, the years are 2030 to 2032 without a latest day, and 2028 to
  // 2030 with one.
  const first = latest === undefined ? year : year - 2
  return YEARS.map((later) => (
    <View key={later}>
      <Num bold align="center">
        {first + later}
      </Num>
      <View style={styles.months}>
        {MONTHS.map((number) => dayOf(first + later, number, 1)).map((day) => (
          <MonthCell
            key={day}
            day={day}
            isChosen={day === startOfMonth(month)}
            disabled={latest !== undefined && day > latest}
            onPress={() => onPick(day)}
          />
        ))}
      </View>
    </View>
  ))
}

type MonthCellProps = { day: IsoDay; isChosen: boolean; disabled: boolean; onPress: () => void }

/**
 * A month is disabled by its first day. If the latest day is 10 May, May stays open because its
 * 1st comes before that, and June is closed.
 */
function MonthCell({ day, isChosen, disabled, onPress }: MonthCellProps) {
  const { c } = useTheme()
  const { year, month } = dayParts(day)
  // Used only while the month is not chosen; the chosen one keeps the accent ink even if it is
  // disabled.
  const plainTone = disabled ? c.ruleSoft : c.ink
  return (
    <Pressable
      role="button"
      aria-label={`${monthName(month)} ${year}`}
      {...chosenState(isChosen)}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.month,
        pressed && { backgroundColor: c.paperAlt },
        isChosen && { backgroundColor: c.accent },
      ]}
    >
      <Text bold={isChosen} align="center" numberOfLines={1} tone={isChosen ? c.accentInk : plainTone}>
        {monthName(month)}
      </Text>
    </Pressable>
  )
}

/**
 * A quarter of the width puts four months in a row, so a year takes three rows.
 */
const styles = StyleSheet.create({
  months: { flexDirection: 'row', flexWrap: 'wrap' },
  month: { width: '25%', minHeight: TOUCH_TARGET, justifyContent: 'center', borderRadius: 12 },
})
