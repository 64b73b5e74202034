/*
 * Draws the tick box for goods bought for sale and, once it is ticked, the fields that say which
 * goods. Nothing is kept here: both parts read the form and report through `change`, and the
 * parent hands the new form back.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import type { MoneyAmount } from '@/core/values/money'
import { TypedGoodsFields } from '@/features/catalogue/TypedGoodsFields'
import { TickBox } from '@/ui/controls/TickBox'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import type { ExpenseForm } from './expenseForm'

type GoodsFieldsProps = {
  form: ExpenseForm
  /** What was paid, as far as it is typed. */
  amount: MoneyAmount
  change: (fields: Partial<ExpenseForm>) => void
}

/** Whether goods for sale were bought, and which. A payment on a supplier's account has bought none. */
export function GoodsFields({ form, amount, change }: GoodsFieldsProps) {
  // `isAllTheirs` is absent until somebody answers, hence the default. `goodsIds` gets none, so an
  // untouched choice stays distinct from an emptied list.
  const { id, date, supplierId, stockPurchase, goodsIds, isAllTheirs = false } = form
  if (supplierId) return null
  // Unticking sends only `stockPurchase`. The chosen goods are not cleared with it, so ticking
  // again can show them as before.
  return (
    <>
      <Pressable
        role="checkbox"
        aria-checked={stockPurchase}
        onPress={() => change({ stockPurchase: !stockPurchase })}
        style={({ pressed }) => [styles.box, pressed && styles.pressed]}
      >
        <TickBox on={stockPurchase} size={20} />
        <View style={styles.words}>
          <Text bold>شراء بضاعة للبيع</Text>
          <Muted size={12}>لا يُخصم من الربح، تُحتسب تكلفته عند بيع البضاعة، فلا يُحسب مرتين.</Muted>
        </View>
      </Pressable>
      {stockPurchase && (
        <TypedGoodsFields
          purchase={{ id, date, amount }}
          chosen={goodsIds}
          onChange={(chosen) => change({ goodsIds: chosen })}
          allTheirs={{ value: isAllTheirs, onChange: (isSaid) => change({ isAllTheirs: isSaid }) }}
        />
      )}
    </>
  )
}

const styles = StyleSheet.create({
  box: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
  words: { flex: 1 },
  pressed: { opacity: 0.6 },
})
