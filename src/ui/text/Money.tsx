import { StyleSheet, View } from 'react-native'

import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { Muted } from './Muted'
import { Num } from './Num'

type MoneyProps = { value: MoneyAmount; decimals: number; symbol: string; tone?: string; size?: number }

/** An amount with its currency. It never gives way to the words beside it. */
export function Money({ value, decimals, symbol, tone, size = 15 }: MoneyProps) {
  return (
    <View style={styles.money}>
      <Num bold size={size} tone={tone}>
        {formatMoney(value, decimals)}
      </Num>
      <Muted size={12}>{symbol}</Muted>
    </View>
  )
}

const styles = StyleSheet.create({ money: { flexDirection: 'row', alignItems: 'baseline', gap: 4 } })
