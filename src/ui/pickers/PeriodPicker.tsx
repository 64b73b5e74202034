/*
 * Lets the user choose a kind of period and, for the custom kind alone, the day at either end of
 * it. It holds no state of its own: each change goes up through onChange as a copy of the period
 * with one key replaced, and shows only once the caller hands that copy back as the value.
 */
import { StyleSheet, View } from 'react-native'

import { PERIOD_LABEL, PERIOD_ORDER, type Period, type PeriodKind } from '@/core/values/periods'
import { DayField } from './DayField'
import { Picker } from './Picker'

type PeriodPickerProps = {
  value: Period
  /** Days that were picked once stay with the period, whatever its kind. */
  onChange: (period: Period) => void
  kinds?: readonly PeriodKind[]
}

/**
 * Each end is also the key under which its field reads and writes the period, so it must stay a
 * key of Period.
 */
const ENDS = [
  { end: 'from', label: 'من' },
  { end: 'to', label: 'إلى' },
] as const

/** Which days the figures of a page cover. */
export function PeriodPicker({ value, onChange, kinds = PERIOD_ORDER }: PeriodPickerProps) {
  return (
    <View style={styles.picker}>
      <Picker
        title="الفترة"
        flow={false}
        value={value.kind}
        options={kinds.map((kind) => ({ value: kind, label: PERIOD_LABEL[kind] }))}
        onChange={(kind) => onChange({ ...value, kind })}
      />
      {value.kind === 'custom' && (
        <View style={styles.days}>
          {ENDS.map(({ end, label }) => (
            <View key={end} style={styles.day}>
              <DayField
                accessibilityLabel={label}
                placeholder={label}
                flow={false}
                value={value[end]}
                onChange={(day) => onChange({ ...value, [end]: day })}
              />
            </View>
          ))}
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  picker: { gap: 8 },
  days: { flexDirection: 'row', gap: 8 },
  day: { flex: 1 },
})
