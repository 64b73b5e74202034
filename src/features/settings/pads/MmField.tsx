import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { readMm } from '@/core/settings/pads'
import { StepButton } from '@/ui/controls/StepButton'
import { Field } from '@/ui/forms/Field'
import { figureFieldStyle, Input } from '@/ui/forms/Input'
import type { LineIconName } from '@/ui/icons/LineIcon'

type MmFieldProps = {
  label: string
  value: number
  least?: number
  most: number
  /** The buttons that put half a millimetre on and take it off. */
  steps?: readonly [StepWay, StepWay]
  onChange: (mm: number) => void
}

type StepWay = { readonly label: string; readonly glyph: LineIconName }

const STEP = 0.5

/** A length in millimetres, taken once its field is left. */
export function MmField({ label, value, least = 0, most, steps, onChange }: MmFieldProps) {
  const [typed, setTyped] = useState<string>()
  const read = (text: string) => {
    setTyped(undefined)
    const mm = readMm(text, { least, most })
    if (mm !== undefined && mm !== value) onChange(mm)
  }
  const field = (
    <Input
      aria-label={label}
      inputMode="decimal"
      maxLength={8}
      value={typed ?? String(value)}
      onChangeText={setTyped}
      onBlur={() => typed !== undefined && read(typed)}
      style={[figureFieldStyle, styles.field]}
    />
  )
  if (!steps) {
    return (
      <View style={styles.half}>
        <Field label={label}>{field}</Field>
      </View>
    )
  }
  return (
    <Field label={label}>
      <View style={styles.steps}>
        <StepButton {...steps[0]} disabled={value >= most} onPress={() => onChange(value + STEP)} />
        {field}
        <StepButton {...steps[1]} disabled={value <= least} onPress={() => onChange(value - STEP)} />
      </View>
    </Field>
  )
}

const styles = StyleSheet.create({
  half: { flexGrow: 1, flexBasis: '45%' },
  steps: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  // The sign stands before the figure, also where nothing else says that the text is one.
  field: { flex: 1, textAlign: 'center', writingDirection: 'ltr' },
})
