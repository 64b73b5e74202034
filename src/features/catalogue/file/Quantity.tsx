import { StyleSheet, View } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import { formatNumber } from '@/core/values/numbers'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'

type QuantityProps = {
  qty: number
  of: Pick<Product, 'unit'>
  size?: number
  tone?: string
  /** Says which way the stock went. */
  signed?: boolean
}

/** A quantity of a product with its unit, drawn as an amount is with its currency. */
export function Quantity({ qty, of: { unit }, size = 15, tone, signed }: QuantityProps) {
  return (
    <View style={styles.quantity}>
      <Num bold size={size} tone={tone}>
        {`${signed && qty > 0 ? '+' : ''}${formatNumber(qty)}`}
      </Num>
      {unit && <Muted size={12}>{unit}</Muted>}
    </View>
  )
}

const styles = StyleSheet.create({ quantity: { flexDirection: 'row', alignItems: 'baseline', gap: 4 } })
