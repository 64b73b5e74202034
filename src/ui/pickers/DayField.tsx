import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { isolate } from '@/core/values/arabicText'
import { formatDay, type IsoDay } from '@/core/values/days'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { useTypedField } from '@/ui/forms/typedText'
import { LineIcon } from '@/ui/icons/LineIcon'
import { FittedNum } from '@/ui/text/FittedNum'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ClearableBox } from './ChoiceBox'
import { DayPicker } from './DayPicker'

type DayFieldProps = {
  label?: string
  hint?: string
  /** Absent while no day is chosen. */
  value: IsoDay | undefined
  onChange: (day: IsoDay) => void
  /** For a day that may be left open: offers a cross that takes it back. */
  onClear?: () => void
  /** What stands there without a day. */
  placeholder?: string
  /** Read out in place of the label, where there is none or it alone does not tell which day is meant. */
  accessibilityLabel?: string
  /** Days after today may be picked. */
  future?: boolean
  readOnly?: boolean
  /** False keeps it out of the walk of the "next" key. */
  flow?: boolean
}

/**
 * The field of a form that holds a day. The "next" key opens it while it still needs one, and goes on after
 * the choice; a day that may be left open is passed by.
 */
export function DayField(props: DayFieldProps) {
  const { label, hint, value, onChange, onClear, placeholder, future, readOnly, flow = true } = props
  const { accessibilityLabel = label } = props
  const { c } = useTheme()
  const [isPicking, setPicking] = useState(false)
  const today = useCurrentDay()
  const format = useSetting('dateFormat')
  const missing = placeholder ?? (onClear ? 'بلا موعد' : 'اختر')
  const written = value ? formatDay(value, format) : missing
  const open = () => setPicking(true)
  const [untouched, setUntouched] = useState<{ readonly value: IsoDay | undefined }>()
  useTypedField(() => untouched !== undefined && value !== untouched.value)

  const pick = (day: IsoDay) => {
    setUntouched((first) => first ?? { value })
    onChange(day)
    setPicking(false)
  }

  return (
    <Field label={label} hint={hint}>
      <ClearableBox
        aria-label={`${accessibilityLabel}: ${written}`}
        reachable={flow && !value && !onClear}
        readOnly={readOnly}
        onReach={open}
        onPress={open}
        mark={<LineIcon name="calendar" color={c.muted} />}
        clearLabel={`امسح ${accessibilityLabel}`}
        onClear={value ? onClear : undefined}
      >
        {value && value !== today ? (
          <FittedNum style={styles.day}>{isolate(written)}</FittedNum>
        ) : (
          <Text grow numberOfLines={1} tone={value ? c.ink : c.muted}>
            {value ? 'اليوم' : written}
          </Text>
        )}
      </ClearableBox>
      <DayPicker
        visible={isPicking}
        value={value ?? today}
        future={future}
        flow={flow}
        onPick={pick}
        onClose={() => setPicking(false)}
      />
    </Field>
  )
}

const styles = StyleSheet.create({ day: { flex: 1 } })
