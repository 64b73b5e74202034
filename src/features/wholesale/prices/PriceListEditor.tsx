/** One price list: its terms, who buys by it, and the price of every product. */
import { useCallback, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { buyerOn, type PriceList, priceListTitle, specialListOf } from '@/core/catalogue/priceLists'
import type { Product } from '@/core/catalogue/product'
import { byId } from '@/core/records/lists'
import { byName } from '@/core/records/names'
import { productKeys, productsFound } from '@/core/sales/search'
import { priceOrigin } from '@/core/wholesale/listPrices'
import { useCustomers, useProducts } from '@/store/views/lists'
import { useCustomerPricing, usePriceLists } from '@/store/views/prices'
import { useSettingsLoaded } from '@/store/views/settings'
import { SearchField } from '@/ui/forms/SearchField'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { StatePage } from '@/ui/page/StatePage'
import { useGrace } from '@/ui/page/useGrace'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { PanelList } from '@/ui/panels/PanelList'
import { usePrepared } from '@/ui/pickers/useSearch'
import { ListHead } from './ListHead'
import { PricedProductRow } from './PricedProductRow'
import { PriceSheet } from './PriceSheet'
import { OF_CUSTOMER } from './priceListPages'

const GONE = {
  icon: 'dollar',
  title: 'هذه القائمة غير موجودة',
  body: 'ربما حُذفت. ارجع إلى «قوائم الأسعار».',
} as const

/** `address` is the id of a list, or names a customer whose list may be still to come. */
export function PriceListEditor({ address }: { address: string }) {
  // The list is undefined while the lists are loading and null when none has this id. The two must
  // stay apart, because only null may end in the words for a missing list.
  const list = useUntilLeft(address, useAddressedList(address))
  const isLoaded = useSettingsLoaded()
  const mayArrive = useGrace()
  // The settings are awaited as well, because PriceFields writes its opening texts once, with the
  // decimals of its first drawing, and would keep them if the setting came later.
  if (list && isLoaded) return <Editor list={list} />
  // A missing list is not announced at once: a list made on another device may still be on its
  // way, so the page waits until the grace is over.
  return <StatePage title="قائمة الأسعار" empty={list === null && !mayArrive ? GONE : undefined} />
}

function useAddressedList(address: string): PriceList | null | undefined {
  const lists = usePriceLists()
  return useMemo(() => {
    if (!lists) return undefined
    // An address without the prefix is a plain list id. With the prefix, whatever follows it is
    // the id of a customer.
    if (!address.startsWith(OF_CUSTOMER)) return byId(lists).get(address) ?? null
    const customerId = address.slice(OF_CUSTOMER.length)
    // His first price makes his list.
    const toCome: PriceList = { id: '', name: 'أسعار خاصة', kind: 'customer', customerId, prices: {} }
    // A stored special list comes before the one to come. Since the lists are a dependency, the
    // stored one takes over as soon as his first price has been saved. Such an address never gives
    // null, so it never ends in the page for a missing list.
    return specialListOf(customerId, lists) ?? toCome
  }, [lists, address])
}

/**
 * Kept outside the component so that PanelList receives the same function at every drawing.
 */
const idOf = ({ id }: Product) => id

/**
 * Draws the products with the price each has on this list. Pressing a row puts its product in
 * `priced`, which opens the one PriceSheet; closing the sheet clears it again.
 */
function Editor({ list }: { list: PriceList }) {
  const products = useProducts()
  const customers = useCustomers()
  const [search, setSearch] = useState('')
  const [priced, setPriced] = useState<Product>()
  // Prices are asked for as a buyer on this list would pay them and not read from `list.prices`,
  // so products without a price of their own show what a sale would take.
  const { priceOf } = useCustomerPricing(buyerOn(list, customers))
  // Changes only when priceOf does, so typing in the search does not by itself hand PanelList a
  // new function.
  const amountOf = useCallback((product: Product) => priceOf(product).price, [priceOf])
  usePrepared(products, productKeys)
  // Stays undefined until the products are there, which keeps loading apart from a search that
  // finds nothing.
  const shown = useMemo(() => products && productsFound(byName(products), search), [products, search])

  // Once something is typed the head is dropped, so the products found stand directly under the
  // search field. A search of spaces only counts as none and keeps the head.
  return (
    <Screen>
      <PageHeader
        title={priceListTitle(list, customers)}
        subtitle={list.kind === 'group' ? 'قائمة أسعار' : 'أسعار خاصة'}
        back
      />
      {/* Over the list and not in it: whoever prices one product after the other has it in reach, and its answer too. */}
      <View style={styles.search}>
        <SearchField placeholder="ابحث عن صنف" selectTextOnFocus value={search} onChangeText={setSearch} />
      </View>
      <PanelList
        rows={shown}
        keyOf={idOf}
        amountOf={amountOf}
        question={search.trim()}
        head={search.trim() ? null : <ListHead list={list} />}
        empty={
          <EmptyState
            title={
              search.trim() ? 'لا يوجد صنف بهذا الاسم.' : 'لا توجد أصناف بعد. أضفها من «الأصناف والمخزون».'
            }
          />
        }
      >
        {(product) => {
          // Asked once for each row, so the price and the words about where it comes from belong
          // to the same answer. The pack prices, by contrast, are only those written on this list.
          const offer = priceOf(product)
          return (
            <PricedProductRow
              product={product}
              price={offer.price}
              origin={priceOrigin(offer, list)}
              packPrices={list.packPrices?.[product.id]}
              onPress={setPriced}
            />
          )
        }}
      </PanelList>
      <PriceSheet list={list} product={priced} onClose={() => setPriced(undefined)} />
    </Screen>
  )
}

const styles = StyleSheet.create({ search: { paddingHorizontal: 16, paddingBottom: 10 } })
