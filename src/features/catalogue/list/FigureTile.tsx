/*
 * Draws a caption over a figure in a card that is grouped under the caption as its accessible
 * name; the caller formats the value and picks its tone.
 */
import { StyleSheet } from 'react-native'

import { Card } from '@/ui/page/Card'
import { FittedNum } from '@/ui/text/FittedNum'
import { Muted } from '@/ui/text/Muted'

type FigureTileProps = { label: string; value: string; tone?: string }

/** One labelled figure. Several in a row share its width equally. */
export function FigureTile({ label, value, tone }: FigureTileProps) {
  return (
    <Card role="group" aria-label={label} style={styles.tile}>
      <Muted size={11} numberOfLines={1}>
        {label}
      </Muted>
      <FittedNum bold size={15} tone={tone}>
        {value}
      </FittedNum>
    </Card>
  )
}

/**
 * Sharing out the width rests on flex: 1, so the parent has to lay the tiles in a row.
 */
const styles = StyleSheet.create({ tile: { flex: 1, paddingHorizontal: 12, paddingVertical: 10 } })
