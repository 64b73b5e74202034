import { StyleSheet, View } from 'react-native'

import type { TextAlign } from './Text'
import { UnitFigure, type UnitFigureProps } from './UnitFigure'
import { useFigureFit } from './useFigureFit'

type FittedFigureProps = UnitFigureProps & { size: number; align?: TextAlign }

const JUSTIFY = { start: 'flex-start', center: 'center', end: 'flex-end' } as const

/** A letter of the unit, and the gap before it. */
const UNIT_LETTER = 7

/** The figure that a place is about. It fills the width, and a long one is drawn smaller. */
export function FittedFigure({ size: fullSize, align = 'start', ...figure }: FittedFigureProps) {
  const besideIt = figure.unit ? UNIT_LETTER * (figure.unit.length + 1) : 0
  const { size, place } = useFigureFit(figure.children, fullSize, besideIt)
  return (
    <View {...place} style={[styles.place, { justifyContent: JUSTIFY[align] }]}>
      <UnitFigure {...figure} size={size} />
    </View>
  )
}

const styles = StyleSheet.create({ place: { flexDirection: 'row', alignSelf: 'stretch', minWidth: 0 } })
