import { useState } from 'react'
import { formatDay, type IsoDay } from '@/core/values/days'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ChoiceBox } from './ChoiceBox'
import { DayPicker } from './DayPicker'

type DayFieldProps = {
  label: string
  /** Absent where a day may be left open, such as a due day. */
  value: IsoDay | undefined
  onChange: (day: IsoDay) => void
  /** Days after today may be picked. */
  future?: boolean
}

/** The field of a form that holds a day. The "next" key passes it by. */
export function DayField({ label, value, onChange, future }: DayFieldProps) {
  const { c } = useTheme()
  const [isPicking, setPicking] = useState(false)
  const today = useCurrentDay()
  const format = useSetting('dateFormat')
  const written = value ? formatDay(value, format) : 'بلا موعد'
  const open = () => setPicking(true)

  const pick = (day: IsoDay) => {
    onChange(day)
    setPicking(false)
  }

  return (
    <Field label={label}>
      <ChoiceBox aria-label={`${label} ${written}`} reachable={false} onReach={open} onPress={open}>
        {value && value !== today ? <Num grow>{written}</Num> : <Text grow>{value ? 'اليوم' : written}</Text>}
        <FlatIcon name="calendar-date" size={18} color={c.muted} />
      </ChoiceBox>
      <DayPicker
        visible={isPicking}
        value={value ?? today}
        future={future}
        onPick={pick}
        onClose={() => setPicking(false)}
      />
    </Field>
  )
}
