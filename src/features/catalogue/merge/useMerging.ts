/*
 * Carries out merges in sequence and collects the trash item that each one returns, so that the
 * finished part can be undone together. `merge` turns those items into an offer, and `undo` hands
 * them to `restoreTrash`. An error and an offer can stand side by side when a later merge fails.
 */
import { useState } from 'react'

import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { STORE_WAIT_MS } from '@/books/trash/runs'
import type { RecordId } from '@/core/records/record'
import type { TrashItem } from '@/core/trash/trashItem'
import { storedRow, whenData } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { refusalText } from '@/ui/notices/refusals'
import { mergedText } from './mergeFigures'

type Offer = { readonly items: readonly TrashItem[]; readonly message: string }

/** Merges one product after another, and offers to take back what was done, also where a later one was refused. */
export function useMerging(onMerged: () => void) {
  const can = useCapabilities()
  const { isBusy, run } = useOneAtATime()
  const [error, setError] = useState<string>()
  const [offer, setOffer] = useState<Offer>()

  const merge = (keepId: RecordId, dropIds: readonly RecordId[]) =>
    run(async () => {
      setError(undefined)
      setOffer(undefined)
      // Declared outside the `try`, so finished merges survive a failure: with three ids and a
      // refusal at the second, one item is offered and the third is never tried.
      const items: TrashItem[] = []
      try {
        for (const dropId of dropIds) {
          items.push((await mergeProducts(keepId, dropId)).item)
          // Holds the next merge back until the dropped row has left the snapshot.
          await whenData(() => !storedRow('catalog', dropId), STORE_WAIT_MS)
        }
        onMerged()
      } catch (failure) {
        setError(refusalText(failure, 'تعذّر الدمج. حاول مجددًا.'))
      }
      const name = storedRow('catalog', keepId)?.name ?? ''
      if (items.length > 0) setOffer({ items, message: mergedText(items.length, name) })
    })

  const undo = async () => {
    if (!offer) return
    // Cleared before the wait, so the offer is not left standing while its items are being
    // restored.
    setOffer(undefined)
    const { refused } = await restoreTrash(offer.items, can)
    if (refused[0]) setError(refused[0].message)
  }

  return { isBusy, error, offer, merge, undo, forgetOffer: () => setOffer(undefined) }
}
