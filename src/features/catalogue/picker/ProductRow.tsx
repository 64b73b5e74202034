/*
 * Draws one product of the picker's list, with its price until some of it is in the basket and a
 * stepper from then on. The quantity is not held here: taps report a change through `onStep`, and
 * the new amount comes back as `qty`. Price, label and stepper share one unit, while the stock
 * line goes by the product itself.
 */
import { memo } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { Product } from '@/core/catalogue/product'
import { unitToName, withUnit } from '@/core/catalogue/unitWords'
import { formatMoneyWithSymbol, type MoneyAmount } from '@/core/values/money'
import { RecordThumb } from '@/features/attachments/photos/RecordPhoto'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Money } from '@/ui/text/Money'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'

type ProductRowProps = {
  product: Product
  price: MoneyAmount
  /** The pack that the price and the basket's quantity are of, if any. */
  packUnit?: string
  /** How many of it the basket holds. */
  qty: number | undefined
  decimals: number
  symbol: string
  /**
   * Takes the change, not the new quantity: 1 from the row or the plus button, -1 from the minus
   * button.
   */
  onStep: (product: Product, step: number) => void
}

/** One product on offer. A tap puts one more of it into the basket. */
export const ProductRow = memo((props: ProductRowProps) => {
  const { product, price, packUnit, qty, decimals, symbol, onStep } = props
  const { c } = useTheme()
  const { name, scientificName, trackStock, stock } = product
  // Zero and negative stock read alike, as sold out. The text is built for untracked goods too,
  // but neither shown nor spoken for them.
  const stockLine = stock > 0 ? `الكمية ${withUnit(stock, product)}` : 'نفد المخزون'
  // The pack's name wins over the product's own unit. Where neither gives a word, the price stands
  // with the bare symbol.
  const unit = packUnit ?? unitToName(product)
  const currency = unit ? `${symbol} / ${unit}` : symbol
  // The spoken label keeps the price even while the stepper has taken its place on screen.
  const priced = formatMoneyWithSymbol(price, decimals, currency)

  // A `qty` of undefined or 0 shows the price. The stepper stands beside the pressable area, not
  // inside it, so a tap on minus does not also count as a tap on the row. From 1, minus leads to
  // 0, the basket drops the product, and the price returns.
  return (
    <View style={[styles.row, { borderColor: c.ruleSoft }, qty ? { backgroundColor: c.accentSoft } : null]}>
      <Pressable
        role="button"
        aria-label={[name, priced, trackStock && stockLine].filter(Boolean).join('، ')}
        onPress={() => onStep(product, 1)}
        style={({ pressed }) => [styles.product, pressed && styles.pressed]}
      >
        <RecordThumb imageId={product.imageId} size={36} radius={10} />
        <View style={styles.words}>
          <Text bold numberOfLines={2}>
            {name}
          </Text>
          {scientificName ? (
            <Muted size={12} numberOfLines={1}>
              {scientificName}
            </Muted>
          ) : null}
          {trackStock && (
            <Text size={12} tone={stock > 0 ? c.inkSoft : c.debt}>
              {stockLine}
            </Text>
          )}
        </View>
        {!qty && <Money value={price} decimals={decimals} symbol={currency} />}
      </Pressable>
      {qty ? (
        <View style={styles.stepper}>
          <StepButton icon="minus" label={`أنقص ${name}`} onPress={() => onStep(product, -1)} />
          <View style={styles.qty}>
            <Num bold size={17} align="center">
              {qty}
            </Num>
            {unit && (
              <Muted size={12} align="center" numberOfLines={2}>
                {unit}
              </Muted>
            )}
          </View>
          <StepButton icon="plus" label={`زد ${name}`} onPress={() => onStep(product, 1)} />
        </View>
      ) : null}
    </View>
  )
})

type StepButtonProps = { icon: 'minus' | 'plus'; label: string; onPress: () => void }

/**
 * The icon has no words, so `label` is what a screen reader says. It includes the product's name,
 * which tells the buttons of different rows apart.
 */
function StepButton({ icon, label, onPress }: StepButtonProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [styles.step, { backgroundColor: c.card }, pressed && styles.pressed]}
    >
      <LineIcon name={icon} color={c.accentFg} stroke={2.5} />
    </Pressable>
  )
}

/**
 * The bounds on `qty` keep the buttons from shifting between one digit and two, and make a long
 * unit wrap. Half of `TOUCH_TARGET` as the radius turns the step buttons into circles.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', borderBottomWidth: StyleSheet.hairlineWidth },
  product: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 60,
    paddingHorizontal: 16,
    paddingVertical: 6,
  },
  words: { flex: 1 },
  pressed: { opacity: 0.6 },
  stepper: { flexDirection: 'row', alignItems: 'center', paddingEnd: 12 },
  step: {
    width: TOUCH_TARGET,
    height: TOUCH_TARGET,
    borderRadius: TOUCH_TARGET / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  qty: { minWidth: 36, maxWidth: 72 },
})
