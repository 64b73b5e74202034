import { StyleSheet, View } from 'react-native'

import { clamp } from '@/core/values/numbers'
import { useTheme } from '@/ui/theme/ThemeProvider'

type ProgressProps = {
  /** 1 is the whole. */
  ratio: number
  tone: string
  /** The colour once the whole is passed. */
  over?: string
}

/** A bar that fills from the start. It repeats in a picture what is written beside it. */
export function Progress({ ratio, tone, over = tone }: ProgressProps) {
  const { c } = useTheme()
  const filled = { width: `${clamp(ratio, 0, 1) * 100}%`, backgroundColor: ratio > 1 ? over : tone } as const
  return (
    <View aria-hidden style={[styles.track, { backgroundColor: c.paperAlt }]}>
      <View style={[styles.fill, filled]} />
    </View>
  )
}

const styles = StyleSheet.create({
  track: { height: 6, borderRadius: 3, overflow: 'hidden' },
  fill: { height: 6, borderRadius: 3 },
})
