/*
 * Lays out the delivery board and owns its search text and the switch for ended orders. Rows and
 * holdings are split into waiting, carried and ended parts, which go into two columns on a wide
 * page and into one list on a narrow one. A search replaces both layouts with a single list of
 * matches. The same actions object serves the lists and supplies the sheets drawn at the end of
 * the page.
 */
import { router } from 'expo-router'
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { DriverHolding } from '@/core/food/handover'
import type { IsoDay } from '@/core/values/days'
import { useCapabilities } from '@/store/team/capabilities'
import type { DeliveryRow } from '@/store/views/food'
import { useViewAs } from '@/store/writes/viewAs'
import { SearchField } from '@/ui/forms/SearchField'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { usePageWidth, useWidePage } from '@/ui/page/usePageWidth'
import { MoreMenu } from '@/ui/rows/menu'
import type { MenuChoice } from '@/ui/rows/rowRecord'
import { BoardList } from './BoardList'
import { boardParts, foundOrders } from './boardItems'
import { useBoardActions } from './useBoardActions'

type BoardPageProps = {
  rows: readonly DeliveryRow[]
  holdings: readonly DriverHolding[]
  today: IsoDay
}

export const BOARD_TITLE = 'التوصيل'

/** From here on the drivers stand beside the orders that wait. */
const ROOM_FOR_BOTH = 720

/**
 * Shared by the menu and the empty board, so both lead to the same place for taking an order.
 */
const openTill = () => router.push('/pos')

export function BoardPage({ rows, holdings, today }: BoardPageProps) {
  useWidePage()
  // The width of the page decides, and 720 itself already counts as wide.
  const isWide = usePageWidth() >= ROOM_FOR_BOTH
  const mayWrite = useViewAs() === null
  // The hook is called on each render, even while viewing as someone else, because hooks must not
  // be conditional. Withholding the actions happens further down, where the list props are put
  // together.
  const actions = useBoardActions(holdings)
  const [query, setQuery] = useState('')
  const [showsEnded, setShowsEnded] = useState(false)
  // The switch for ended orders is an input of the split, so flipping it rebuilds the parts and
  // must stay among the dependencies.
  const parts = useMemo(
    () => boardParts(rows, holdings, today, showsEnded),
    [rows, holdings, today, showsEnded],
  )
  // Undefined means that no search is on, while an empty result means that nothing matched. The
  // layout relies on the difference: a query of spaces shows the normal board, an unmatched one
  // shows the empty note for searches.
  const found = useMemo(() => (query.trim() ? foundOrders(rows, query) : undefined), [rows, query])
  const { waiting, carried, ended } = parts
  // Props common to every list on the page. Leaving actions undefined is what turns the board
  // read-only.
  const list = {
    actions: mayWrite ? actions : undefined,
    ended: { isOpen: showsEnded, onFlip: () => setShowsEnded(!showsEnded) },
  }

  return (
    <Screen>
      <PageHeader back title={BOARD_TITLE} action={<BoardMenu />} />
      <View style={styles.search}>
        <SearchField placeholder="رقم الطلب أو الزبون أو هاتفه" value={query} onChangeText={setQuery} />
      </View>
      {found && (
        <BoardList {...list} items={found} empty={<EmptyState icon="zoom" title="لا طلب بهذا الوصف" />} />
      )}
      {!found && isWide && (
        <View style={styles.columns}>
          <View style={styles.column}>
            <BoardList {...list} items={waiting} empty={<EmptyState icon="tick" title="لا طلب ينتظر" />} />
          </View>
          <View style={styles.column}>
            <BoardList
              {...list}
              items={[...carried, ...ended]}
              empty={<EmptyState title="لا طلب مع السائقين" />}
            />
          </View>
        </View>
      )}
      {!found && !isWide && (
        <BoardList {...list} items={[...carried, ...waiting, ...ended]} empty={<NoOrders />} />
      )}
      {actions.sheets}
    </Screen>
  )
}

function BoardMenu() {
  const { manageSettings } = useCapabilities()
  const items: MenuChoice[] = [
    {
      key: 'till',
      icon: 'cart-large-2',
      label: 'طلب جديد',
      detail: 'من نقطة البيع، واختر «توصيل»',
      onPress: openTill,
    },
  ]
  // The settings entry appears only with the right to manage settings; a new order is on offer to
  // everyone who sees the board.
  if (manageSettings) {
    items.push({
      key: 'settings',
      icon: 'settings',
      label: 'المناطق والسائقون والتطبيقات',
      onPress: () => router.push('/settings/delivery'),
    })
  }
  return <MoreMenu items={items} />
}

function NoOrders() {
  return (
    <EmptyState
      icon="map-pin"
      title="لا طلبات توصيل الآن"
      body="خذ الطلب في نقطة البيع واختر «توصيل»، فيظهر هنا وفي المطبخ."
      action="نقطة البيع"
      onAction={openTill}
    />
  )
}

const styles = StyleSheet.create({
  search: { paddingHorizontal: 16, paddingBottom: 10 },
  columns: { flex: 1, flexDirection: 'row' },
  column: { flex: 1 },
})
