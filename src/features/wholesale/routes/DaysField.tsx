/*
 * Shows the chosen visiting days in a box and opens DaysSheet to change them. The days themselves
 * belong to the parent; only whether the sheet is open is kept here, by useChoiceSheet.
 */
import { daysWords } from '@/core/wholesale/reps'
import { Field } from '@/ui/forms/Field'
import { LineIcon } from '@/ui/icons/LineIcon'
import { ChoiceBox } from '@/ui/pickers/ChoiceBox'
import { useChoiceSheet } from '@/ui/pickers/useChoiceSheet'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { DAYS, DaysSheet } from './DaysSheet'

type DaysFieldProps = { days: readonly number[]; onChange: (days: readonly number[]) => void }

/** The days of a new route. The "next" key opens their sheet while none is chosen, and goes on after it. */
export function DaysField({ days, onChange }: DaysFieldProps) {
  const { c } = useTheme()
  const { isOpen, box, finish, dismiss } = useChoiceSheet()
  // Decides the text, its colour and whether the box is reachable, so a field that already has
  // days is passed over.
  const isChosen = days.length > 0
  const shown = isChosen ? daysWords(days) : 'اختر'

  // The parent gets the days before finish ends the choice and moves on. Closing the sheet
  // unanswered goes through dismiss, which leaves the days as they were.
  const choose = (chosen: readonly number[]) => {
    onChange(chosen)
    finish()
  }

  return (
    <>
      <Field label={DAYS}>
        <ChoiceBox {...box} aria-label={`${DAYS}: ${shown}`} reachable={!isChosen}>
          <Text grow tone={isChosen ? c.ink : c.muted} numberOfLines={1}>
            {shown}
          </Text>
          <LineIcon name="down" color={c.muted} />
        </ChoiceBox>
      </Field>
      <DaysSheet visible={isOpen} days={days} onDone={choose} onClose={dismiss} />
    </>
  )
}
