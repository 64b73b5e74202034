/*
 * Builds the head of the products page: title and buttons, notices, stock figures, search and
 * filters. It keeps no filters of its own: the controls show those of the list and send changes
 * back through changeFilters, after which the list and its count come down again as props. What is
 * shown depends on the modules in use, on the user's rights, and on whether anything is counted.
 * The stock figures are taken from the whole catalogue, so filtering leaves them as they are.
 */
import { router } from 'expo-router'
import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'

import { lowStock, negativeStock } from '@/core/reports/stockFigures'
import { gateFor } from '@/core/team/routeGates'
import { NOUNS } from '@/core/values/counted'
import { formatMoney } from '@/core/values/money'
import { formatNumber } from '@/core/values/numbers'
import { StylesPanel } from '@/features/catalogue/styles/StylesPanel'
import { ExpiryNotice } from '@/features/stock/expiry/ExpiryNotice'
import { StockDriftNotice } from '@/features/stock/StockDriftNotice'
import { useCapabilities } from '@/store/team/capabilities'
import { useStockValue } from '@/store/views/products'
import { useHasModule, useSetting } from '@/store/views/settings'
import { HeaderPill } from '@/ui/controls/HeaderPill'
import { IconButton } from '@/ui/controls/IconButton'
import { Segmented } from '@/ui/controls/Segmented'
import { QuietLink } from '@/ui/forms/QuietLink'
import { SearchField } from '@/ui/forms/SearchField'
import { LineIcon } from '@/ui/icons/LineIcon'
import { PageHeader } from '@/ui/page/PageHeader'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Picker } from '@/ui/pickers/Picker'
import type { SelectionState } from '@/ui/rows/useSelection'
import { ScanButton } from '@/ui/scanner/ScanButton'
import { Count } from '@/ui/text/Count'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { DuplicatesNotice } from './DuplicatesNotice'
import { FigureTile } from './FigureTile'
import { SHELF_FILTERS } from './productList'
import type { ProductListState } from './useProductList'

type ProductsHeadProps = {
  /**
   * Its listed products give the count in the title, and its products, before any filter, the
   * figures.
   */
  list: ProductListState
  /** Absent for whoever may do nothing with several at once. */
  selection: SelectionState | undefined
  /**
   * Opens the notice of duplicates, which compares the whole catalogue, so it is not mounted for
   * those who could do nothing about them.
   */
  mayMerge: boolean
  /** Absent for whoever may not add one. */
  onAdd: (() => void) | undefined
}

/** All that stands above the first product, and scrolls away with the list. */
export function ProductsHead({ list, selection, mayMerge, onAdd }: ProductsHeadProps) {
  // changeFilters takes just the fields that change, so picking a category leaves the text and the
  // shelf alone. A scanned code goes in as the text and replaces what was typed.
  const { listed, filters, changeFilters } = list
  // The right to add stands for the right to change: without onAdd the stock notices, the purchase
  // link and the styles are left out too.
  const mayChange = onAdd !== undefined
  const { c } = useTheme()
  const hasExpiry = useHasModule('batches')
  const hasStyles = useHasModule('variants')
  const hasStock = useHasModule('stock')
  // Whoever has changed his trade may still have counted goods.
  const isCounted = hasStock || list.products?.some(({ trackStock }) => trackStock)
  // Expiry is offered as a filter only where batches are kept; the other shelves stay in their
  // order.
  const shelves = SHELF_FILTERS.filter(({ value }) => value !== 'expiring' || hasExpiry)
  return (
    <>
      <PageHeader
        back
        title="الأصناف"
        subtitle={listed ? <Count n={listed.length} of={NOUNS.product} size={14} /> : '…'}
        action={
          <>
            {selection && (
              <HeaderPill
                label={selection.active ? 'تم' : 'تحديد'}
                accessibilityLabel={selection.active ? 'إنهاء التحديد' : 'تحديد أصناف'}
                onPress={selection.active ? selection.clear : selection.enter}
              />
            )}
            {onAdd && (
              <TourAnchor id="products.new">
                <IconButton label="إضافة صنف" onPress={onAdd}>
                  <LineIcon name="plus" size={20} color={c.inkSoft} />
                </IconButton>
              </TourAnchor>
            )}
          </>
        }
      />
      <View style={styles.blocks}>
        {mayChange && <StockDriftNotice />}
        {mayMerge && <DuplicatesNotice />}
        {mayChange && <ExpiryNotice />}
        {mayChange && <NewPurchase />}
        {isCounted && <StockFigures products={list.products} />}
        {mayChange && hasStyles && <StylesPanel products={list.products} />}
        <TourAnchor id="products.search">
          <SearchField
            placeholder="ابحث بالاسم أو الباركود أو الرمز"
            value={filters.text}
            onChangeText={(text) => changeFilters({ text })}
            end={<ScanButton inField onCode={(text) => changeFilters({ text })} />}
          />
        </TourAnchor>
        {isCounted && (
          <Segmented options={shelves} value={filters.shelf} onChange={(shelf) => changeFilters({ shelf })} />
        )}
        {list.categoryOptions && (
          <Picker
            title="التصنيف"
            flow={false}
            value={filters.categoryId}
            options={list.categoryOptions}
            onChange={(categoryId) => changeFilters({ categoryId })}
          />
        )}
      </View>
    </>
  )
}

/** For whoever writes bills, and may not open the page that lists them and offers a new one. */
function NewPurchase() {
  // The capabilities are read here and not passed in, since the link follows rules of its own
  // beyond those of the head.
  const can = useCapabilities()
  const isBought = useHasModule('purchases')
  // Three conditions must hold: goods are bought, costs may be seen, and gateFor gives an answer,
  // which is how it tells that the page of bills is barred. Whoever can open that page finds the
  // new bill there and gets no link here.
  if (!isBought || !can.seeCost || !gateFor('/purchases', can)) return null
  return <QuietLink lead="وصلت بضاعة؟" label="فاتورة شراء جديدة" onPress={() => router.push('/purchase')} />
}

/**
 * Sums up the catalogue in two tiles, or three for those who may see costs, as the value of the
 * stock would give these away.
 */
function StockFigures({ products }: { products: ProductListState['products'] }) {
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  // Zero stands in while there is no value yet. As long as the products are not loaded either,
  // write puts dots in its place.
  const value = useStockValue() ?? 0
  // Both counts go through all the products, so they are taken again when the products change and
  // not at each render, such as after a letter typed in the search.
  const figures = useMemo(
    () => ({
      low: lowStock(products).length,
      negative: negativeStock(products).items.length,
    }),
    [products],
  )
  // Without this, a catalogue still loading would claim that nothing is low or negative.
  const write = (figure: string) => (products ? figure : '…')
  return (
    <TourAnchor id="products.tiles" style={styles.tiles}>
      {seeCost && <FigureTile label={`المخزون (${symbol})`} value={write(formatMoney(value, decimals))} />}
      <FigureTile
        label="ناقصة"
        value={write(formatNumber(figures.low))}
        tone={figures.low > 0 ? c.warn : undefined}
      />
      <FigureTile
        label="بالسالب"
        value={write(formatNumber(figures.negative))}
        tone={figures.negative > 0 ? c.debt : undefined}
      />
    </TourAnchor>
  )
}

/**
 * The row direction is what lets the tiles divide the width, whether there are two or three.
 */
const styles = StyleSheet.create({
  blocks: { gap: 12, paddingHorizontal: 16, paddingBottom: 12 },
  tiles: { flexDirection: 'row', gap: 8 },
})
