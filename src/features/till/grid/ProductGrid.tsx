/** What the till sells: a search that also takes a barcode reader's codes, and a tile for each product. */

import { memo, type ReactNode, type Ref, useMemo, useState } from 'react'
import { ScrollView, StyleSheet, type TextInput, View } from 'react-native'
import type { Product } from '@/core/catalogue/product'
import { cheapestVariant, tillStyleItems } from '@/core/catalogue/styleStock'
import { type ProductStyle, styleOfTile } from '@/core/catalogue/styles'
import type { Category } from '@/core/expenses/category'
import { byId, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { productKeys } from '@/core/sales/search'
import { isolate } from '@/core/values/arabicText'
import { looksLikeBarcode } from '@/core/values/typedNumbers'
import { usePricer } from '@/store/views/prices'
import { IconButton } from '@/ui/controls/IconButton'
import { MOST_ON_A_TRACK, Segmented } from '@/ui/controls/Segmented'
import { SearchField } from '@/ui/forms/SearchField'
import { useRestedText } from '@/ui/forms/useRestedText'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { DISMISSED_BY } from '@/ui/keyboard/dismissedBy'
import { LEAVES_FOCUS } from '@/ui/keyboard/leavesFocus'
import { EmptyState } from '@/ui/page/EmptyState'
import { TourAnchor } from '@/ui/page/tourSlots'
import { useRowsInReach } from '@/ui/pickers/useRowsInReach'
import { usePrepared } from '@/ui/pickers/useSearch'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import {
  categoryColour,
  type GridTab,
  gridCategories,
  gridProducts,
  MOST_PRODUCTS,
  TILE_GAP,
  type TileSize,
  tileRoom,
  topSellers,
} from './gridProducts'
import { FreeTile, Tile } from './Tile'

/**
 * ProductGrid takes these props as its own and spreads them into SearchBox, so the text and the
 * focus stay under the control of the parent.
 */
type SearchBoxProps = {
  query: string
  /** Also called with the empty text by the button that clears the box. */
  onQuery: (text: string) => void
  /** The reader's Enter, or the keyboard's go key. */
  onSubmit: () => void
  onCamera: () => void
  boxRef?: Ref<TextInput>
  onBoxFocus?: () => void
  onBoxBlur?: () => void
}

/**
 * The handlers onPick and onHold go to the memoised tiles unchanged. A parent that makes them anew
 * at each render has every tile drawn again.
 */
type ProductGridProps = SearchBoxProps & {
  /** The room that there is for the grid. */
  width: number
  /** In the till's own order, which is that of the search's results. */
  products: readonly Product[]
  /** Each has one tile for all of its sizes and colours. */
  productStyles?: Rows<ProductStyle>
  categories: readonly Category[]
  tiles: TileSize
  decimals: number
  /**
   * Stands beside the price on tiles that have no unit to name.
   */
  symbol: string
  /** The product that was just added. */
  flashId: RecordId | null
  /** The dishes that are sold out for today. */
  soldOut?: ReadonlySet<RecordId>
  /** Scrolls away above the tiles. */
  header?: ReactNode
  /** Room below the tiles, for what lies over them. */
  bottomPad: number
  onPick: (product: Product) => void
  onHold?: (product: Product) => void
  /** Sells something that is not in the catalogue. */
  onFree?: () => void
  /**
   * The action of the empty state, which shows when there are no products at all, not when a
   * search finds none.
   */
  onAddProduct?: () => void
}

/**
 * Products are folded into one tile for each style, then narrowed by the tab or the search, then
 * cut to the rows in reach of the scroll. The search must look through the unfolded products,
 * while the tabs work on the folded ones.
 */
export function ProductGrid(props: ProductGridProps) {
  const { width, products, productStyles, categories, query, tiles, decimals, symbol, flashId, soldOut } =
    props
  const { header, bottomPad, onPick, onHold, onFree, onAddProduct } = props
  const pricer = usePricer()
  // Kept here and not in Tabs, which is unmounted during a search. That is why the chosen tab
  // comes back once the box is empty.
  const [tab, setTab] = useState<GridTab>('top')
  // Lags behind query while someone types. The box shows query at once, but the list, the hint and
  // the choice between hint and tabs all follow this text. It is trimmed first, so blanks alone
  // start no search.
  const typed = useRestedText(query.trim())
  const offered = useMemo(() => tillStyleItems(products, productStyles), [products, productStyles])
  const inPlace = useSteadyTopSellers(offered)
  // A size is found by its own name or code, which its style's tile does not carry.
  const found = useMemo(() => (typed ? gridProducts(products, 'all', typed) : products), [products, typed])
  // A search covers all categories whatever the tab is, and its hits are folded only now: two
  // sizes of one dress that both match give one tile. Without a search, the top tab takes the
  // steady order and the others filter the folded items.
  const listed = useMemo(() => {
    if (typed) return tillStyleItems(found, productStyles)
    return tab === 'top' ? inPlace : gridProducts(offered, tab, '')
  }, [found, productStyles, offered, tab, typed, inPlace])
  const priceToday = (product: Product) => pricer(product).price
  // A style's tile shows the lowest price of today among its sizes in found. Without a search that
  // is every product. During one it is the matches, so with sizes at 25 and 20 a search that hits
  // only the first shows 25.
  const tilePrice = (tile: Product) => {
    const style = styleOfTile(tile.id, productStyles)
    return style ? cheapestVariant(style, found, priceToday) : priceToday(tile)
  }
  // flashId may be a size whose id no tile carries, since a style's tile has the id of one size
  // only. Comparing styles lets the tile flash whichever size was added.
  const flashStyle = flashId && styleOfTile(flashId, productStyles)
  const isFlashing = ({ id }: Product) =>
    id === flashId || (!!flashStyle && styleOfTile(id, productStyles) === flashStyle)
  usePrepared(products, productKeys)

  const room = tileRoom(width, tiles)
  // The hook gets one height per product, so the height of a row is shared among its columns. A
  // row of 100 with its gap in 4 columns counts as 25 for each product, and 40 products make 1000.
  const [inReach, scroll] = useRowsInReach(listed, (room.height + TILE_GAP) / room.columns)
  // Counts the offered items, not the listed ones, to know whether there are more than the grid
  // shows. The note waits until the last listed tile is drawn, as it would otherwise stand in the
  // middle of the list.
  const isCutOff = !typed && tab === 'all' && offered.length > MOST_PRODUCTS

  return (
    <View style={styles.grid}>
      <SearchBox {...props} />
      {typed ? (
        <FoundHint count={listed.length} query={typed} />
      ) : (
        <Tabs products={products} categories={categories} tab={tab} onChange={setTab} />
      )}
      <ScrollView
        {...scroll}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode={DISMISSED_BY}
        contentContainerStyle={{ paddingBottom: bottomPad }}
      >
        {header}
        <TourAnchor id="pos.grid" {...LEAVES_FOCUS} style={styles.tiles}>
          {onFree && <FreeTile width={room.width} height={room.height} onPress={onFree} />}
          {inReach.map((product) => (
            <Tile
              key={product.id}
              product={product}
              price={tilePrice(product)}
              hue={product.categoryId && categoryColour(product.categoryId)}
              flash={isFlashing(product)}
              decimals={decimals}
              symbol={symbol}
              large={tiles === 'large'}
              width={room.width}
              height={room.height}
              soldOut={soldOut?.has(product.id) ?? false}
              onPick={onPick}
              onHold={onHold}
            />
          ))}
        </TourAnchor>
        {isCutOff && inReach.length === listed.length && <CutOffNote />}
        {products.length === 0 && (
          <EmptyState
            title="لا أصناف في الدفتر بعد"
            body="بِع بـ«صنف حر» بسعره، أو أضف أصنافك وباركوداتها من «الأصناف والمخزون» لتظهر هنا وتُمسح."
            action="إضافة صنف"
            onAction={onAddProduct}
          />
        )}
      </ScrollView>
    </View>
  )
}

/** In the order in which they were first drawn. Each sale counts, and the tiles would change places under the thumb. */
function useSteadyTopSellers(products: readonly Product[]): readonly Product[] {
  // Holds the products as they were when the order was taken. Later sales change the records in
  // products but not this copy.
  const [first, setFirst] = useState(products)
  // A changed count means that the order is taken anew. Setting state during a render is allowed
  // because the lengths agree on the next pass, which ends the loop.
  if (first.length !== products.length) setFirst(products)
  // The order comes from the kept copy and the records from the current list, so a new stock or
  // price shows on its tile without moving it.
  return useMemo(() => recordsInOrder(topSellers(first), products), [first, products])
}

/**
 * An id that is no longer among the products yields an empty list, which flatMap drops, so no gap
 * or undefined reaches the tiles.
 */
const recordsInOrder = (order: readonly Product[], products: readonly Product[]) =>
  order.flatMap(({ id }) => byId(products).get(id) ?? [])

function SearchBox(props: SearchBoxProps) {
  const { query, onQuery, onSubmit, onCamera, boxRef, onBoxFocus, onBoxBlur } = props
  const { c } = useTheme()
  // The barcode icon at the end of the field shows only while the box is empty. It tests the text
  // as typed, so even a single blank hides it.
  return (
    <TourAnchor id="pos.search" style={styles.search}>
      <View style={styles.field}>
        <SearchField
          ref={boxRef}
          placeholder="امسح الباركود أو ابحث"
          aria-label="ابحث باسم الصنف أو الاسم العلمي أو امسح الباركود"
          clearLabel="امسح البحث"
          autoCorrect={false}
          autoCapitalize="none"
          spellCheck={false}
          returnKeyType="go"
          // The next code is typed into the same box.
          submitBehavior="submit"
          value={query}
          onChangeText={onQuery}
          onSubmitEditing={onSubmit}
          onFocus={onBoxFocus}
          onBlur={onBoxBlur}
          end={!query && <FlatIcon name="barcode" color={c.muted} />}
        />
      </View>
      <IconButton label="امسح بالكاميرا" onPress={onCamera}>
        <FlatIcon name="camera" color={c.ink} />
      </IconButton>
    </TourAnchor>
  )
}

type TabsProps = Pick<ProductGridProps, 'products' | 'categories'> & {
  tab: GridTab
  onChange: (tab: GridTab) => void
}

/**
 * Memoised, so that a flash or a new price does not rebuild the tabs. This holds as long as
 * products and categories stay the same arrays; onChange is a state setter and never changes.
 */
const Tabs = memo(({ products, categories, tab, onChange }: TabsProps) => {
  // The ids of the categories share one set of values with 'top' and 'all', and the chosen value
  // goes straight to gridProducts as its tab.
  const options = useMemo(
    () => [
      { value: 'top', label: 'الأكثر بيعًا' },
      { value: 'all', label: 'الكل' },
      ...gridCategories(products, categories).map(({ id, name }) => ({ value: id, label: name })),
    ],
    [products, categories],
  )
  // The padding is for options few enough to sit on one track. Above that number the style is
  // false, which React Native ignores.
  return (
    <View style={options.length <= MOST_ON_A_TRACK && styles.track}>
      <Segmented options={options} value={tab} onChange={onChange} />
    </View>
  )
})

/**
 * The count is that of the tiles, so several sizes of one style count once. The words about the
 * Enter key are left out for a query that looks like a barcode. Isolating the query keeps its
 * direction from disturbing the sentence around it.
 */
function FoundHint({ count, query }: { count: number; query: string }) {
  return (
    <Muted role="status" numberOfLines={1} style={styles.hint}>
      {count > 0 ? (
        <>
          <Num size={13}>{count}</Num>
          {` نتيجة لـ«${isolate(query)}».${looksLikeBarcode(query) ? '' : ' زر الإدخال يضيف الأولى.'}`}
        </>
      ) : (
        'لا صنف بهذا الاسم أو الرمز.'
      )}
    </Muted>
  )
}

/**
 * Names the limit itself and not the number of products left out.
 */
function CutOffNote() {
  return (
    <Muted align="center" style={styles.note}>
      {'تظهر أول '}
      <Num size={13}>{MOST_PRODUCTS}</Num>
      {' صنفًا. اكتب في البحث لتجد الباقي.'}
    </Muted>
  )
}

const styles = StyleSheet.create({
  grid: { flex: 1 },
  search: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 12, paddingVertical: 8 },
  field: { flex: 1 },
  track: { paddingHorizontal: 12 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: TILE_GAP, padding: 12 },
  hint: { paddingHorizontal: 16, paddingVertical: 12 },
  note: { paddingHorizontal: 16, paddingBottom: 16 },
})
