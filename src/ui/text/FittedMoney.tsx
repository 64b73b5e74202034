import { StyleSheet, View } from 'react-native'

import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Money } from './Money'
import type { TextAlign } from './Text'
import { useFigureFit } from './useFigureFit'

type FittedMoneyProps = {
  /** Absent while it loads. */
  value: MoneyAmount | undefined
  size: number
  tone?: string
  symbolTone?: string
  align?: TextAlign
}

const JUSTIFY = { start: 'flex-start', center: 'center', end: 'flex-end' } as const

/** A letter of the currency's symbol, and the gap before it. */
const SYMBOL_LETTER = 7

/** The amount that a place is about. It fills the width, and a long one is drawn smaller. */
export function FittedMoney({ value, align = 'start', size: fullSize, ...look }: FittedMoneyProps) {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const figure = value === undefined ? '…' : formatMoney(value, decimals)
  const { size, place } = useFigureFit(figure, fullSize, SYMBOL_LETTER * (symbol.length + 1))
  return (
    <View {...place} style={[styles.place, { justifyContent: JUSTIFY[align] }]}>
      <Money {...look} value={value} decimals={decimals} symbol={symbol} size={size} />
    </View>
  )
}

const styles = StyleSheet.create({ place: { flexDirection: 'row', alignSelf: 'stretch', minWidth: 0 } })
