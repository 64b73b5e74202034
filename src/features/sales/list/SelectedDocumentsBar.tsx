/*
 * Decides who may select sales documents and offers the actions for those selected. Both parts
 * read the same two capabilities, so whoever is let into selection finds at least one action in
 * the bar.
 */
import { router } from 'expo-router'

import type { RecordId } from '@/core/records/record'
import { useCapabilities } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'
import { type BarAction, SelectionBar } from '@/ui/rows/SelectionBar'
import type { SelectionState } from '@/ui/rows/useSelection'

/** Whoever may do none of what the bar offers selects nothing. */
export function useMaySelectDocuments(): boolean {
  // One of the two capabilities is enough, but viewing as somebody else rules selection out
  // whatever they say.
  const { sell, deleteDocuments } = useCapabilities()
  const isViewing = useViewAs() !== null
  return (sell || deleteDocuments) && !isViewing
}

type SelectedDocumentsBarProps = {
  selection: SelectionState
  shown: readonly RecordId[]
  onTag: (ids: readonly RecordId[]) => void
  aboveTabs?: boolean
}

/** What can be done with several sales documents at once, in whichever list they stand. */
export function SelectedDocumentsBar({ selection, shown, onTag, aboveTabs }: SelectedDocumentsBarProps) {
  const { sell, deleteDocuments } = useCapabilities()
  // A plain array taken at render: `deleteSelected` clears the selection first, and the address
  // still gets these ids, as in `ids=a,b`.
  const ids = [...selection.ids]
  const deleteSelected = () => {
    selection.clear()
    router.push({ pathname: '/delete-many', params: { scope: 'invoices', ids: ids.join(',') } })
  }

  const actions: BarAction[] = []
  // Tagging does not clear the selection here; that is left to `onTag`.
  if (sell) actions.push({ key: 'tag', label: 'وسم', icon: 'tag-price', onPress: () => onTag(ids) })
  if (deleteDocuments)
    actions.push({
      key: 'delete',
      label: 'حذف',
      icon: 'trash-bin-trash',
      danger: true,
      onPress: deleteSelected,
    })
  return <SelectionBar selection={selection} shown={shown} actions={actions} aboveTabs={aboveTabs} />
}
