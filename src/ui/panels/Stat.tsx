/*
 * Draws a small card with a one-line label, a figure and perhaps a hint beneath.
 */
import { StyleSheet } from 'react-native'

import { Card } from '@/ui/page/Card'
import { FittedFigure } from '@/ui/text/FittedFigure'
import { Muted } from '@/ui/text/Muted'

type StatProps = {
  label: string
  /** As it is written. */
  value: string
  symbol?: string
  /**
   * Colours the figure only; the label and hint stay muted.
   */
  tone?: string
  hint?: string
}

/** One figure of a grid of them. */
export function Stat({ label, value, symbol, tone, hint }: StatProps) {
  return (
    <Card style={styles.tile}>
      <Muted size={12} numberOfLines={1}>
        {label}
      </Muted>
      <FittedFigure size={19} unit={symbol} tone={tone}>
        {value}
      </FittedFigure>
      {hint ? (
        <Muted size={11.5} numberOfLines={2}>
          {hint}
        </Muted>
      ) : null}
    </Card>
  )
}

/**
 * In a wrapping row two tiles fit a line, as three would need 120%, and a lone last one grows to
 * fill its own.
 */
const styles = StyleSheet.create({
  tile: { flexGrow: 1, flexBasis: '40%', gap: 2, paddingHorizontal: 14, paddingVertical: 12 },
})
