import { StyleSheet, View } from 'react-native'

import type { MoneyAmount } from '@/core/values/money'
import { useMoneyFigure } from './MoneyColumn'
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
  const write = useMoneyFigure(decimals)
  return (
    <View style={styles.money}>
      <Num bold size={size} tone={tone} style={styles.whole}>
        {value === undefined ? '…' : write(value)}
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
