import { StyleSheet, View } from 'react-native'

import { useTheme } from '@/ui/theme/ThemeProvider'

type ShareBarProps = {
  /** From 0 to 1. */
  share: number
  colour: string
  /** The opacity of the filled part. */
  shade?: number
}

const THICKNESS = 6

/** A thin track, filled from the reading start. */
export function ShareBar({ share, colour, shade }: ShareBarProps) {
  const { c } = useTheme()
  const filled = { width: `${share * 100}%`, backgroundColor: colour, opacity: shade } as const
  return (
    <View style={[styles.track, { backgroundColor: c.paperAlt }]}>
      <View style={[styles.fill, filled]} />
    </View>
  )
}

const styles = StyleSheet.create({
  track: { flexGrow: 1, borderRadius: THICKNESS / 2, overflow: 'hidden' },
  fill: { height: THICKNESS, borderRadius: THICKNESS / 2 },
})
