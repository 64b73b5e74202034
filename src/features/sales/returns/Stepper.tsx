import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { parseQty } from '@/core/values/typedNumbers'
import type { Quantity } from '@/core/values/units'
import { StepButton } from '@/ui/controls/StepButton'
import { NumericInput } from '@/ui/forms/Input'
import { Num } from '@/ui/text/Num'

type StepperProps = {
  /** What is counted, for those who cannot see the row. */
  name: string
  qty: Quantity
  most: Quantity
  blocked: boolean
  /** Nobody should tap forty times; but devices are picked one by one. */
  mayType: boolean
  /** The owner holds it within its bounds. */
  onTarget: (target: Quantity) => void
  onType: (qty: Quantity) => void
}

export function Stepper({ name, qty, most, blocked, mayType, onTarget, onType }: StepperProps) {
  // "1." on the way to "1.5" must stay as it was typed. It shows only while it says what was picked.
  const [typed, setTyped] = useState<string>()
  const type = (text: string) => {
    setTyped(text)
    onType(parseQty(text))
  }
  return (
    <View style={styles.stepper}>
      <StepButton
        label="أنقص"
        glyph="minus"
        disabled={blocked || qty <= 0}
        onPress={() => onTarget(qty - 1)}
      />
      {mayType && !blocked ? (
        <NumericInput
          flow={false}
          aria-label={`الكمية: ${name}`}
          value={typed !== undefined && parseQty(typed) === qty ? typed : String(qty)}
          onChangeText={type}
          onBlur={() => setTyped(undefined)}
          style={[styles.qty, styles.field]}
        />
      ) : (
        <Num bold size={17} align="center" style={styles.qty}>
          {qty}
        </Num>
      )}
      <StepButton
        label="زد"
        glyph="plus"
        disabled={blocked || qty >= most}
        onPress={() => onTarget(qty + 1)}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  stepper: { flexDirection: 'row', alignItems: 'center', marginEnd: -4 },
  qty: { width: 52 },
  field: { paddingHorizontal: 0, textAlign: 'center', fontSize: 17 },
})
