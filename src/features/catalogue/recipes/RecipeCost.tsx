/*
 * Shows what one unit costs by the recipe as typed, and sets it against the sale price. Both
 * exported parts read the same live costing, so the warning at the foot and the box agree while
 * quantities change. A sale price of zero counts as no price: neither the warning nor the margin
 * appears.
 */
import { StyleSheet, View } from 'react-native'

import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { useMoneyText } from '@/store/views/moneyText'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { Caution } from '@/ui/notices/Caution'
import { Amount } from '@/ui/text/Amount'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { RecipeFormCosting } from './recipeForm'

type RecipeCostProps = { live: RecipeFormCosting; salePrice: MoneyAmount }

/** For the foot of the form, where it is seen while a quantity is typed in the wrong unit. */
export function LossNote({ live, salePrice }: RecipeCostProps) {
  const written = useMoneyText()
  // Only a cost strictly above the price is a loss. A cost equal to the price passes in silence.
  if (!live.hasLines || !(salePrice > 0 && live.cost > salePrice)) return null
  return <Caution>{`تكلفته ${written(live.cost)}، أعلى من سعر بيعه. راجع كميات المكونات ووحداتها.`}</Caution>
}

/** What one unit costs by the recipe as typed, and what its price leaves over. */
export function RecipeCost({ live, salePrice }: RecipeCostProps) {
  const { c } = useTheme()
  return (
    <View aria-live="polite" style={[styles.box, { backgroundColor: c.paperAlt }]}>
      <View style={styles.line}>
        <Text bold grow>
          التكلفة للوحدة
        </Text>
        <Amount value={live.cost} size={17} />
      </View>
      {live.isWhole && salePrice > 0 && <Margin price={salePrice} cost={live.cost} />}
      {live.missing.length > 0 && (
        <Caution>
          {`${live.missing.map((name) => `«${name}»`).join('، ')} بدون تكلفة، فالتكلفة أقل من الحقيقية. سجّل سعر شرائها من شاشتها أو من الوارد.`}
        </Caution>
      )}
      <RefusalNote text={live.problem} />
    </View>
  )
}

function Margin({ price, cost }: { price: MoneyAmount; cost: MoneyAmount }) {
  const { c } = useTheme()
  // The sign picks the wording and the colour, and the figures are shown without it. At a price of
  // 5,000, a cost of 1,000 reads as a profit of 4,000 (80%), and a cost of 6,000 as a loss of
  // 1,000 (20%). The share is of the price and not of the cost, so the price must not be zero,
  // which the caller checks.
  const profit = price - cost
  const tone = profit >= 0 ? c.paid : c.debt
  return (
    <View style={styles.line}>
      <Text size={13} grow>
        {profit >= 0 ? 'الربح من سعر البيع' : 'الخسارة في الوحدة'}
      </Text>
      <Amount value={Math.abs(profit)} tone={tone} />
      <Text bold size={13} tone={tone}>{`(${roundHalfUp((Math.abs(profit) / price) * 100)}%)`}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  box: { gap: 8, padding: 12, borderRadius: 12 },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 6 },
})
