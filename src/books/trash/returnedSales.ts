/**
 * Sales that one phone deleted while another took goods back from them, or edited them. As on one phone, what goods came back from
 * stays: without the sale, its return would pay out money that never came in, and leave more on the shelf than there was. An edit
 * writes the sale again, but not what had been paid on it.
 */
import { trashDoc } from '@/books/frame/writeTrash'
import type { Books } from '@/core/books'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { voidedRecordId } from '@/core/sales/documentNumbers'
import { returnsOfSale } from '@/core/sales/returns'
import { type TrashItem, trashId } from '@/core/trash/trashItem'
import { isServerFresh } from '@/store/live/freshness'
import { readDoc } from '@/store/live/reads'
import { getData } from '@/store/state/snapshot'
import { requireShopUid } from '@/store/writes/paths'
import { restoreTrash } from './restoreTrash'

export function returnedYetDeleted({ voids = NO_ROWS, invoices }: Books): readonly RecordId[] {
  return voids.flatMap((paper) => {
    const id = voidedRecordId(paper)
    const edited = byId(invoices).get(id)
    // One that was made anew under its id bears another number.
    const isBack = edited ? edited.number === paper.number : returnsOfSale(invoices, id).length > 0
    return isBack ? id : NO_ROWS
  })
}

export async function bringBackReturned(): Promise<void> {
  if (!isServerFresh(['invoices', 'payments', 'entries', 'stockMoves'])) return
  for (const id of returnedYetDeleted(getData())) {
    const found = await readDoc(trashDoc(requireShopUid(), trashId('invoice', id)))
    const item = found?.data() as TrashItem | undefined
    // Another phone may have restored it meanwhile, and an emptied trash has nothing left to bring back.
    if (item && returnedYetDeleted(getData()).includes(id)) await restoreTrash([item])
  }
}
