import { StyleSheet } from 'react-native'

import { Field } from '@/ui/forms/Field'
import { LineIcon } from '@/ui/icons/LineIcon'
import { ChoiceBox } from '@/ui/pickers/ChoiceBox'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { TimeSheetOpener } from './useTimeSheet'

type TimeFieldProps = {
  label?: string
  hint?: string
  /** Empty while none is chosen. */
  value: string
  onChange: (time: string) => void
  open: TimeSheetOpener
  /** The sheet's title; the label without one. */
  title?: string
  readOnly?: boolean
}

/** A time of day in a form. The "next" key passes it by: it always has a time to begin with. */
export function TimeField({ label, hint, value, onChange, open, title, readOnly }: TimeFieldProps) {
  const { c } = useTheme()
  const choose = () => open(title ?? label ?? '', value, onChange)
  return (
    <Field label={label} hint={hint}>
      <ChoiceBox
        aria-label={`${label ?? 'الوقت'}: ${value || 'اختر'}`}
        reachable={false}
        readOnly={readOnly}
        onReach={choose}
        onPress={choose}
      >
        {value ? (
          <Num bold style={styles.value}>
            {value}
          </Num>
        ) : (
          <Text tone={c.muted} grow>
            اختر
          </Text>
        )}
        {!readOnly && <LineIcon name="down" color={c.muted} />}
      </ChoiceBox>
    </Field>
  )
}

const styles = StyleSheet.create({ value: { flex: 1 } })
