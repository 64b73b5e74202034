/*
 * Lets ingredients be picked from a product search, or typed as new ones. In "one" mode a press
 * answers at once. In "many" mode presses gather in `ticked`, which is handed over by the footer
 * button, by the keyboard's submit or together with a typed name. Each of these ways ends in
 * `onPick`, with stored products turned into picks by `pickOf` and a new one given by its name
 * alone.
 */
import { useState } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import { inParts } from '@/core/catalogue/unitWords'
import type { RecordId } from '@/core/records/record'
import { productCalled } from '@/core/sales/search'
import { unitDecimals } from '@/core/values/money'
import { roundQty } from '@/core/values/units'
import { useProductSearch } from '@/features/catalogue/picker/useProductSearch'
import { useSetting } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { TickBox } from '@/ui/controls/TickBox'
import { ResultRow, SearchResults, SearchSheet, TypedChoice } from '@/ui/pickers/SearchSheet'
import { Count } from '@/ui/text/Count'
import { Money } from '@/ui/text/Money'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type IngredientPick, meantProduct, pickOf } from './ingredientPicks'
import { INGREDIENT_NOUN } from './recipeForm'

type IngredientPickerProps = {
  /** "one" takes the place of a row's ingredient, "many" adds rows. */
  mode: 'one' | 'many'
  initialQuery: string
  /** The product whose recipe it is. */
  omitId: RecordId | undefined
  /** Those of the other rows: listed, and not to be picked again. */
  usedIds: ReadonlySet<RecordId>
  /** Never called with an empty list. The owner removes the sheet, here as in `onClose`. */
  onPick: (picks: readonly IngredientPick[]) => void
  onClose: () => void
}

export function IngredientPicker(props: IngredientPickerProps) {
  const { mode, initialQuery, omitId, usedIds, onPick, onClose } = props
  const picksMany = mode === 'many'
  const search = useProductSearch(initialQuery)
  // Whole products and not ids, since a product ticked under one search may be missing from the
  // results of the next. The order of ticking is the order in which they are handed over. In "one"
  // mode the list stays empty, so the footer does not appear.
  const [ticked, setTicked] = useState<readonly Product[]>([])
  const { typed, isUnfiltered } = search
  const withoutOmitted = (products: readonly Product[]) => products.filter(({ id }) => id !== omitId)
  // Stays undefined as long as the search has no results to give, which keeps that state apart
  // from an empty list.
  const found = search.found && withoutOmitted(search.found)
  const isTicked = ({ id }: Product) => ticked.some((one) => one.id === id)
  // A name that a listed product already goes by is not offered as a new one, as choosing it would
  // ask for a second product of the same name.
  const offersTyped = typed !== '' && !productCalled(found, typed)

  const press = (product: Product) => {
    if (!picksMany) return onPick([pickOf(product)])
    setTicked(isTicked(product) ? ticked.filter(({ id }) => id !== product.id) : [...ticked, product])
    // With nothing typed the list is being browsed, and the keyboard only covers it. With text
    // typed it stays up for the next search.
    if (!typed) Keyboard.dismiss()
  }

  const submit = async () => {
    // Waits for the results of `foundNow` instead of using the rendered `found`, and leaves out
    // the recipe's own product here as well. `usedIds` goes along because the products of other
    // rows are not to be picked again.
    const product = meantProduct(typed, withoutOmitted(await search.foundNow()), usedIds)
    if (!product) return Keyboard.dismiss()
    // The meant product joins those already ticked, but not twice: with A and B ticked, meaning B
    // hands over A and B, and meaning C hands over A, B and C.
    onPick((isTicked(product) ? ticked : [...ticked, product]).map(pickOf))
  }

  return (
    <SearchSheet
      title={picksMany ? 'اختر المكونات' : 'اختر المكوّن'}
      placeholder="ابحث باسم الصنف"
      text={search.text}
      onChangeText={search.setText}
      onSubmit={submit}
      isTyped={ticked.length > 0}
      onClose={onClose}
      footer={
        ticked.length > 0 && (
          <View style={styles.bar}>
            <View style={styles.grows}>
              <Count n={ticked.length} of={INGREDIENT_NOUN} size={14} />
            </View>
            <Button onPress={() => onPick(ticked.map(pickOf))}>أضف إلى المكونات</Button>
          </View>
        )
      }
    >
      {offersTyped && (
        <TypedChoice
          name={typed}
          hint="صنف جديد، يُضاف إلى الأصناف عند الحفظ بتكلفة صفر حتى تسجّلها."
          onPress={() => onPick([...ticked.map(pickOf), { name: typed }])}
        />
      )}
      <SearchResults
        rows={found}
        heading={isUnfiltered && found?.length ? 'من أصنافك، الأكثر استعمالًا أولًا' : undefined}
        empty={isUnfiltered ? 'لا توجد أصناف بعد. اكتب اسم المكوّن لتضيفه.' : undefined}
      >
        {(product) => (
          <IngredientResult
            product={product}
            isUsed={usedIds.has(product.id)}
            checked={picksMany ? isTicked(product) : undefined}
            onPress={() => press(product)}
          />
        )}
      </SearchResults>
    </SearchSheet>
  )
}

type IngredientResultProps = {
  product: Product
  isUsed: boolean
  /** Absent where one alone is picked. */
  checked: boolean | undefined
  onPress: () => void
}

function IngredientResult({ product, isUsed, checked, onPress }: IngredientResultProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  const { name, unit, trackStock, stock, costPrice } = product
  // Parts that do not apply come out as `false` and are filtered away before joining, so no stray
  // separator is left. A product whose stock is not tracked says nothing of stock, while a tracked
  // one at zero or below is told as run out. The same text serves as the row's spoken label.
  const facts = [
    unit || 'بدون وحدة',
    trackStock && (stock > 0 ? `في المخزون ${inParts(stock, product) ?? roundQty(stock)}` : 'نفد المخزون'),
    isUsed && 'في المكونات',
  ]
    .filter(Boolean)
    .join(' · ')
  return (
    <ResultRow label={`${name}، ${facts}`} checked={checked} disabled={isUsed} onPress={onPress}>
      {checked !== undefined && <TickBox on={checked} />}
      <View style={styles.grows}>
        <Text bold numberOfLines={2}>
          {name}
        </Text>
        <Muted size={12} numberOfLines={1}>
          {facts}
        </Muted>
      </View>
      {costPrice > 0 ? (
        <Money
          value={costPrice}
          decimals={unitDecimals(costPrice, decimals)}
          symbol={unit ? `${symbol} / ${unit}` : symbol}
        />
      ) : (
        <Text size={12} tone={c.warn}>
          بدون تكلفة
        </Text>
      )}
    </ResultRow>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  grows: { flex: 1 },
})
