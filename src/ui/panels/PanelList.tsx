import { StyleSheet, View } from 'react-native'

import { TourAnchor } from '@/ui/page/tourSlots'
import { RecordList, type RecordListProps } from '@/ui/rows/RecordList'
import { PanelHead, type PanelHeadProps, PanelSlice, Quiet } from './Panel'

type PanelListProps<Row> = Omit<RecordListProps<Row>, 'kindOf' | 'firstRow' | 'loading'> & {
  /** The panel's own head line, which also stands over an empty list. It counts the rows unless told otherwise. */
  panel?: PanelHeadProps
  /** Where a tour points at that head line. */
  headTourId?: string
}

/** A page's one long panel: a head, and a row for each record. The rows are `PanelRow`s or look like them. */
export function PanelList<Row>(props: PanelListProps<Row>) {
  const { panel, headTourId, head, empty, children, ...list } = props
  const { rows } = list
  const lastPlace = (rows?.length ?? 0) - 1
  if (!panel) {
    return (
      <RecordList {...list} head={head} empty={empty}>
        {(row, place) => (
          <PanelSlice first={place === 0} last={place === lastPlace}>
            {children(row, place)}
          </PanelSlice>
        )}
      </RecordList>
    )
  }
  const panelHead = <PanelHead count={rows?.length} {...panel} />
  return (
    <RecordList
      {...list}
      head={
        <>
          {head}
          <View style={styles.inset}>
            <PanelSlice first>
              {headTourId ? <TourAnchor id={headTourId}>{panelHead}</TourAnchor> : panelHead}
            </PanelSlice>
          </View>
        </>
      }
      loading={
        <PanelSlice last>
          <Quiet>جارٍ التحميل…</Quiet>
        </PanelSlice>
      }
      empty={<PanelSlice last>{empty}</PanelSlice>}
    >
      {(row, place) => <PanelSlice last={place === lastPlace}>{children(row, place)}</PanelSlice>}
    </RecordList>
  )
}

const styles = StyleSheet.create({ inset: { paddingHorizontal: 16 } })
