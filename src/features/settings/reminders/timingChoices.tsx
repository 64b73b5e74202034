/** When the reminders come: the hour of the day, and how long card money may take. */
import { lateDaysOf } from '@/core/money/onTheWay'
import { CARD_RAIL } from '@/core/money/rails'
import { notifyOf } from '@/core/settings/notifications'
import { counted, NOUNS } from '@/core/values/counted'
import { changeSettings } from '@/features/settings/changeSettings'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { NumberPicker } from '@/ui/pickers/NumberPicker'
import { Row, Stacked } from '@/ui/settings/rows'

/**
 * Hours of the 24-hour clock, turned into words by hourWords.
 */
const HOUR_CHOICES = [6, 7, 8, 9, 10, 11, 12, 14, 16, 18]

const DAY_CHOICES = [3, 4, 5, 7, 10, 14]

/**
 * What both choices hand to NumberChoice. The label, hint and divided props pass on to whichever
 * row is drawn, while the others feed the value and its picker.
 */
type NumberChoiceProps = {
  label: string
  hint?: string
  divided?: boolean
  choices: readonly number[]
  value: number
  wordsOf: (value: number) => string
  onChange: (value: number) => void
}

/**
 * The hour lives in the notify setting beside the switches, so a change sends digestHour alone.
 */
export function HourChoice() {
  const { digestHour } = notifyOf({ notify: useSetting('notify') })
  return (
    <NumberChoice
      label="ساعة التذكير اليومي"
      choices={HOUR_CHOICES}
      value={digestHour}
      wordsOf={hourWords}
      onChange={(hour) => changeSettings({ notify: { digestHour: hour } })}
    />
  )
}

/**
 * Noon is taken first, because the last branch would turn it into 12 - 12 = 0. An hour of 9 stays
 * 9 in the morning, and 14 becomes 2 in the evening.
 */
function hourWords(hour: number): string {
  if (hour === 12) return '12 ظهرًا'
  return hour < 12 ? `${hour} صباحًا` : `${hour - 12} مساءً`
}

/**
 * Shows the figure lateDaysOf works out from the terms, and writes a new one under the card rail's
 * own id in railTerms.
 */
export function LateDaysChoice() {
  const railTerms = useSetting('railTerms')
  return (
    <NumberChoice
      divided
      label="مستحقات البطاقات متأخرة بعد"
      hint="من يوم البيع."
      choices={DAY_CHOICES}
      value={lateDaysOf(CARD_RAIL, { railTerms })}
      wordsOf={(days) => counted(days, NOUNS.day)}
      onChange={(lateDays) => changeSettings({ railTerms: { [CARD_RAIL.id]: { lateDays } } })}
    />
  )
}

/** Who may not change it only reads it. */
function NumberChoice({ choices, value, wordsOf, onChange, ...row }: NumberChoiceProps) {
  const { manageSettings } = useCapabilities()
  if (!manageSettings) return <Row {...row} value={wordsOf(value)} />

  // What is stored may have been set elsewhere, to a value that is not offered here.
  const offered = [...new Set([...choices, value])].sort((a, b) => a - b)
  // With a stored 6, the day choices become 3, 4, 5, 6, 7, 10, 14, and the picker can show the
  // current value as chosen. The Set drops the value when it is already offered. The numeric
  // comparison matters, as a plain sort compares text and would put 10 before 3.
  return (
    <Stacked {...row}>
      <NumberPicker
        options={offered.map((choice) => ({ value: choice, label: wordsOf(choice) }))}
        value={value}
        onChange={onChange}
      />
    </Stacked>
  )
}
