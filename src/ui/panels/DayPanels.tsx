import { memo, type PropsWithChildren, type ReactElement, type ReactNode, useMemo } from 'react'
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
  /** At the end of a day's head: what its rows come to. */
  dayFigure?: (rows: readonly Row[]) => ReactNode
}

type DayHeadProps = { day: IsoDay; count: number }

/** It follows the head of the newest day. */
const FIRST_ROW = 1

/** A page's records in a panel for each day, the newest first. */
export function DayPanels<Row>(props: DayPanelsProps<Row>) {
  const { rows, keyOf, dayOf, amountOf, children, dayFigure, ...list } = props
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
          <DayHead day={item.day} count={item.rows.length}>
            {dayFigure?.(item.rows)}
          </DayHead>
        ) : (
          <View style={item.endsDay && styles.endOfDay}>
            <PanelSlice last={item.endsDay}>{children(item.row)}</PanelSlice>
          </View>
        )
      }
    </RecordList>
  )
}

const DayHead = memo(function DayHead({ day, count, children }: PropsWithChildren<DayHeadProps>) {
  const today = useCurrentDay()
  return (
    <PanelSlice first>
      <PanelHead title={dayHeading(day, today)} count={count} end={children} />
    </PanelSlice>
  )
})

const styles = StyleSheet.create({ endOfDay: { paddingBottom: 12 } })
