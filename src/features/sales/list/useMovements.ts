import { useMemo, useState } from 'react'

import { NO_ROWS } from '@/core/records/lists'
import { saleTagsOf } from '@/core/sales/saleTags'
import { useMovementDocuments } from '@/store/views/invoices'
import { useSetting } from '@/store/views/settings'
import {
  filterMovements,
  type MovementFilters,
  movementFigures,
  NO_FILTERS,
  tagFilterOptions,
} from './movementList'

/** Older documents are neither listed, searched nor counted here; the page of issued documents has them all. */
export const MOST_LISTED = 400

export type MovementsState = ReturnType<typeof useMovements>

/** The filters of the invoices tab, and what they leave of the newest documents. */
export function useMovements() {
  const invoices = useMovementDocuments(MOST_LISTED)
  const tags = saleTagsOf({ saleTags: useSetting('saleTags') })
  const [chosen, setChosen] = useState(NO_FILTERS)

  const tagOptions = useMemo(() => tagFilterOptions(tags), [tags])
  // A tag that was deleted meanwhile must not go on hiding documents.
  const filters = useMemo(
    () => (tagOptions.some(({ value }) => value === chosen.tag) ? chosen : { ...chosen, tag: '' }),
    [chosen, tagOptions],
  )

  const listing = useMemo(() => {
    const listed = invoices && filterMovements(invoices, filters)
    const ids = listed?.map(({ id }) => id) ?? NO_ROWS
    return { listed, ids, figures: movementFigures(listed ?? NO_ROWS) }
  }, [invoices, filters])

  return {
    ...listing,
    isLoading: !invoices,
    /** Older documents may stand elsewhere. */
    isFull: invoices?.length === MOST_LISTED,
    filters,
    /** Absent while the business has no tags. */
    tagOptions: tags.length > 0 ? tagOptions : undefined,
    changeFilters: (change: Partial<MovementFilters>) => setChosen((were) => ({ ...were, ...change })),
  }
}
