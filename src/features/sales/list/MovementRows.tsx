/*
 * Draws a flat list of day heads and documents so that it looks like one panel for each day. Every
 * item is its own slice: the head opens the panel, and the document marked `endsDay` closes it.
 * The caller supplies the order and those marks, along with the record of each row and what stands
 * above the list or in place of it.
 */
import { FlashList } from '@shopify/flash-list'
import { memo, type ReactElement, useCallback } from 'react'
import { StyleSheet, View } from 'react-native'

import type { DerivedInvoice } from '@/core/sales/paymentState'
import { dayHeading, type IsoDay } from '@/core/values/days'
import { InvoiceRow } from '@/features/sales/rows/InvoiceRow'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSetting } from '@/store/views/settings'
import { TourAnchor } from '@/ui/page/tourSlots'
import { PanelHead, PanelSlice } from '@/ui/panels/Panel'
import { RECORD_LIST } from '@/ui/rows/recordList'
import type { RowRecord } from '@/ui/rows/rowRecord'
import type { SelectionState } from '@/ui/rows/useSelection'
import type { MovementItem } from './movementList'

type MovementRowsProps = {
  items: readonly MovementItem[]
  recordOf: (invoice: DerivedInvoice) => RowRecord
  selection: SelectionState | undefined
  head: ReactElement
  empty: ReactElement
  /** Kept free under the last row, for what floats there. */
  footRoom: number
}

/** It follows the head of the newest day. */
const FIRST_DOCUMENT = 1

/**
 * Tells the list which rows are alike, so that a day's head is recycled as a head and a document's
 * row as a document's.
 */
const kindOf = ({ kind }: MovementItem) => kind

/** The days as panels, drawn slice by slice, so that only the rows on screen are mounted. */
export function MovementRows({ items, recordOf, selection, head, empty, footRoom }: MovementRowsProps) {
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')

  // Stays the same function until one of its dependencies changes, which spares the mounted rows.
  // A caller that makes a new `recordOf` at each render undoes this.
  const renderItem = useCallback(
    ({ item, index }: { item: MovementItem; index: number }) => {
      if (item.kind === 'day') return <DayHead day={item.day} count={item.count} />
      const { invoice, endsDay } = item
      return (
        <View style={[styles.inset, endsDay && styles.endOfDay]}>
          <PanelSlice last={endsDay}>
            <InvoiceRow
              {...{ invoice, decimals, symbol, selection }}
              record={recordOf(invoice)}
              hideDate
              divided
            />
          </PanelSlice>
          {/* Over the row and not around it: a recycled row keeps its views when it becomes the first. */}
          {index === FIRST_DOCUMENT && (
            <TourAnchor id="invoices.list" style={[StyleSheet.absoluteFill, styles.anchor]} />
          )}
        </View>
      )
    },
    [decimals, symbol, selection, recordOf],
  )

  return (
    <FlashList
      {...RECORD_LIST}
      data={items}
      getItemType={kindOf}
      renderItem={renderItem}
      ListHeaderComponent={head}
      ListEmptyComponent={empty}
      contentContainerStyle={{ paddingBottom: footRoom }}
    />
  )
}

/**
 * Reads the current day itself, so when the day turns the headings are redrawn without a new
 * `renderItem`.
 */
const DayHead = memo(function DayHead({ day, count }: { day: IsoDay; count: number }) {
  const today = useCurrentDay()
  return (
    <View style={styles.inset}>
      <PanelSlice first>
        <PanelHead title={dayHeading(day, today)} count={count} />
      </PanelSlice>
    </View>
  )
})

/**
 * Shared by the rows and the tour's anchor. The anchor fills the whole row, side padding included,
 * so it needs the same margin to match the panel's edges. It lets touches through, or the first
 * document couldn't be pressed.
 */
const INSET = 16

const styles = StyleSheet.create({
  inset: { paddingHorizontal: INSET },
  endOfDay: { paddingBottom: 12 },
  anchor: { marginHorizontal: INSET, pointerEvents: 'none' },
})
