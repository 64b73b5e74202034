import { StyleSheet, View } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import { inParts } from '@/core/catalogue/unitWords'
import { leftToRight } from '@/core/values/arabicText'
import { formatNumber } from '@/core/values/numbers'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'

type QuantityProps = {
  qty: number
  of: Pick<Product, 'unit' | 'packs'>
  size?: number
  tone?: string
  /** Says which way the stock went. */
  signed?: boolean
}

/** A quantity of a product with its unit, drawn as an amount is with its currency. */
export function Quantity({ qty, of: product, size = 15, tone, signed }: QuantityProps) {
  const { unit } = product
  const sign = signed && qty > 0 ? '+' : ''
  const parts = inParts(qty, product)
  if (parts)
    return (
      <Text bold size={size - 2} tone={tone}>
        {sign ? parts.replace(/^\S+/, (count) => leftToRight(sign + count)) : parts}
      </Text>
    )
  return (
    <View style={styles.quantity}>
      <Num bold size={size} tone={tone}>
        {`${sign}${formatNumber(qty)}`}
      </Num>
      {unit && <Muted size={12}>{unit}</Muted>}
    </View>
  )
}

const styles = StyleSheet.create({
  // Beside a long number the unit has no room, so it stands below.
  quantity: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 4 },
})
