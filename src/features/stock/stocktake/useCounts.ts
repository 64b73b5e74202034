/** The counts of an open stocktake. Hundreds of shelves take hours, so a reload or a killed app loses none of them. */
import { useCallback, useEffect, useRef, useState } from 'react'

import { newId, type RecordId } from '@/core/records/record'
import { DAY_MS } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { type Cell, createCell } from '@/store/base/cell'
import { type DraftKeeping, type DraftKind, findDrafts, keepDraft } from '@/store/writes/drafts'
import { type Counts, NO_COUNTS, type TypedCount } from './counts'

const KIND: DraftKind = { name: 'stocktake', shape: 3 }

/** Whoever comes back later begins anew. */
const RESUMED_FOR_MS = DAY_MS

/** `forget` drops what is kept on the device: once the count was approved or thrown away. */
export function useCounts(): { counts: Cell<Counts>; forget: () => void } {
  const [counts] = useState(() => createCell(NO_COUNTS))
  const keeping = useRef<DraftKeeping>(undefined)

  useEffect(() => {
    let isOpen = true
    findDrafts<readonly [RecordId, TypedCount][]>(KIND).then(([last]) => {
      if (!isOpen) return
      const left = last && last.at > now() - RESUMED_FOR_MS ? last : undefined
      keeping.current = keepDraft(KIND, left?.id ?? newId(), {
        get: () => (counts.get().size > 0 ? [...counts.get()] : undefined),
        subscribe: counts.subscribe,
      })
      // What was typed in the meantime is the later word.
      if (left) counts.set(new Map([...left.form, ...counts.get()]))
    })
    return () => {
      isOpen = false
      keeping.current?.stop()
    }
  }, [counts])

  return { counts, forget: useCallback(() => keeping.current?.drop(), []) }
}
