import { StyleSheet, View } from 'react-native'

import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { figureSize } from './figureSize'
import { Muted } from './Muted'
import { Num } from './Num'

type MoneyProps = {
  value: MoneyAmount
  decimals: number
  symbol: string
  tone?: string
  size?: number
  /** How many characters its place holds at full size. A longer amount is drawn smaller. */
  room?: number
}

/** An amount with its currency. It never gives way to the words beside it. */
export function Money({ value, decimals, symbol, tone, size = 15, room = Infinity }: MoneyProps) {
  const figure = formatMoney(value, decimals)
  return (
    <View style={styles.money}>
      <Num bold size={figureSize(figure, size, room)} tone={tone}>
        {figure}
      </Num>
      <Muted size={12}>{symbol}</Muted>
    </View>
  )
}

const styles = StyleSheet.create({ money: { flexDirection: 'row', alignItems: 'baseline', gap: 4 } })
