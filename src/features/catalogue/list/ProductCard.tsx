/*
 * Draws a catalogue row in three parts: the photo, the words in the middle, and the offer at the
 * end with its price and quantity. What the user may see arrives as props, so the list settles it
 * for all its rows. The cost line takes the cost stored on the product or turns to useKnownCost,
 * and both ways meet in CostAndProfit, which writes the figures. Ticks and the row's actions are
 * left to RecordRow, which gets the selection and the record.
 */
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { type Product, roundStock } from '@/core/catalogue/product'
import { isMadeToOrder } from '@/core/catalogue/recipes'
import { inParts, unitToName } from '@/core/catalogue/unitWords'
import { formatMoney, type MoneyAmount, unitDecimals } from '@/core/values/money'
import { RecordThumb } from '@/features/attachments/photos/RecordPhoto'
import { ExpiryChip } from '@/features/catalogue/ExpiryChip'
import { shelfState } from '@/features/catalogue/shelfState'
import { useKnownCost } from '@/features/catalogue/useKnownCost'
import { Chip } from '@/ui/controls/Chip'
import { RecordRow } from '@/ui/rows/RecordRow'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { SelectMark } from '@/ui/rows/SelectMark'
import type { SelectionState } from '@/ui/rows/useSelection'
import { useMoneyFigure } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { UnitFigure } from '@/ui/text/UnitFigure'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'

type ProductCardProps = {
  product: Product
  decimals: number
  warnDays: number | undefined
  seeCost: boolean
  /** The business sells at wholesale prices too. */
  wholesale: boolean
  /**
   * Absent where the user may not select, and the row then shows no tick and no accent.
   */
  selection?: SelectionState
  record: RowRecord
}

/** One product of the catalogue: what it is, how much of it there is, and what it sells for. */
export const ProductCard = memo(function ProductCard(props: ProductCardProps) {
  // The memo compares props by identity, so a row is spared a redraw only while its product,
  // selection and record stay the same objects.
  const { product, decimals, warnDays, seeCost, wholesale, selection, record } = props
  const { id, name, scientificName } = product
  const { c } = useTheme()
  const isSelected = Boolean(selection?.has(id))
  // The frame and the row inside it are both given this colour; were they to differ, a ticked card
  // would show two grounds.
  const ground = isSelected ? c.accentSoft : c.card
  // Empty when the shelf has nothing to tell. Offer asks the same function, so the chip and the
  // warning colour of the quantity appear together.
  const state = shelfState(product)
  return (
    <View style={[styles.card, { backgroundColor: ground, borderColor: isSelected ? c.accent : c.ruleSoft }]}>
      <RecordRow
        id={id}
        record={record}
        selection={selection}
        selectId={id}
        accessibilityLabel={name}
        background={ground}
        style={styles.row}
        pressedStyle={styles.pressed}
      >
        {selection?.active && <SelectMark on={isSelected} />}
        <RecordThumb imageId={product.imageId} size={44} />
        <View style={styles.words}>
          <View style={styles.nameLine}>
            <Text bold numberOfLines={2} style={styles.name}>
              {name}
            </Text>
            {state && <Chip tone={state.tone}>{state.text}</Chip>}
            <ExpiryChip product={product} warnDays={warnDays} />
          </View>
          {scientificName && (
            <Muted size={12} numberOfLines={1}>
              {scientificName}
            </Muted>
          )}
          {seeCost && <CostLine product={product} decimals={decimals} />}
        </View>
        <Offer product={product} decimals={decimals} wholesale={wholesale} />
      </RecordRow>
    </View>
  )
})

type FigureLineProps = Pick<ProductCardProps, 'product' | 'decimals'>

/**
 * A stored cost counts when it is above zero and the product is not made to order. The rest goes
 * to a component of its own, since useKnownCost is a hook and may not be called behind a
 * condition.
 */
function CostLine({ product, decimals }: FigureLineProps) {
  const { costPrice, salePrice } = product
  return costPrice > 0 && !isMadeToOrder(product) ? (
    <CostAndProfit cost={costPrice} salePrice={salePrice} decimals={decimals} />
  ) : (
    <RecipeCostLine product={product} decimals={decimals} />
  )
}

function RecipeCostLine({ product, decimals }: FigureLineProps) {
  const cost = useKnownCost(product)
  // Compares with undefined and not with falsehood, because zero is a true cost: a service priced
  // at 4,000 shows a cost of 0 and a profit of 4.
  if (cost === undefined) return <Muted size={11}>بدون تكلفة</Muted>
  return <CostAndProfit cost={cost} salePrice={product.salePrice} decimals={decimals} />
}

type CostAndProfitProps = { cost: MoneyAmount; salePrice: MoneyAmount; decimals: number }

/** What has no price is used in the making of others, and loses nothing by itself. */
function CostAndProfit({ cost, salePrice, decimals }: CostAndProfitProps) {
  const { c } = useTheme()
  // Below zero when sold at a loss: a price of 2,000 against a cost of 5,000 gives -3,000, in the
  // colour of debts. The decimals it is written with come from the sale price, not from the profit
  // itself, so 250 less 160.316, which is 89.684, reads 0.09 rather than trailing digits nobody
  // charges.
  const profit = salePrice - cost
  return (
    <Muted size={11}>
      {'تكلفة '}
      <Num size={11} tone={c.muted}>
        {formatMoney(cost, unitDecimals(cost, decimals))}
      </Num>
      {salePrice > 0 && (
        <>
          {' · ربح '}
          <Num size={11} tone={profit < 0 ? c.debt : c.paid}>
            {formatMoney(profit, unitDecimals(salePrice, decimals))}
          </Num>
        </>
      )}
    </Muted>
  )
}

function Offer({ product, decimals, wholesale }: FigureLineProps & Pick<ProductCardProps, 'wholesale'>) {
  const { c } = useTheme()
  // The wholesale line needs both the setting and a price other than zero. It is chosen with a
  // ternary because a bare 0 left by && would be drawn as text outside a Text, which React Native
  // refuses.
  const { salePrice, wholesalePrice, trackStock, stock, unit } = product
  const write = useMoneyFigure(decimals)
  // May be empty, and then no slash is written after the price. The quantity below is told in
  // parts where inParts has an answer, otherwise as the rounded stock with its unit.
  const namedUnit = unitToName(product)
  const tone = shelfState(product) ? c.warn : c.muted
  return (
    <View style={styles.offer}>
      <UnitFigure unit={namedUnit && `/ ${namedUnit}`}>{write(salePrice)}</UnitFigure>
      {wholesale && wholesalePrice ? (
        <Muted size={11}>
          {'جملة '}
          <Num size={11} tone={c.muted}>
            {formatMoney(wholesalePrice, decimals)}
          </Num>
        </Muted>
      ) : null}
      {trackStock ? (
        <Text size={11} tone={tone}>
          {'الكمية '}
          {inParts(stock, product) ?? (
            <>
              <Num size={11} tone={tone}>
                {roundStock(stock)}
              </Num>
              {unit && ` ${unit}`}
            </>
          )}
        </Text>
      ) : (
        <Muted size={11}>بدون كمية</Muted>
      )}
    </View>
  )
}

/**
 * The words take the room that is left and the offer does not shrink, so a long name wraps to its
 * second line instead of squeezing the price.
 */
const styles = StyleSheet.create({
  card: {
    marginBottom: 8,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: radius,
    overflow: 'hidden',
  },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 64,
    paddingHorizontal: 14,
    paddingVertical: 10,
  },
  pressed: { opacity: 0.75 },
  words: { flex: 1 },
  nameLine: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 6 },
  name: { flexShrink: 1 },
  // Under the price, whose figure begins with blanks where a longer one stands in the list.
  offer: { flexShrink: 0, alignItems: 'flex-end' },
})
