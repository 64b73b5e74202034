/** A page of several panels that may each grow long: only what is on screen of them is mounted. */
import { isValidElement, type ReactElement, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import { TourAnchor } from '@/ui/page/tourSlots'
import { RecordList, type RecordListProps } from '@/ui/rows/RecordList'
import { PanelHead, type PanelHeadProps, PanelSlice } from './Panel'

type StackedRow = { readonly key: string; readonly draw: () => ReactElement }

export type StackedPanel = {
  readonly key: string
  /** The head line of every panel, or a drawing of its own. */
  readonly head: PanelHeadProps | ReactElement
  readonly rows: readonly StackedRow[]
  /** In place of the rows where there are none. */
  readonly empty?: ReactElement
  /** The rows of panels of one kind are drawn alike. */
  readonly kind?: string
  /** Where a tour points at its head. */
  readonly tourId?: string
}

type Piece = {
  readonly key: string
  readonly kind: string
  readonly first: boolean
  readonly last: boolean
  readonly draw: () => ReactNode
}

function piecesOf({ key, head, rows, empty, kind = key, tourId }: StackedPanel): Piece[] {
  const body = rows.length > 0 ? rows : empty ? [{ key: 'empty', draw: () => empty }] : []
  const drawn = isValidElement(head) ? head : <PanelHead {...(head as PanelHeadProps)} />
  const drawHead = () => (tourId ? <TourAnchor id={tourId}>{drawn}</TourAnchor> : drawn)
  return [
    { key, kind: 'head', first: true, last: body.length === 0, draw: drawHead },
    ...body.map((row, place) => ({
      key: `${key} ${row.key}`,
      kind,
      first: false,
      last: place === body.length - 1,
      draw: row.draw,
    })),
  ]
}

type PanelStackProps = Pick<RecordListProps<Piece>, 'head' | 'foot'> & { panels: readonly StackedPanel[] }

export function PanelStack({ panels, head, foot }: PanelStackProps) {
  return (
    <RecordList
      rows={panels.flatMap(piecesOf)}
      keyOf={({ key }) => key}
      kindOf={({ kind }) => kind}
      head={head}
      foot={foot}
      empty={null}
    >
      {({ first, last, draw }) => (
        <View style={last && styles.end}>
          <PanelSlice first={first} last={last}>
            {draw()}
          </PanelSlice>
        </View>
      )}
    </RecordList>
  )
}

const styles = StyleSheet.create({ end: { paddingBottom: 14 } })
