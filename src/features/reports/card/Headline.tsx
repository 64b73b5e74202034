/*
 * Lays out a report's main figures as tinted tiles. Headline decides how many are shown and
 * whether one stands alone, and each FigureTile fits its own value to the width it gets.
 */
import { StyleSheet, View } from 'react-native'

import type { ReportFigure as Figure } from '@/core/reports/reportView'
import { Muted } from '@/ui/text/Muted'
import { useFigureFit } from '@/ui/text/useFigureFit'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { toneColors } from '@/ui/theme/tones'
import { inkOf } from './ink'
import { ReportFigure } from './ReportFigure'

const MOST_FIGURES = 4

/** What a report comes to. One figure stands wide, several in pairs. */
export function Headline({ figures }: { figures: readonly Figure[] }) {
  // Figures after the fourth are dropped without a sign, so a builder has to put the important
  // ones first.
  const shown = figures.slice(0, MOST_FIGURES)
  const isAlone = shown.length === 1
  return (
    <View style={styles.figures}>
      {shown.map((figure) => (
        <FigureTile key={figure.label} figure={figure} isAlone={isAlone} />
      ))}
      {!isAlone && shown.length % 2 === 1 && <View style={styles.half} />}
    </View>
  )
}

/**
 * Read aloud as one element, label first, so a value is not heard apart from its meaning.
 */
function FigureTile({ figure, isAlone }: { figure: Figure; isAlone: boolean }) {
  const { label, value, delta, tone } = figure
  const { c } = useTheme()
  const { bg } = toneColors(c, tone ?? 'neutral')
  const align = isAlone ? 'center' : 'start'
  const { size, place } = useFigureFit(value, isAlone ? 26 : 18)
  return (
    <View
      accessible
      aria-label={`${label}: ${value}${delta ? `، ${delta}` : ''}`}
      style={[styles.tile, isAlone ? styles.whole : styles.half, { backgroundColor: bg }]}
    >
      <Muted size={12} align={align} numberOfLines={2}>
        {label}
      </Muted>
      <View {...place} style={styles.figure}>
        <ReportFigure bold size={size} align={align} tone={inkOf(tone, c)}>
          {value}
        </ReportFigure>
      </View>
      {delta ? (
        <Muted size={11.5} align={align}>
          {delta}
        </Muted>
      ) : null}
    </View>
  )
}

/**
 * Two halves of 40% share a line and grow to fill it; a third does not fit. With three figures,
 * the empty half in Headline keeps the last tile from growing across the whole line.
 */
const styles = StyleSheet.create({
  figures: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  tile: { gap: 2, paddingHorizontal: 12, paddingVertical: 10, borderRadius: 14 },
  whole: { flexBasis: '100%' },
  half: { flexGrow: 1, flexShrink: 1, flexBasis: '40%' },
  figure: { alignSelf: 'stretch' },
})
