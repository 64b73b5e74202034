/*
 * Shows one product of the van as a name over four figures: loaded, sold, expected back and
 * returned. The row comes with everything worked out, the difference included. That difference is
 * absent until it can be known, and then the verdict is left out as well.
 */
import { StyleSheet, View } from 'react-native'

import { formatCount } from '@/core/values/counted'
import type { VanSheetRow } from '@/core/wholesale/vanLoads'
import { Chip } from '@/ui/controls/Chip'
import { FigureRow, Labelled } from '@/ui/panels/figures'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** One product of the van. Before the count nobody knows what came back. */
export function VanLine({ row }: { row: VanSheetRow }) {
  const { c } = useTheme()
  const { name, loaded, sold, expected, back, diff } = row
  return (
    <View style={[styles.line, { borderColor: c.ruleSoft }]}>
      <View style={styles.head}>
        <Text bold grow numberOfLines={1}>
          {name}
        </Text>
        {diff !== undefined && <Verdict diff={diff} />}
      </View>
      <FigureRow>
        <Figure label="المحمّل" value={loaded} />
        <Figure label="المبيع" value={sold} />
        <Figure label="المتوقع رجوعه" value={expected} />
        <Figure label="الراجع" value={back} />
      </FigureRow>
    </View>
  )
}

/**
 * The sign tells the case: below zero is short, above is over, zero matches. A difference of -3 is
 * turned round to read as a shortfall of 3, since the word already says which way it went.
 */
function Verdict({ diff }: { diff: number }) {
  if (diff < 0) return <Chip tone="debt">{`عجز ${formatCount(-diff)}`}</Chip>
  if (diff > 0) return <Chip tone="warn">{`زيادة ${formatCount(diff)}`}</Chip>
  return <Chip tone="paid">مطابق</Chip>
}

/**
 * A dash means not known, which is not the same as none: a counted 0 is written as 0.
 */
function Figure({ label, value }: { label: string; value: number | undefined }) {
  const { c } = useTheme()
  return (
    <Labelled label={label}>
      <Num bold tone={value === undefined ? c.muted : undefined}>
        {value === undefined ? '-' : formatCount(value)}
      </Num>
    </Labelled>
  )
}

const styles = StyleSheet.create({
  line: { gap: 8, paddingHorizontal: 14, paddingVertical: 12, borderTopWidth: StyleSheet.hairlineWidth },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 24 },
})
