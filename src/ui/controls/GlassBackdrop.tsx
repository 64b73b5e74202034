import { GlassView, isLiquidGlassAvailable } from 'expo-glass-effect'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'

/** Where it is false, a control draws its plain background instead. */
export const hasGlass = isLiquidGlassAvailable()

type GlassBackdropProps = { radius: number; tint?: string; clear?: boolean; style?: StyleProp<ViewStyle> }

/** The platform's translucent material behind its parent's content; nothing where there is none. */
export function GlassBackdrop({ radius, tint, clear, style }: GlassBackdropProps) {
  if (!hasGlass) return null
  return (
    <GlassView
      isInteractive
      glassEffectStyle={clear ? 'clear' : 'regular'}
      tintColor={tint}
      style={[StyleSheet.absoluteFill, { borderRadius: radius }, style]}
    />
  )
}
