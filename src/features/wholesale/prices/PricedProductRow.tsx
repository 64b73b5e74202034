/*
 * Draws one product of a price list as a pressable row. The subtitle sets the product's own sale
 * price beside its packs, and the trailing side shows what a buyer by the list pays, so the two
 * can be compared at a glance. The row computes no price: it formats and places what the parent
 * passes in.
 */
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import { perUnit } from '@/core/catalogue/unitWords'
import { packsOf } from '@/core/sales/customerPrices'
import type { MoneyAmount } from '@/core/values/money'
import { useMoneyText } from '@/store/views/moneyText'
import { Chip } from '@/ui/controls/Chip'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { useTheme } from '@/ui/theme/ThemeProvider'

type PricedProductRowProps = {
  product: Product
  /** What a buyer by the list pays. */
  price: MoneyAmount
  /** Where that comes from, if not from the list itself. */
  origin: string | undefined
  /** What the list asks for its packs, by their units. */
  packPrices: Readonly<Record<string, MoneyAmount>> | undefined
  onPress: (product: Product) => void
}

/**
 * onPress receives the product, so a parent can give one stable function to all its rows. An
 * inline function made anew on each render would defeat the memo, which compares props shallowly.
 */
export const PricedProductRow = memo(function PricedProductRow(props: PricedProductRowProps) {
  const { product, price, origin, packPrices, onPress } = props
  const { c } = useTheme()
  const written = useMoneyText()
  const packs = packsOf(product).map(({ unit }) => {
    // With no entry for its unit, a pack is listed by the unit's name alone.
    const own = packPrices?.[unit]
    return own ? `${unit} ${written(own)}` : unit
  })
  const salePrice = `سعر البيع ${perUnit(written(product.salePrice), product)}`
  // An origin does two things: it mutes the price and adds a chip that names it.
  return (
    <PanelRow
      title={product.name}
      subtitle={packs.length > 0 ? `${salePrice} · ${packs.join('، ')}` : salePrice}
      accessibilityLabel={product.name}
      onPress={() => onPress(product)}
      trailing={
        <View style={styles.price}>
          <Amount value={price} tone={origin ? c.muted : c.ink} />
          {origin && <Chip>{origin}</Chip>}
        </View>
      }
    />
  )
})

const styles = StyleSheet.create({ price: { alignItems: 'flex-end', gap: 2, maxWidth: 160 } })
