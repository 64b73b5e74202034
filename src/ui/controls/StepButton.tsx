/*
 * Centres a small square with an icon in a larger touch target, and gives a haptic with each
 * press. It holds no quantity or position: the caller decides what a step does and disables the
 * button where no step is left.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { LineIcon, type LineIconName } from '@/ui/icons/LineIcon'
import { haptic } from '@/ui/motion/haptic'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

/**
 * `label` is what is read out, as the glyph has no words. `tone` colours the glyph alone, in place
 * of the ink.
 */
type StepButtonProps = {
  label: string
  glyph: LineIconName
  tone?: string
  disabled?: boolean
  onPress: () => void
}

/** A step that is taken at once: one less or one more of a quantity, one place up in a list. */
export function StepButton({ label, glyph, tone, disabled, onPress }: StepButtonProps) {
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
          <LineIcon name={glyph} color={tone ?? c.ink} stroke={2.4} />
        </View>
      )}
    </Pressable>
  )
}

/**
 * `as const` keeps the literal types; as plain strings these values would not fit the style types
 * below.
 */
const centred = { alignItems: 'center', justifyContent: 'center' } as const

const styles = StyleSheet.create({
  target: { ...centred, width: TOUCH_TARGET, height: TOUCH_TARGET },
  square: { ...centred, width: 36, height: 36, borderRadius: 10, borderWidth: StyleSheet.hairlineWidth },
  off: { opacity: 0.35 },
})
