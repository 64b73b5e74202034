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
  unitSize?: number
  bold?: boolean
}

/** A figure with its unit, on one line. It never gives way to the words beside it. */
export function UnitFigure(props: UnitFigureProps) {
  const { children, unit, tone, unitTone, size = 15, unitSize = 12, bold = true } = props
  return (
    <View style={styles.figure}>
      <Num bold={bold} size={size} tone={tone} style={styles.whole}>
        {children}
      </Num>
      {unit ? (
        <Muted size={unitSize} {...(unitTone && { tone: unitTone })} style={styles.whole}>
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
