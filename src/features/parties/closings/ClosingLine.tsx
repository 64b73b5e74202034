/*
 * Draws one row of a closing, used both for the ticked list before issuing and for the finished
 * document. It takes only the plain row shape, so invoices and supplier entries look alike.
 */
import { StyleSheet, View } from 'react-native'

import { useSetting } from '@/store/views/settings'
import { Day } from '@/ui/text/Day'
import { useMoneyFigure } from '@/ui/text/MoneyColumn'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { ClosingRow } from './closingRows'

/** One gathered document: what it is, its day and its total. */
export function ClosingLine({ row: { kind, number, date, total } }: { row: ClosingRow }) {
  const { c } = useTheme()
  // The figure is written without a sign of its own: a return is told apart by its word and its
  // warning tone.
  const write = useMoneyFigure(useSetting('decimals'))
  return (
    <View style={styles.line}>
      <View style={styles.words}>
        <Text size={14} numberOfLines={1}>
          {kind === 'return' ? 'راجع' : 'فاتورة'}{' '}
          <Num bold size={14}>
            #{number}
          </Num>
        </Text>
        <Day of={date} size={12} tone={c.muted} />
      </View>
      <Num bold tone={kind === 'return' ? c.warn : c.ink}>
        {write(total)}
      </Num>
    </View>
  )
}

/**
 * The line grows and shrinks to fill what a tick box beside it leaves free, and `words` takes the
 * spare width, which pushes the total to the far edge.
 */
const styles = StyleSheet.create({
  line: {
    flexGrow: 1,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 10,
  },
  words: { flex: 1 },
})
