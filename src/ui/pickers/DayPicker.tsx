import { useEffect, useState } from 'react'
import { Keyboard, Pressable, ScrollView, StyleSheet, View } from 'react-native'

import { addDays, formatDay, type IsoDay, isIsoDay, isoDay } from '@/core/values/days'
import { chosenState } from '@/ui/controls/chosenState'
import { useChoiceFlow } from '@/ui/flow/useChoiceFlow'
import { PageSheet } from '@/ui/sheets/PageSheet'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { MonthCalendar } from './MonthCalendar'

type DayPickerProps = {
  visible: boolean
  /** Where several could open one after the other: which day is meant. */
  title?: string
  /** An owner that has no day yet passes today. */
  value: IsoDay
  /** Also called for the day that was chosen already. The owner stores the day and closes the picker. */
  onPick: (day: IsoDay) => void
  /** Closed without a choice. */
  onClose: () => void
  /** False keeps it out of the walk of the "next" key. */
  flow?: boolean
  /** Days after today may be picked. */
  future?: boolean
}

/** The one way to choose a day. */
export function DayPicker(props: DayPickerProps) {
  const { visible, title = 'اختر التاريخ', value, onPick, onClose, flow = true, future = false } = props
  const choice = useChoiceFlow('page')

  useEffect(() => {
    if (!visible) return
    if (flow) choice.arm()
    else Keyboard.dismiss()
  }, [visible, flow, choice])

  const pick = (day: IsoDay) => {
    onPick(day)
    choice.picked()
  }

  const close = () => {
    choice.closed()
    onClose()
  }

  return (
    <PageSheet visible={visible} title={title} onClose={close}>
      <Days value={value} future={future} onPick={pick} />
    </PageSheet>
  )
}

/** Drawn afresh at each opening, and so always opens on the month of the value. */
function Days({ value, future, onPick }: Pick<DayPickerProps, 'value' | 'future' | 'onPick'>) {
  const today = isoDay()
  const [month, setMonth] = useState(isIsoDay(value) ? value : today)
  return (
    <ScrollView contentContainerStyle={styles.days}>
      <View style={styles.shortcuts}>
        <Shortcut label="اليوم" day={today} value={value} onPick={onPick} />
        <Shortcut label="أمس" day={addDays(today, -1)} value={value} onPick={onPick} />
      </View>
      <MonthCalendar
        month={month}
        onMonth={setMonth}
        value={value}
        latest={future ? undefined : today}
        onPick={onPick}
      />
      <Muted size={12} align="center">
        {formatDay(value)}
      </Muted>
    </ScrollView>
  )
}

type ShortcutProps = Pick<DayPickerProps, 'value' | 'onPick'> & { label: string; day: IsoDay }

function Shortcut({ label, day, value, onPick }: ShortcutProps) {
  const { c } = useTheme()
  const isChosen = day === value
  return (
    <Pressable
      role="button"
      aria-label={label}
      {...chosenState(isChosen)}
      onPress={() => onPick(day)}
      style={({ pressed }) => [
        styles.shortcut,
        { backgroundColor: isChosen ? c.accent : c.paperAlt },
        pressed && styles.pressed,
      ]}
    >
      <Text bold align="center" tone={isChosen ? c.accentInk : c.ink}>
        {label}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  days: { padding: 16, gap: 16 },
  shortcuts: { flexDirection: 'row', gap: 8 },
  shortcut: { flex: 1, justifyContent: 'center', minHeight: 46, borderRadius: 12 },
  pressed: { opacity: 0.7 },
})
