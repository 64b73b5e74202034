import { memo, type ReactElement, useMemo } from 'react'
import { StyleSheet, View } from 'react-native'

import { dayHeading, type IsoDay } from '@/core/values/days'
import { useCurrentDay } from '@/store/views/currentDay'
import { RecordList, type RecordListProps } from '@/ui/rows/RecordList'
import { type DayItem, dayItems } from './dayItems'
import { PanelHead, PanelSlice } from './Panel'

type DayPanelsProps<Row> = Omit<RecordListProps<Row>, 'kindOf' | 'firstRow' | 'children'> & {
  /** A function of its own, and not written in place: with another one the days are sorted again. */
  dayOf: (row: Row) => IsoDay
  children: (row: Row) => ReactElement
}

/** It follows the head of the newest day. */
const FIRST_ROW = 1

/** A page's records in a panel for each day, the newest first. */
export function DayPanels<Row>({ rows, keyOf, dayOf, amountOf, children, ...list }: DayPanelsProps<Row>) {
  const items = useMemo(() => rows && dayItems(rows, dayOf), [rows, dayOf])
  const amountOfItem = useMemo(
    () => amountOf && ((item: DayItem<Row>) => (item.kind === 'row' ? amountOf(item.row) : undefined)),
    [amountOf],
  )
  return (
    <RecordList<DayItem<Row>>
      {...list}
      rows={items}
      keyOf={(item) => (item.kind === 'day' ? item.day : keyOf(item.row))}
      kindOf={({ kind }) => kind}
      amountOf={amountOfItem}
      firstRow={FIRST_ROW}
    >
      {(item) =>
        item.kind === 'day' ? (
          <DayHead day={item.day} count={item.count} />
        ) : (
          <View style={item.endsDay && styles.endOfDay}>
            <PanelSlice last={item.endsDay}>{children(item.row)}</PanelSlice>
          </View>
        )
      }
    </RecordList>
  )
}

const DayHead = memo(function DayHead({ day, count }: { day: IsoDay; count: number }) {
  const today = useCurrentDay()
  return (
    <PanelSlice first>
      <PanelHead title={dayHeading(day, today)} count={count} />
    </PanelSlice>
  )
})

const styles = StyleSheet.create({ endOfDay: { paddingBottom: 12 } })
