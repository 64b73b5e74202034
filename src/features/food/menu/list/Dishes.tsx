/*
 * Shows the searchable list of dishes under their categories. The query belongs to the parent;
 * useMenuItems joins it with the books and has menuItems build one flat list of heads and dishes.
 * Each category is drawn as a panel cut into slices, one slice to a list row: the head opens it
 * and the dish marked `isLast` closes it. Pressing a dish opens its page by product id.
 */
import { router } from 'expo-router'
import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'

import { productKeys } from '@/core/sales/search'
import { useCurrentDay } from '@/store/views/currentDay'
import { useCategories, useMenu, useModifierGroups, useProducts } from '@/store/views/lists'
import { useStations } from '@/store/views/settings'
import { SearchField } from '@/ui/forms/SearchField'
import { EmptyState } from '@/ui/page/EmptyState'
import { PanelHead, PanelSlice } from '@/ui/panels/Panel'
import { usePrepared } from '@/ui/pickers/useSearch'
import { RecordList } from '@/ui/rows/RecordList'
import { DishRow } from './DishRow'
import { type MenuItem, menuItems } from './menuList'

type DishesProps = {
  query: string
  onSearch: (query: string) => void
  /** Absent for whoever may add nothing. */
  onAdd: (() => void) | undefined
}

/** It follows the head of the first category. */
const FIRST_DISH = 1

/**
 * An empty list has two meanings: with a query nothing matched, and without one there is nothing
 * for sale yet, so just the second case offers to add a product.
 */
export function Dishes({ query, onSearch, onAdd }: DishesProps) {
  const items = useMenuItems(query)
  return (
    <RecordList
      rows={items}
      keyOf={keyOf}
      kindOf={({ kind }) => kind}
      amountOf={priceOf}
      question={query}
      tourId="menu.items"
      firstRow={FIRST_DISH}
      head={
        <View style={styles.search}>
          <SearchField placeholder="ابحث في المنيو" value={query} onChangeText={onSearch} />
        </View>
      }
      empty={query.trim() ? <EmptyState icon="zoom" title="لا صنف بهذا الاسم" /> : <NoDishes onAdd={onAdd} />}
    >
      {(item) =>
        item.kind === 'category' ? (
          <PanelSlice first>
            <PanelHead title={item.name} count={item.count} />
          </PanelSlice>
        ) : (
          <View style={item.isLast && styles.last}>
            <PanelSlice last={item.isLast}>
              <DishRow dish={item.dish} onPress={() => openDish(item.dish.product.id)} />
            </PanelSlice>
          </View>
        )
      }
    </RecordList>
  )
}

/** Absent while anything that they tell of is loading. */
function useMenuItems(query: string): MenuItem[] | undefined {
  const products = useProducts()
  const menu = useMenu()
  const groups = useModifierGroups()
  const categories = useCategories('product')
  const stations = useStations()
  const today = useCurrentDay()
  usePrepared(products, productKeys)
  // The day is among the dependencies, so that the sold-out tags are worked out anew when it
  // changes.
  return useMemo(() => {
    // Waits for all four lists. Without the categories, for one, every dish would briefly stand
    // under the head for no category.
    if (!products || !menu || !groups || !categories) return undefined
    return menuItems({ products, menu, groups, categories, stations, today }, query)
  }, [products, menu, groups, categories, stations, today, query])
}

/**
 * Heads and dishes share one list, so the prefix keeps the id of a category apart from that of a
 * product.
 */
const keyOf = (item: MenuItem) => (item.kind === 'category' ? `category ${item.id}` : item.dish.product.id)

/**
 * A head has no price, so it gives undefined.
 */
const priceOf = (item: MenuItem) => (item.kind === 'dish' ? item.dish.price : undefined)

const openDish = (id: string) => router.push({ pathname: '/menu/[id]', params: { id } })

/**
 * `onAdd` is handed on as it came, also when it is undefined for someone who may add nothing.
 */
function NoDishes({ onAdd }: Pick<DishesProps, 'onAdd'>) {
  return (
    <EmptyState
      icon="notebook"
      title="لا أصناف للبيع بعد"
      body="أضف أصنافك بأسعارها، ثم رتّب هنا أحجامها وإضافاتها."
      action="أضف صنفًا"
      onAction={onAdd}
    />
  )
}

/**
 * The space of `last` lies outside the panel's closing slice, so it parts one category from the
 * next.
 */
const styles = StyleSheet.create({
  search: { paddingHorizontal: 16, paddingBottom: 12 },
  last: { paddingBottom: 12 },
})
