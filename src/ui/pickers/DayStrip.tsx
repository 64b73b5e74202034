/*
 * Shows one day on a card and reports another through onChange: the arrows step one day, and the
 * middle opens a calendar. The day belongs to the owner, so the strip moves on only when the new
 * day comes back as a prop. Whether the calendar is open is kept here or in a pair the owner hands
 * in. Without future, neither the arrow nor the calendar reports a day after the given today.
 */
import { useState } from 'react'
import { Pressable, StyleSheet } from 'react-native'

import { addDays, dayHeading, type IsoDay, weekdayName } from '@/core/values/days'
import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { DayPicker } from './DayPicker'

type DayStripProps = {
  day: IsoDay
  today: IsoDay
  /** It goes on past today. */
  future?: boolean
  onChange: (day: IsoDay) => void
  /** Whether its calendar is open, for a page that also opens it from elsewhere. */
  picking?: readonly [isPicking: boolean, setPicking: (isPicking: boolean) => void]
}

/** The day on show, with the ones before and after it a tap away. */
export function DayStrip({ day, today, future = false, onChange, picking }: DayStripProps) {
  const { c } = useTheme()
  // Made even when the owner passes a pair, since hooks must run in the same order at each render;
  // it then lies idle.
  const own = useState(false)
  const [isPicking, setPicking] = picking ?? own
  const heading = dayHeading(day, today)
  // Relies on IsoDay values comparing in date order. With today the 10th, the 9th can still step
  // on to the 10th, and the 10th cannot.
  const isLast = !future && day >= today
  const pick = (picked: IsoDay) => {
    // The phone's own calendar may be a day ahead.
    onChange(future || picked < today ? picked : today)
    // DayPicker does not close itself after a choice, so its owner does it here.
    setPicking(false)
  }

  return (
    <Card style={styles.strip}>
      <IconButton label="اليوم السابق" onPress={() => onChange(addDays(day, -1))}>
        <LineIcon name="back" color={c.inkSoft} />
      </IconButton>
      <Pressable
        role="button"
        aria-label={`اختر اليوم، المعروض ${heading}`}
        onPress={() => setPicking(true)}
        style={({ pressed }) => [styles.day, pressed && styles.pressed]}
      >
        <Text bold align="center">
          {weekdayName(day)}
        </Text>
        <Muted size={12.5} align="center">
          {heading}
        </Muted>
      </Pressable>
      <IconButton label="اليوم التالي" disabled={isLast} onPress={() => onChange(addDays(day, 1))}>
        <LineIcon name="forward" color={isLast ? c.rule : c.inkSoft} />
      </IconButton>
      <DayPicker
        visible={isPicking}
        value={day}
        flow={false}
        future={future}
        onPick={pick}
        onClose={() => setPicking(false)}
      />
    </Card>
  )
}

const styles = StyleSheet.create({
  strip: { flexDirection: 'row', alignItems: 'center', padding: 6, paddingHorizontal: 10 },
  day: { flex: 1, minHeight: TOUCH_TARGET, justifyContent: 'center' },
  pressed: { opacity: 0.6 },
})
