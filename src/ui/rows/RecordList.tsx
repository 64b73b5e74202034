import { FlashList, type FlashListRef, useFlashListContext } from '@shopify/flash-list'
import { type ReactElement, type Ref, useEffect, useImperativeHandle, useMemo, useRef } from 'react'
import { Platform, StyleSheet, View, type ViewProps } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import type { Rows } from '@/core/records/lists'
import type { MoneyAmount } from '@/core/values/money'
import { DISMISSED_BY } from '@/ui/keyboard/dismissedBy'
import { FormScroll } from '@/ui/keyboard/FormScroll'
import { useDockRoom } from '@/ui/page/dock'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { TourAnchor } from '@/ui/page/tourSlots'
import { MoneyColumnContext, useMoneyColumn } from '@/ui/text/MoneyColumn'
import { closeSwipes } from './openRow'
import { SELECTION_BAR_ROOM } from './SelectionBar'
import type { SelectionState } from './useSelection'

export type ListHandle = { readonly scrollToTop: () => void }

export type RecordListProps<Row> = {
  /** Absent while they load. */
  rows: Rows<Row>
  keyOf: (row: Row) => string
  /** A row that has left the screen is drawn anew as another of its kind. */
  kindOf?: (row: Row) => string
  /** Draws one row. Given afresh, it draws all that are on screen again. */
  children: (row: Row, place: number) => ReactElement
  /** The amount at the end of a row: the list writes them as one column. A function of its own, as `dayOf` is. */
  amountOf?: (row: Row) => MoneyAmount | undefined
  /** Stands over the rows, as wide as the page, and scrolls away with them. */
  head?: ReactElement | null
  foot?: ReactElement | null
  /** In place of the rows: while they load, and when there are none. */
  loading?: ReactElement
  empty: ReactElement | null
  /** The same as the rows' own. The list then keeps its last row clear of the bar. */
  selection?: SelectionState
  /** The tab bar lies over its foot. */
  aboveTabs?: boolean
  /** Its head or foot has fields, of which the focused one stays clear of the keyboard. */
  hasFields?: boolean
  /** What was asked of the list. The answer to another question is read from its beginning. */
  question?: string
  /** Where a tour points at the first row. */
  tourId?: string
  /** The place of that row, where something else comes before it. */
  firstRow?: number
  ref?: Ref<ListHandle>
}

/** The scrolling part of a page that lists records. Only the rows on screen are mounted. */
export function RecordList<Row>(props: RecordListProps<Row>) {
  const { rows, keyOf, kindOf, children: draw, head, foot, empty, tourId, firstRow = 0, question } = props
  const { loading = <LoadingCard /> } = props
  const dockRoom = useDockRoom()
  const { bottom } = useSafeAreaInsets()
  const footRoom = props.aboveTabs ? dockRoom : bottom + LAST_ROW_GAP
  const barRoom = props.selection?.active ? SELECTION_BAR_ROOM : 0

  const { amountOf } = props
  const write = useMoneyColumn(useMemo(() => amountOf && rows?.map(amountOf), [rows, amountOf]))

  const list = useRef<FlashListRef<Row>>(null)
  useImperativeHandle(props.ref, () => ({ scrollToTop: () => list.current?.scrollToTop() }), [])
  useEffect(() => {
    if (barRoom > 0 && list.current) showRows(list.current, footRoom + barRoom)
  }, [barRoom, footRoom])

  const asked = useRef(question)
  useEffect(() => {
    if (asked.current !== question) list.current?.scrollToTop()
    asked.current = question
  }, [question])

  return (
    <FlashList
      ref={list}
      data={rows}
      keyExtractor={keyOf}
      getItemType={kindOf}
      renderItem={({ item, index }) => (
        <View style={styles.inset}>
          <MoneyColumnContext value={write}>{draw(item, index)}</MoneyColumnContext>
          {/* Over the row and not around it: a recycled row keeps its views when it becomes the first. */}
          {tourId !== undefined && index === firstRow && (
            <TourAnchor id={tourId} style={[StyleSheet.absoluteFill, styles.anchor]} />
          )}
        </View>
      )}
      CellRendererComponent={Cell}
      ListHeaderComponent={head}
      ListFooterComponent={foot}
      ListEmptyComponent={<View style={styles.inset}>{rows ? empty : loading}</View>}
      renderScrollComponent={props.hasFields ? FormScroll : undefined}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode={props.hasFields ? 'none' : DISMISSED_BY}
      overrideProps={A_SCREENFUL_AT_ONCE}
      onScrollBeginDrag={closeSwipes}
      // A browser does not tell when a scroll begins.
      onScroll={Platform.OS === 'web' ? closeSwipes : undefined}
      // Holding on to a row would scroll the page whenever a filter or a new record changes what stands above it.
      maintainVisibleContentPosition={STAYS_WHERE_IT_IS}
      contentContainerStyle={{ paddingBottom: footRoom + barRoom }}
    />
  )
}

type CellProps = ViewProps & { index: number; ref?: Ref<View> }

/** A row's new size is told a moment later. By then the list may be shorter, and would throw at a place it no longer has. */
function Cell({ index, onLayout, ...cell }: CellProps) {
  const list = useFlashListContext()
  return (
    <View
      {...cell}
      onLayout={(event) => {
        if (list?.getRef()?.getLayout(index)) onLayout?.(event)
      }}
    />
  )
}

/** Two rows of any list. */
const ROWS_TO_SEE = 140

/** On a small phone a page's head and the selection bar leave no row between them: then the head makes way. */
function showRows<Row>(list: FlashListRef<Row>, covered: number): void {
  const firstRow = list.getFirstItemOffset()
  const room = list.getWindowSize().height - covered
  if (firstRow - list.getAbsoluteLastScrollOffset() > room - ROWS_TO_SEE)
    list.scrollToOffset({ offset: firstRow, animated: true })
}

const STAYS_WHERE_IT_IS = { disabled: true }

/** The list would begin with two rows, and lay out the whole page anew for every two or four more. */
const A_SCREENFUL_AT_ONCE = { initialDrawBatchSize: 12 }

const INSET = 16
const LAST_ROW_GAP = 24

const styles = StyleSheet.create({
  inset: { paddingHorizontal: INSET },
  anchor: { marginHorizontal: INSET, pointerEvents: 'none' },
})
