import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { parseQty } from '@/core/values/typedNumbers'
import type { Quantity } from '@/core/values/units'
import { NumericInput } from '@/ui/forms/Input'
import { LineIcon, type LineIconName } from '@/ui/icons/LineIcon'
import { haptic } from '@/ui/motion/haptic'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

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
}

export function Stepper({ name, qty, most, blocked, mayType, onTarget }: StepperProps) {
  // "1." on the way to "1.5" must stay as it was typed. It shows only while it says what was picked.
  const [typed, setTyped] = useState<string>()
  const type = (text: string) => {
    setTyped(text)
    onTarget(parseQty(text))
  }
  return (
    <View style={styles.stepper}>
      <Step label="أنقص" glyph="minus" disabled={blocked || qty <= 0} onPress={() => onTarget(qty - 1)} />
      {mayType && !blocked ? (
        <NumericInput
          flow={false}
          selectTextOnFocus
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
      <Step label="زد" glyph="plus" disabled={blocked || qty >= most} onPress={() => onTarget(qty + 1)} />
    </View>
  )
}

type StepProps = { label: string; glyph: LineIconName; disabled: boolean; onPress: () => void }

function Step({ label, glyph, disabled, onPress }: StepProps) {
  const { c } = useTheme()
  const press = () => {
    haptic.toggle()
    onPress()
  }
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={press}
      style={[styles.target, disabled && styles.off]}
    >
      {({ pressed }) => (
        <View
          style={[styles.square, { borderColor: c.rule, backgroundColor: pressed ? c.rule : c.paperAlt }]}
        >
          <LineIcon name={glyph} color={c.ink} stroke={2.4} />
        </View>
      )}
    </Pressable>
  )
}

const centred = { alignItems: 'center', justifyContent: 'center' } as const

const styles = StyleSheet.create({
  stepper: { flexDirection: 'row', alignItems: 'center', marginEnd: -4 },
  qty: { width: 52 },
  field: { paddingHorizontal: 0, textAlign: 'center', fontSize: 17 },
  target: { ...centred, width: TOUCH_TARGET, height: TOUCH_TARGET },
  square: { ...centred, width: 36, height: 36, borderRadius: 10, borderWidth: StyleSheet.hairlineWidth },
  off: { opacity: 0.35 },
})
