import { StyleSheet, View } from 'react-native'

import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { Muted } from './Muted'
import { Num } from './Num'

type MoneyProps = {
  /** Absent while it loads. */
  value: MoneyAmount | undefined
  decimals: number
  symbol: string
  tone?: string
  symbolTone?: string
  size?: number
}

/** An amount with its currency, on one line. It never gives way to the words beside it. */
export function Money({ value, decimals, symbol, tone, symbolTone, size = 15 }: MoneyProps) {
  return (
    <View style={styles.money}>
      <Num bold size={size} tone={tone} style={styles.whole}>
        {value === undefined ? '…' : formatMoney(value, decimals)}
      </Num>
      <Muted size={12} {...(symbolTone && { tone: symbolTone })} style={styles.whole}>
        {symbol}
      </Muted>
    </View>
  )
}

const styles = StyleSheet.create({
  money: { flexDirection: 'row', flexShrink: 0, alignItems: 'baseline', gap: 4 },
  // A browser breaks an amount at its commas.
  whole: { flexShrink: 0, whiteSpace: 'nowrap' } as object,
})
