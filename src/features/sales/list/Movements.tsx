import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { useInvoiceActions } from '@/features/sales/rows/useInvoiceActions'
import { TagSheet } from '@/features/sales/tags/TagSheet'
import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'
import { UndoBar } from '@/ui/notices/UndoBar'
import { useDockRoom } from '@/ui/page/dock'
import { EmptyState } from '@/ui/page/EmptyState'
import { FadeTop } from '@/ui/page/FadeTop'
import { Screen } from '@/ui/page/Screen'
import { type BarAction, SELECTION_BAR_ROOM, SelectionBar } from '@/ui/rows/SelectionBar'
import { type SelectionState, useSelection } from '@/ui/rows/useSelection'
import { Muted } from '@/ui/text/Muted'
import { MovementRows } from './MovementRows'
import { MovementsHead } from './MovementsHead'
import { isFiltering, NO_FILTERS } from './movementList'
import { useHeldDeletion } from './useHeldDeletion'
import { type MovementsState, useMovements } from './useMovements'

/** The business's sales documents, day by day. */
export function Movements() {
  const movements = useMovements()
  const selection = useSelection()
  const deletion = useHeldDeletion(selection.active)
  const [toTag, setToTag] = useState<readonly RecordId[]>(NO_ROWS)
  const recordOf = useInvoiceActions({ onTag: setToTag, onDeleted: deletion.hold })
  const isViewing = useViewAs() !== null
  const isSelecting = selection.active && !isViewing
  const dockRoom = useDockRoom()

  return (
    <Screen>
      <FadeTop>
        <MovementRows
          items={movements.items}
          recordOf={recordOf}
          selection={isViewing ? undefined : selection}
          head={<MovementsHead movements={movements} selection={selection} />}
          empty={<NothingListed movements={movements} />}
          footRoom={dockRoom + (isSelecting ? SELECTION_BAR_ROOM : 0)}
        />
      </FadeTop>
      {deletion.held && (
        <UndoBar
          message={`حُذفت الفاتورة #${deletion.held.invoice.number}`}
          onUndo={deletion.undo}
          onDismiss={deletion.drop}
        />
      )}
      {isSelecting && <SelectedDocumentsBar selection={selection} shown={movements.ids} onTag={setToTag} />}
      <TagSheet invoiceIds={toTag} onClose={() => setToTag(NO_ROWS)} />
    </Screen>
  )
}

function NothingListed({ movements: { isLoading, filters, changeFilters } }: { movements: MovementsState }) {
  const { sell } = useCapabilities()
  const isViewing = useViewAs() !== null
  if (isLoading) {
    return (
      <Muted align="center" style={styles.loading}>
        جارٍ التحميل…
      </Muted>
    )
  }
  if (isFiltering(filters)) {
    return (
      <EmptyState
        icon="file-text"
        title="لا توجد نتائج"
        body="جرّب تغيير كلمة البحث أو مسح التصفية."
        action="مسح التصفية"
        onAction={() => changeFilters(NO_FILTERS)}
      />
    )
  }
  return (
    <EmptyState
      icon="file-text"
      title="لا توجد حركة بعد"
      body="كل بيع تكتبه يُحفظ هنا برقمه."
      action={sell && !isViewing ? 'فاتورة جديدة' : undefined}
      onAction={() => router.push('/new')}
    />
  )
}

type SelectedDocumentsBarProps = {
  selection: SelectionState
  shown: readonly RecordId[]
  onTag: (ids: readonly RecordId[]) => void
}

function SelectedDocumentsBar({ selection, shown, onTag }: SelectedDocumentsBarProps) {
  const { sell, deleteDocuments } = useCapabilities()
  const ids = [...selection.ids]
  const deleteSelected = () => {
    selection.clear()
    router.push({ pathname: '/delete-many', params: { scope: 'invoices', ids: ids.join(',') } })
  }

  const actions: BarAction[] = []
  if (sell) actions.push({ key: 'tag', label: 'وسم', icon: 'tag-price', onPress: () => onTag(ids) })
  if (deleteDocuments)
    actions.push({
      key: 'delete',
      label: 'حذف',
      icon: 'trash-bin-trash',
      danger: true,
      onPress: deleteSelected,
    })
  return <SelectionBar selection={selection} shown={shown} actions={actions} aboveTabs />
}

const styles = StyleSheet.create({ loading: { padding: 48 } })
