/*
 * Lets the cashier choose what the customer takes for the piece he brings back. The catalogue is
 * narrowed to what may be taken, then by the search to a few matches, and each match is turned
 * into one or two offers with prices. A press, a scanned code or a pick among the variants of a
 * style all end in `take`, which either sets the choice at once or first opens the dish sheet. The
 * choice then feeds the review at the foot, which settles the money.
 */
import { useCallback, useMemo, useState } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'

import { type TakenGoods, takenProblem } from '@/books/till/exchangeAtTill'
import { asksChoice, menuIndex, tillItems } from '@/core/catalogue/menu'
import { lineQtyText, packedName, packOf } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { styleOfTile } from '@/core/catalogue/styles'
import { underNameNow } from '@/core/parties/nameNow'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { bestMatches, productBegins } from '@/core/sales/search'
import { unitNumbers } from '@/core/stock/serials'
import { resolveScan } from '@/core/till/resolveScan'
import { formatMoney } from '@/core/values/money'
import { productMeant } from '@/features/catalogue/picker/basket'
import { DishSheet } from '@/features/till/dishes/DishSheet'
import { SheetBody } from '@/features/till/SheetBody'
import { feedback } from '@/features/till/screen/putting'
import { VariantPicker } from '@/features/till/variants/VariantPicker'
import { useCustomers } from '@/store/views/lists'
import { useTillPricing } from '@/store/views/tillPricing'
import { SearchField } from '@/ui/forms/SearchField'
import { TextLink } from '@/ui/forms/TextLink'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { ExchangeSources, SoldPiece, TillExchange } from './ExchangeSheet'
import { saleHead } from './exchangeableSales'
import { PieceRow, PieceRows } from './PieceRow'
import { Review } from './Review'

type PieceTakenProps = ExchangeSources & {
  id: RecordId
  piece: SoldPiece
  onChangePiece: () => void
  onConfirm: (exchange: TillExchange) => Promise<unknown>
}

/**
 * Counts products and not rows: where a bottle comes back, six products can fill twelve rows.
 */
const MOST_FOUND = 6

/** The second step: what he takes instead. Once that is chosen, the review stands at the foot. */
export function PieceTaken({ id, piece, onChangePiece, onConfirm, ...sources }: PieceTakenProps) {
  const { catalog, styles: productStyles, pricer, decimals, menu, groups } = sources
  // A sold line may name no product. The empty id then stands in for it in the lookups below.
  const { productId = '', name, unit, remaining, pack: packBack } = piece.goods
  const { customerId } = piece.sale
  const { customerName } = underNameNow(piece.sale, useCustomers())
  const { priceFor, dishFor } = useTillPricing()
  const { c } = useTheme()
  // Stays as it is while he searches on, until something else is taken. Going back to the first
  // step drops it, since this component is then unmounted.
  const [taken, setTaken] = useState<TakenGoods>()
  /** About which he is being asked how he wants it. */
  const [dish, setDish] = useState<Product>()
  const [search, setSearch] = useState('')
  const style = styleOfTile(productId, productStyles)
  // The style's own pieces are what is likely meant, until he searches for something else.
  const isSearched = !style || search.trim() !== ''
  // Whether a product must go through the dish sheet before it can be taken. It is kept between
  // renders because `sold` depends on it, and would otherwise be worked out again on every
  // keystroke.
  const asks = useCallback(
    ({ id: dishId }: Product) => asksChoice(menuIndex(menu).get(dishId), groups, catalog ?? []),
    [menu, groups, catalog],
  )
  /** A dish that is asked about may be taken for itself: in another size, or with something else on it. */
  const sold = useMemo(() => {
    // With a menu, the dishes it hides and the sizes of other dishes drop out. Without one, the
    // whole catalogue is open.
    const products = menu ? tillItems(catalog, menu, groups) : (catalog ?? NO_ROWS)
    // Another battery of the same kind is another one by its number, and the review says how to sell it.
    const isAnother = ({ id: soldId }: Product) => soldId !== productId || takenProblem(soldId) !== null
    // A dish that is asked about passes whatever its own price, and even if it is the one brought
    // back. The rest need a price above zero and must be another piece.
    return products.filter((product) => (product.salePrice > 0 && isAnother(product)) || asks(product))
  }, [catalog, menu, groups, productId, asks])
  const found = useMemo(() => bestMatches(sold, search, productBegins, MOST_FOUND), [sold, search])
  /** For a bottle he takes a bottle, of whatever is sold in bottles as well, or a single piece. */
  const offered = (product: Product): TakenGoods[] => {
    // Less than one may come back of what was weighed, but he takes a whole one.
    const unitPrice = priceFor(product, customerId)
    // Always exactly one, whatever quantity was sold.
    const single = { productId: product.id, name: product.name, qty: 1, unitPrice }
    // Looks for a pack of the same unit as the one that comes back. Where a single piece comes
    // back there is no unit to look for, and the single piece is the one offer.
    const pack = packOf(product, packBack?.unit)
    if (!pack) return [single]
    const { unit, per } = pack
    // The pack stands first, because `take` falls back on the first offer. For a bottle brought
    // back, this gives a bottle at 20 and then one piece at 3.
    return [{ ...single, unitPrice: priceFor(product, customerId, pack), pack: { unit, per } }, single]
  }
  // The variant picker passes a product alone, and so gets the first offer: a pack for a pack
  // where there is one.
  const take = (product: Product, goods = offered(product)[0]) => {
    Keyboard.dismiss()
    // The goods passed in are set aside for a dish, because its size and options decide the price.
    // The choice already made stands until the dish sheet adds its line.
    if (asks(product)) setDish(product)
    else setTaken(goods)
  }
  /** A reader ends its code with Enter. That of a carton stands for no single piece. */
  const submit = () => {
    // Searches among what may be taken, so a code of the piece that comes back finds nothing,
    // unless it may be taken for itself.
    const { code, hit } = resolveScan(search, { products: sold })
    if (!code) return
    // Without a product behind the code, the text may still mean one of the matches on screen.
    const product = hit && 'product' in hit ? hit.product : productMeant(found, code)
    const carton = hit?.kind === 'pack' ? hit.pack : undefined
    // Both units are undefined for a single piece, which makes them equal. The code of a bottle
    // scanned against a single shirt finds no offer with that unit, and counts as a miss.
    const goods = product && offered(product).find(({ pack }) => pack?.unit === carton?.unit)
    feedback(goods ? 'ok' : 'miss')
    // After a miss the text is cleared if it matched nothing, and otherwise left, so that the
    // matches stay in view.
    if (goods) take(product, goods)
    else if (found.length === 0) setSearch('')
  }
  // A size is marked under the dish it belongs to: the large pizza has no row of its own, so the
  // row of the pizza shows as chosen.
  const takenId = taken?.baseId ?? taken?.productId

  return (
    <>
      <SheetBody
        title="استبدال"
        hint={taken ? 'راجع الفرق ثم أكّد' : 'اختر ما يأخذه بدلًا منها'}
        isShort={taken !== undefined}
        foot={
          taken && (
            <Review
              key={JSON.stringify(taken)}
              {...sources}
              id={id}
              piece={piece}
              taken={taken}
              onConfirm={onConfirm}
            />
          )
        }
      >
        <View style={styles.back}>
          <View style={styles.piece}>
            <Text bold numberOfLines={2}>
              {`يُرجع: ${packedName(name, packBack)}`}
            </Text>
            <Muted size={12.5}>{saleHead({ sale: piece.sale, customerName })}</Muted>
            {unit && !packBack && remaining !== 1 && (
              <Muted>{lineQtyText({ qty: Math.min(1, remaining), unit })}</Muted>
            )}
            {piece.units?.map((unit) => (
              <Num key={unit.id} size={12.5} tone={c.muted}>
                {unitNumbers(unit)}
              </Num>
            ))}
          </View>
          <TextLink label="تغيير" onPress={onChangePiece} />
        </View>
        {style && (
          <VariantPicker
            style={style}
            catalog={catalog}
            pricer={pricer}
            decimals={decimals}
            value={takenId}
            exclude={productId}
            onChange={({ product }) => take(product)}
          />
        )}
        <SearchField
          placeholder={style ? 'أو ابحث عن صنف آخر' : 'ابحث عن الصنف الذي يأخذه'}
          // The next code is typed over the last one.
          selectTextOnFocus
          value={search}
          onChangeText={setSearch}
          submitBehavior="submit"
          onSubmitEditing={submit}
        />
        {search.trim() !== '' && found.length === 0 && (
          <Muted role="status" align="center" style={styles.nothing}>
            لا يوجد صنف آخر للبيع يطابق البحث.
          </Muted>
        )}
        {isSearched && found.length > 0 && (
          <PieceRows>
            {found.map((product, place) =>
              offered(product).map((goods, at) => (
                <PieceRow
                  key={`${product.id} ${goods.pack?.unit}`}
                  name={packedName(product.name, goods.pack)}
                  note={takenProblem(product.id) ? 'يُباع برقمه في فاتورة، لا هنا' : undefined}
                  price={formatMoney(goods.unitPrice, decimals)}
                  divided={place + at > 0}
                  isChosen={product.id === takenId && goods.pack?.unit === taken?.pack?.unit}
                  onPress={() => take(product, goods)}
                />
              )),
            )}
          </PieceRows>
        )}
      </SheetBody>
      <DishSheet
        {...sources}
        isOne
        visible={dish !== undefined}
        round={0}
        base={dish}
        onAdd={(line) => setTaken({ productId: dish?.id ?? '', ...dishFor(line, { customerId }), qty: 1 })}
        onClose={() => setDish(undefined)}
      />
    </>
  )
}

/**
 * The description takes the width that is left, which keeps the link that changes the piece at the
 * edge.
 */
const styles = StyleSheet.create({
  back: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  piece: { flex: 1 },
  nothing: { paddingVertical: 24 },
})
