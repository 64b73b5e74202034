/** The pieces of one style, each with what is there of it: the sizes of one colour at a time, or the colours where there is one size. */
import { useMemo, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import type { PromotionPrice } from '@/core/catalogue/promotions'
import { cellAt, type StyleCell, styleCells } from '@/core/catalogue/styleStock'
import type { ProductStyle } from '@/core/catalogue/styles'
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { formatMoney } from '@/core/values/money'
import { chosenState } from '@/ui/controls/chosenState'
import { Segmented } from '@/ui/controls/Segmented'
import { haptic } from '@/ui/motion/haptic'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * Gives the price to charge for a product now. The picker prints that price on a tile only when a
 * promotion comes with it.
 */
export type Pricer = (product: Product) => PromotionPrice

type VariantPickerProps = {
  style: ProductStyle
  catalog: Rows<Product>
  pricer: Pricer
  decimals: number
  /** The product that is chosen. */
  value: RecordId | undefined
  /**
   * Also called for a piece that has run out; the excluded product is the one tile that can't be
   * pressed.
   */
  onChange: (cell: StyleCell) => void
  /** A product that cannot be chosen. */
  exclude?: RecordId
}

export function VariantPicker(props: VariantPickerProps) {
  const { style, catalog, pricer, decimals, value, onChange, exclude } = props
  const { sizes, colours } = style
  // The cells are built again only when the style or the catalogue changes, not on each change of
  // colour.
  const cells = useMemo(() => styleCells(style, catalog), [style, catalog])
  // Starts on the colour of the product already chosen, or else on the first colour. The
  // initializer runs on mount only, so a later change of `value` from outside doesn't switch the
  // colour shown.
  const [colour, setColour] = useState(
    () => cells.find(({ productId }) => productId === value)?.colour ?? colours[0],
  )
  // With sizes, the tiles follow the order of the style's sizes within the current colour, and a
  // size that doesn't exist in that colour is left out: flatMap drops the empty array. If S and M
  // exist in blue but only M in white, switching to white leaves one tile. Without sizes every
  // cell is shown, as the colours are then the choice itself.
  const shown = sizes.length > 0 ? sizes.flatMap((size) => cellAt(cells, size, colour) ?? []) : cells

  return (
    <View style={styles.picker}>
      {colours.length > 1 && sizes.length > 0 && (
        <Segmented
          options={colours.map((name) => ({ value: name, label: name }))}
          value={colour}
          onChange={setColour}
        />
      )}
      <View style={styles.tiles}>
        {shown.map((cell) => {
          // Priced on each render, so the tiles follow whatever pricer is passed in.
          const { price, promotion } = pricer(cell.product)
          return (
            <VariantTile
              key={cell.productId}
              cell={cell}
              reducedPrice={promotion && formatMoney(price, decimals)}
              isChosen={cell.productId === value}
              isExcluded={cell.productId === exclude}
              onPress={() => onChange(cell)}
            />
          )
        })}
      </View>
    </View>
  )
}

type VariantTileProps = {
  cell: StyleCell
  /**
   * Already formatted; undefined leaves the price line out.
   */
  reducedPrice: string | undefined
  isChosen: boolean
  isExcluded: boolean
  onPress: () => void
}

function VariantTile({ cell, reducedPrice, isChosen, isExcluded, onPress }: VariantTileProps) {
  const { c } = useTheme()
  const { size, colour, product, stock, low, out } = cell
  // The size comes first because the colour is already settled by the switch above the tiles. A
  // style without sizes falls back to the colour, and a piece with neither to the name of its
  // product.
  const name = size ?? colour ?? product.name
  // Stock can be zero or below; both read as sold out, so no negative number is shown.
  const stockLine = stock > 0 ? `متوفر ${stock}` : 'نفد'
  const press = () => {
    haptic.toggle()
    onPress()
  }
  // Later entries in the style list win. A chosen tile takes the accent border over the plain one
  // and isn't dimmed for being out of stock, while exclusion comes last, so its 0.3 opacity
  // replaces the 0.55 of a piece that has run out. Being out of stock only dims: the tile can
  // still be pressed.
  return (
    <Pressable
      role="button"
      aria-label={`${name}، ${stockLine}`}
      {...chosenState(isChosen)}
      disabled={isExcluded}
      onPress={press}
      style={({ pressed }) => [
        styles.tile,
        { borderColor: c.rule, backgroundColor: c.cardAlt },
        stock <= 0 && !isChosen && styles.outOfStock,
        pressed && styles.pressed,
        isChosen && { borderColor: c.accent, backgroundColor: c.accentSoft },
        isExcluded && styles.excluded,
      ]}
    >
      <Num bold size={17} align="center" numberOfLines={1}>
        {name}
      </Num>
      <Text size={12} align="center" numberOfLines={1} tone={stockTone(c, { low, out })}>
        {stockLine}
      </Text>
      {reducedPrice && (
        <Num bold size={13} align="center" tone={c.paid}>
          {reducedPrice}
        </Num>
      )}
    </Pressable>
  )
}

function stockTone(
  c: ReturnType<typeof useTheme>['c'],
  { low, out }: Pick<StyleCell, 'low' | 'out'>,
): string {
  // Out is tested before low, so a piece flagged as both gets the stronger colour.
  if (out) return c.debt
  return low ? c.warn : c.muted
}

const styles = StyleSheet.create({
  picker: { gap: 12 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  tile: {
    width: '31%',
    minHeight: 68,
    justifyContent: 'center',
    paddingHorizontal: 6,
    paddingVertical: 8,
    borderWidth: 1.5,
    borderRadius: 12,
  },
  outOfStock: { opacity: 0.55 },
  pressed: { opacity: 0.8 },
  excluded: { opacity: 0.3 },
})
