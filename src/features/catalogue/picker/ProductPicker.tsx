import { useCallback, useEffect, useRef, useState } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'

import { type PackSize, productsOfCode } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { productCalled } from '@/core/sales/search'
import { NOUNS } from '@/core/values/counted'
import { useCapabilities } from '@/store/team/capabilities'
import { useProducts } from '@/store/views/lists'
import { Button } from '@/ui/controls/Button'
import type { Measurable } from '@/ui/flow/measure'
import { useChoiceFlow } from '@/ui/flow/useChoiceFlow'
import { haptic } from '@/ui/motion/haptic'
import { SearchResults, SearchSheet, TypedChoice } from '@/ui/pickers/SearchSheet'
import { ScanButton } from '@/ui/scanner/ScanButton'
import { Toggle } from '@/ui/settings/rows'
import { Count } from '@/ui/text/Count'
import { Money } from '@/ui/text/Money'
import { useTheme } from '@/ui/theme/ThemeProvider'
import {
  type Basket,
  basketTotal,
  EMPTY_BASKET,
  type PriceOf,
  picksOf,
  salePriceOf,
  stepped,
  submittedPicks,
} from './basket'
import { ProductRow } from './ProductRow'
import type { ProductPick } from './picks'
import { useProductSearch } from './useProductSearch'

type ProductPickerProps = {
  initialQuery: string
  decimals: number
  symbol: string
  /** What the rows and the basket show; the sale price without it. */
  priceOf?: PriceOf
  /** The pack in which the goods are taken. Without one they are taken in their own unit. */
  packOf?: (product: Product) => PackSize | undefined
  /** Never called with an empty list. The owner removes the sheet, here as in `onClose`. */
  onPick: (picks: readonly ProductPick[]) => void
  onClose: () => void
  /** The typed text may be taken as an item that is not in the catalogue. */
  allowCustom?: boolean
  /** Asked first about a submitted text: true means that the owner took it as a code of its own. */
  onCode?: (text: string) => boolean
  /** Given when the walk of the "next" key opened the sheet: left without a pick, it goes on behind this. */
  past?: Measurable | null
}

/** The sheet in which every editor chooses the items of its lines. It edits no line itself. */
export function ProductPicker(props: ProductPickerProps) {
  const { initialQuery, decimals, symbol, onPick, onClose, allowCustom = true, onCode, past } = props
  const { priceOf = salePriceOf, packOf } = props
  const catalog = useProducts()
  const search = useProductSearch(initialQuery)
  const { typed, found, isUnfiltered } = search
  const [basket, step] = useBasket(typed)
  const choice = useChoiceFlow('page')

  const close = () => {
    onClose()
    if (!past) return
    choice.arm(past, true)
    choice.closed()
  }

  /** Never a code that several goods share: all of them are found by it, and he chooses. */
  const ownerTakes = (code: string) =>
    basket.size === 0 && productsOfCode(catalog, code).length < 2 && onCode?.(code)

  const submit = async () => {
    if (basket.size === 0 && past && !typed) return close()
    if (ownerTakes(typed)) return onClose()
    const picks = submittedPicks(basket, typed, await search.foundNow())
    if (picks) onPick(picks)
    else Keyboard.dismiss()
  }

  const scan = (code: string) => {
    if (ownerTakes(code)) onClose()
    else search.setText(code)
  }

  const offersTyped = allowCustom && typed !== '' && !productCalled(found, typed)
  return (
    <SearchSheet
      title="اختر الصنف"
      placeholder="ابحث بالاسم أو الباركود"
      text={search.text}
      onChangeText={search.setText}
      onSubmit={submit}
      isTyped={basket.size > 0}
      onClose={close}
      end={<ScanButton inField onCode={scan} />}
      footer={
        basket.size > 0 && (
          <BasketBar basket={basket} priceOf={priceOf} decimals={decimals} symbol={symbol} onPick={onPick} />
        )
      }
    >
      <TypedItem
        name={offersTyped ? typed : undefined}
        onPick={(item) => onPick([...picksOf(basket), item])}
      />
      <SearchResults
        rows={found}
        heading={isUnfiltered ? 'الأكثر بيعًا عندك' : undefined}
        empty={isUnfiltered ? `لا توجد أصناف بعد.${allowCustom ? ' اكتب اسمًا لتضيفه.' : ''}` : undefined}
      >
        {(product) => (
          <ProductRow
            product={product}
            price={priceOf(product)}
            packUnit={packOf?.(product)?.unit}
            qty={basket.get(product.id)?.qty}
            decimals={decimals}
            symbol={symbol}
            onStep={step}
          />
        )}
      </SearchResults>
    </SearchSheet>
  )
}

/** While a search is typed the keyboard stays up after a step, so that the next search can follow at once. */
function useBasket(typed: string) {
  const [basket, setBasket] = useState(EMPTY_BASKET)
  // In a ref, so that `step` keeps its identity and the first letter does not draw the old rows again.
  const isSearching = useRef(false)
  useEffect(() => {
    isSearching.current = typed !== ''
  }, [typed])
  const step = useCallback((product: Product, by: number) => {
    haptic.select()
    setBasket((before) => stepped(before, product, by))
    if (!isSearching.current) Keyboard.dismiss()
  }, [])
  return [basket, step] as const
}

/** Stays mounted without a name, so that the switch is remembered while the text changes. */
function TypedItem({ name, onPick }: { name: string | undefined; onPick: (item: ProductPick) => void }) {
  const { manageCatalogue } = useCapabilities()
  const [keeps, setKeeps] = useState(false)
  if (!name) return null
  return (
    <TypedChoice
      name={name}
      hint="صنف خارج القائمة، بسعر تكتبه أنت"
      onPress={() => onPick({ name, qty: 1, toCatalogue: keeps && manageCatalogue })}
    >
      {manageCatalogue && (
        <Toggle
          divided
          label="احفظه في الأصناف"
          hint="حتى تجده جاهزًا بسعره في الفاتورة القادمة."
          value={keeps}
          onChange={setKeeps}
        />
      )}
    </TypedChoice>
  )
}

type BasketBarProps = Pick<ProductPickerProps, 'decimals' | 'symbol' | 'onPick'> & {
  basket: Basket
  priceOf: PriceOf
}

function BasketBar({ basket, priceOf, decimals, symbol, onPick }: BasketBarProps) {
  const { c } = useTheme()
  return (
    <View style={styles.bar}>
      <View style={styles.sum}>
        <Count n={basket.size} of={NOUNS.product} tone={c.inkSoft} />
        <Money value={basketTotal(basket, decimals, priceOf)} decimals={decimals} symbol={symbol} size={18} />
      </View>
      <Button onPress={() => onPick(picksOf(basket))}>أضف إلى الفاتورة</Button>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  sum: { flex: 1 },
})
