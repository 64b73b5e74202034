/*
 * Toggles the fan through the context that FanLayer reads too, so the button holds no open state
 * of its own: icon, label and expanded state all follow `open`. It must be drawn inside
 * FanProvider, because useFan throws elsewhere.
 */
import { Pressable, StyleSheet } from 'react-native'

import { GlassBackdrop, hasGlass } from '@/ui/controls/GlassBackdrop'
import { LineIcon } from '@/ui/icons/LineIcon'
import { haptic } from '@/ui/motion/haptic'
import { DOCK } from '@/ui/page/dock'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { shadow } from '@/ui/theme/tokens'
import { useFan } from './fan'

/**
 * Half the side length gives a circle; the glass behind takes the same radius, so that both edges
 * coincide.
 */
const RADIUS = DOCK.fab / 2

/** The round create button at the end of the dock. */
export function FanButton() {
  const { c } = useTheme()
  const { open, setFan } = useFan()
  const toggle = () => {
    haptic.light()
    setFan(!open)
  }

  return (
    <Pressable
      role="button"
      aria-label={open ? 'إغلاق' : 'إضافة'}
      aria-expanded={open}
      onPress={toggle}
      style={({ pressed }) => [
        styles.button,
        !hasGlass && { backgroundColor: pressed ? c.accentSoft : c.accent },
      ]}
    >
      <GlassBackdrop radius={RADIUS} tint={c.accent} />
      <LineIcon name={open ? 'close' : 'plus'} size={open ? 24 : 26} stroke={2.6} color={c.accentInk} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    width: DOCK.fab,
    height: DOCK.fab,
    borderRadius: RADIUS,
    alignItems: 'center',
    justifyContent: 'center',
    boxShadow: shadow.fab,
  },
})
