import { StyleSheet, View } from 'react-native'

import { Muted } from './Muted'
import { Num } from './Num'

export type UnitFigureProps = {
  /** As it is written. */
  children: string
  /** Its currency, or what else it counts. */
  unit?: string
  tone?: string
  unitTone?: string
  size?: number
}

/** A figure with its unit, on one line. It never gives way to the words beside it. */
export function UnitFigure({ children, unit, tone, unitTone, size = 15 }: UnitFigureProps) {
  return (
    <View style={styles.figure}>
      <Num bold size={size} tone={tone} style={styles.whole}>
        {children}
      </Num>
      {unit ? (
        <Muted size={12} {...(unitTone && { tone: unitTone })} style={styles.whole}>
          {unit}
        </Muted>
      ) : null}
    </View>
  )
}

const styles = StyleSheet.create({
  figure: { flexDirection: 'row', flexShrink: 0, alignItems: 'baseline', gap: 4 },
  // A browser breaks an amount at its commas.
  whole: { flexShrink: 0, whiteSpace: 'nowrap' } as object,
})
