/*
 * Turns the balances with one person into words and sums, by way of personDebtReading. Currencies
 * are never added together: each that is still open gets its own line.
 */
import { StyleSheet, View } from 'react-native'

import { personDebtReading } from '@/core/money/balanceReadings'
import type { PersonDebts } from '@/core/personal/debts'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { PfMoney } from './PfMoney'

/** What stands between the user and one person: a line for each currency, or the word that nothing does. */
export function DebtWords({ owes, size = 15 }: { owes: PersonDebts['owes']; size?: number }) {
  const { c } = useTheme()
  // A currency may remain in the map with a balance of zero. With dollars at 0 and dinars at 5_000
  // only the dinars get a line, and with both at 0 the single word for a settled balance stands
  // instead.
  const open = [...owes].filter(([, amount]) => amount !== 0)
  if (open.length === 0) {
    return (
      <Text bold size={size} align="end" tone={c.paid}>
        {personDebtReading(0).word}
      </Text>
    )
  }
  return (
    <View style={styles.lines}>
      {open.map(([currency, owed]) => {
        // The word and the sum come from the same reading and belong together. Of its tone only
        // 'text-debt' is told apart; anything else takes the paid colour.
        const { word, amount, tone } = personDebtReading(owed)
        const colour = tone === 'text-debt' ? c.debt : c.paid
        return (
          <View key={currency} style={styles.line}>
            <Text size={12} tone={colour}>
              {word}
            </Text>
            <PfMoney value={amount} currency={currency} size={size} tone={colour} />
          </View>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  lines: { alignItems: 'flex-end' },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 4 },
})
