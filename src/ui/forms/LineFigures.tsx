/** Quantity, price and total of one line of a document, side by side on its card. */
import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'

import { FittedNum } from '@/ui/text/FittedNum'
import { Muted } from '@/ui/text/Muted'
import { FIELD_HEIGHT } from './Input'

export function LineFigures({ children }: PropsWithChildren) {
  return <View style={styles.figures}>{children}</View>
}

/** A quantity takes a little less room than an amount. */
export function LineFigure({
  caption,
  isQuantity,
  children,
}: PropsWithChildren<{ caption: string; isQuantity?: boolean }>) {
  return (
    <View style={isQuantity ? styles.qty : styles.amount}>
      <Muted size={11} numberOfLines={1}>
        {caption}
      </Muted>
      {children}
    </View>
  )
}

/** One that is not typed here. */
export function FixedFigure({ figure, bold }: { figure: string | number; bold?: boolean }) {
  return (
    <FittedNum bold={bold} style={styles.besideField}>
      {String(figure)}
    </FittedNum>
  )
}

/** Between the figures, as in a sum. */
export function LineSign({ children }: { children: string }) {
  return (
    <View aria-hidden style={styles.besideField}>
      <Muted>{children}</Muted>
    </View>
  )
}

/** So that five digits fit on a small phone. */
export const lineField = { paddingHorizontal: 8 } as const

const styles = StyleSheet.create({
  figures: { flexDirection: 'row', alignItems: 'flex-end', gap: 6 },
  qty: { flex: 5 },
  amount: { flex: 6 },
  besideField: { minHeight: FIELD_HEIGHT, justifyContent: 'center' },
})
