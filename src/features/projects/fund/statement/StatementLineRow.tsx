/*
 * Draws one prepared statement line and picks the layout by its weight: kinds, other parts and
 * sums become a StatementRow, while a single cost gets a smaller, indented row of its own. The
 * amount is formatted before that choice, so both layouts show it with the same decimals.
 */
import { StyleSheet, View } from 'react-native'

import { formatMoney } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { StatementRow } from '@/ui/panels/statement'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { StatementLine } from './statementLines'

/** One line of a fund statement. The costs stand small under their kind. */
export function StatementLineRow({ line }: { line: StatementLine }) {
  const { label, amount, weight, tone } = line
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const value = formatMoney(amount, decimals)
  // StatementRow takes the tone as it is; the cost row below knows just `out` and the rest.
  if (weight !== 'cost') {
    return <StatementRow label={label} value={value} tone={tone} total={weight === 'sum'} divided />
  }
  return (
    <View style={styles.cost}>
      <Text size={12.5} tone={c.muted} grow>
        {label}
      </Text>
      <Num size={13} tone={tone === 'out' ? c.debt : c.inkSoft}>
        {value}
      </Num>
    </View>
  )
}

const styles = StyleSheet.create({
  cost: {
    flexDirection: 'row',
    alignItems: 'baseline',
    gap: 12,
    paddingStart: 26,
    paddingEnd: 14,
    paddingBottom: 8,
  },
})
