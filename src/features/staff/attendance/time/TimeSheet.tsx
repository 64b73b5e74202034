/*
 * Lets the user choose a time of day from chips of hours and minutes, with two buttons that move
 * it by a single minute. The whole choice is held as one number, the minutes since midnight; the
 * readout and the chosen chips are all derived from it. The number starts from the text in the
 * request and is handed back as text through `onPick` when the user confirms. Cancelling only
 * closes the sheet, so the field keeps its former time.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { hmOf } from '@/core/staff/attendance/words'
import { type ClockTime, hmMinutes } from '@/core/staff/tripoliClock'
import { Button } from '@/ui/controls/Button'
import { chosenState } from '@/ui/controls/chosenState'
import { IconButton } from '@/ui/controls/IconButton'
import { LineIcon } from '@/ui/icons/LineIcon'
import { haptic } from '@/ui/motion/haptic'
import { CardSheet } from '@/ui/sheets/CardSheet'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * What a field asks of the shared sheet. It carries its own callback, so the sheet needs no
 * knowledge of which field opened it.
 */
export type TimeRequest = {
  readonly title: string
  /** Where the choice begins. Text that is no time begins in the morning. */
  readonly value: string
  readonly onPick: (time: ClockTime) => void
}

type TimeSheetProps = { visible: boolean; request: TimeRequest | undefined; onClose: () => void }

/**
 * 480 minutes, the start for a field whose text cannot be read as a time.
 */
const MORNING = 8 * 60

const HOURS = Array.from({ length: 24 }, (_, hour) => hour)
/**
 * The twelve steps from 0 to 55. Minutes between them are reached with the one-minute buttons: at
 * 08:07 no minute chip is marked.
 */
const MINUTES = Array.from({ length: 12 }, (_, place) => place * 5)

export function TimeSheet({ visible, request, onClose }: TimeSheetProps) {
  // `||` and not `??`, because a field with neither title nor label sends an empty text, which
  // must fall back as well.
  const title = request?.title || 'الوقت'
  return (
    <CardSheet visible={visible} onClose={onClose} label={title}>
      <Text role="heading" aria-level={2} bold size={16} align="center">
        {title}
      </Text>
      <Clock request={request} onClose={onClose} />
    </CardSheet>
  )
}

/** Drawn afresh at each opening, and so always begins with the field's own time. */
function Clock({ request, onClose }: Omit<TimeSheetProps, 'visible'>) {
  const { c } = useTheme()
  // `??` keeps a count of 0, which is midnight; `||` would turn it into the morning.
  const [minutes, setMinutes] = useState(() => hmMinutes(request?.value ?? '') ?? MORNING)
  const time = hmOf(minutes)
  // Split so that choosing one part keeps the other. 485 minutes gives hour 8 and minute 5;
  // choosing hour 14 then sets 14 * 60 + 5 = 845.
  const [hour, minute] = [Math.floor(minutes / 60), minutes % 60]
  // The sum is written out as a time and read back, so that what is stored is a count `hmMinutes`
  // accepts. Should it give none, the clock returns to the morning.
  const move = (by: number) => setMinutes(hmMinutes(hmOf(minutes + by)) ?? MORNING)
  // `time` belongs to the drawing in which the button was pressed, so closing first does not alter
  // what is handed over.
  const done = () => {
    onClose()
    request?.onPick(time)
  }

  return (
    <View style={styles.clock}>
      <View style={styles.readout}>
        <IconButton label="دقيقة أقل" onPress={() => move(-1)}>
          <LineIcon name="back" color={c.inkSoft} />
        </IconButton>
        <Num bold size={38} aria-live="polite">
          {time}
        </Num>
        <IconButton label="دقيقة أكثر" onPress={() => move(1)}>
          <LineIcon name="forward" color={c.inkSoft} />
        </IconButton>
      </View>
      <Chips
        label="الساعة"
        values={HOURS}
        chosen={hour}
        onChoose={(next) => setMinutes(next * 60 + minute)}
      />
      <Chips
        label="الدقيقة"
        values={MINUTES}
        chosen={minute}
        onChoose={(next) => setMinutes(hour * 60 + next)}
      />
      <View style={styles.buttons}>
        <Button variant="secondary" onPress={onClose} style={styles.cancel}>
          إلغاء
        </Button>
        <Button onPress={done} style={styles.done}>
          تم
        </Button>
      </View>
    </View>
  )
}

type ChipsProps = {
  label: string
  values: readonly number[]
  chosen: number
  onChoose: (value: number) => void
}

/**
 * One group of figures in which at most one is marked. It holds no state: a press reports the
 * plain number, and the mark moves when `chosen` comes back changed.
 */
function Chips({ label, values, chosen, onChoose }: ChipsProps) {
  const { c } = useTheme()
  return (
    <View role="group" aria-label={label} style={styles.field}>
      <Text bold size={12} tone={c.inkSoft}>
        {label}
      </Text>
      <View style={styles.chips}>
        {values.map((value) => {
          const isChosen = value === chosen
          // Padding is for show and for the spoken label only: 5 is written 05, while `onChoose`
          // still receives 5.
          const text = String(value).padStart(2, '0')
          const choose = () => {
            haptic.toggle()
            onChoose(value)
          }
          return (
            <Pressable
              key={value}
              role="button"
              aria-label={`${label} ${text}`}
              {...chosenState(isChosen)}
              onPress={choose}
              style={styles.target}
            >
              <View style={[styles.chip, { backgroundColor: isChosen ? c.accent : c.paperAlt }]}>
                <Num bold={isChosen} tone={isChosen ? c.accentInk : c.ink}>
                  {text}
                </Num>
              </View>
            </Pressable>
          )
        })}
      </View>
    </View>
  )
}

/** A shade under a sixth. */
const COLUMN_PERCENT = 16.66

const styles = StyleSheet.create({
  clock: { gap: 12, paddingTop: 4, paddingBottom: 16 },
  readout: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 24 },
  field: { gap: 2 },
  // The row of figures reads from the start, as the hours of a day do.
  chips: { flexDirection: 'row', flexWrap: 'wrap', marginHorizontal: -3 },
  target: { width: `${COLUMN_PERCENT}%`, padding: 3 },
  chip: { alignItems: 'center', justifyContent: 'center', minHeight: 40, borderRadius: 10 },
  buttons: { flexDirection: 'row', gap: 10 },
  cancel: { flex: 1 },
  done: { flex: 2 },
})
