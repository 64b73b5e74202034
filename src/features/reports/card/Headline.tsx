import { StyleSheet, View } from 'react-native'

import type { ReportFigure as Figure } from '@/core/reports/reportView'
import { FittedNum } from '@/ui/text/FittedNum'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { toneColors } from '@/ui/theme/tones'
import { inkOf } from './ink'

const MOST_FIGURES = 4

/** What a report comes to. One figure stands wide, several in pairs. */
export function Headline({ figures }: { figures: readonly Figure[] }) {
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

function FigureTile({ figure, isAlone }: { figure: Figure; isAlone: boolean }) {
  const { label, value, delta, tone } = figure
  const { c } = useTheme()
  const { bg } = toneColors(c, tone ?? 'neutral')
  const align = isAlone ? 'center' : 'start'
  return (
    <View
      accessible
      aria-label={`${label}: ${value}${delta ? `، ${delta}` : ''}`}
      style={[styles.tile, isAlone ? styles.whole : styles.half, { backgroundColor: bg }]}
    >
      <Muted size={12} align={align} numberOfLines={2}>
        {label}
      </Muted>
      <FittedNum bold size={isAlone ? 26 : 18} align={align} tone={inkOf(tone, c)} style={styles.figure}>
        {value}
      </FittedNum>
      {delta ? (
        <Muted size={11.5} align={align}>
          {delta}
        </Muted>
      ) : null}
    </View>
  )
}

const styles = StyleSheet.create({
  figures: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  tile: { gap: 2, paddingHorizontal: 12, paddingVertical: 10, borderRadius: 14 },
  whole: { flexBasis: '100%' },
  half: { flexGrow: 1, flexShrink: 1, flexBasis: '40%' },
  figure: { alignSelf: 'stretch' },
})
