/*
 * Draws an icon in a circle that lies on glass where there is any, and otherwise on a plain fill
 * that darkens or lightens with the press. The pressable area around it is larger than the circle,
 * yet its margins give that extra room back to the layout.
 */
import type { PropsWithChildren } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { GlassBackdrop, hasGlass } from './GlassBackdrop'

type IconButtonProps = PropsWithChildren<{ label: string; onPress: () => void; disabled?: boolean }>

const CIRCLE = 38

/** A round button that shows only an icon; `label` is what is read out. */
export function IconButton({ children, label, onPress, disabled }: IconButtonProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      disabled={disabled}
      hitSlop={7}
      style={[styles.target, disabled && styles.dimmed]}
    >
      {({ pressed }) => (
        <View style={[styles.circle, !hasGlass && { backgroundColor: pressed ? c.rule : c.paperAlt }]}>
          <GlassBackdrop radius={CIRCLE / 2} />
          {children}
        </View>
      )}
    </Pressable>
  )
}

/** The target reaches past the circle without taking room for it. */
const REACH = (TOUCH_TARGET - CIRCLE) / 2

/**
 * Padding and negative margin cancel out. With a target of 44, `REACH` is (44 - 38) / 2 = 3, so
 * the layout still counts 38 across. `marginTop` overrides the margin above and leaves the circle
 * 2 lower.
 */
const styles = StyleSheet.create({
  target: { padding: REACH, margin: -REACH, marginTop: 2 - REACH },
  dimmed: { opacity: 0.45 },
  circle: {
    width: CIRCLE,
    height: CIRCLE,
    borderRadius: CIRCLE / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
