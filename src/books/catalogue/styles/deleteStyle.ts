import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import type { RecordId } from '@/core/records/record'
import { storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'

/** Its sizes and colours stay in the catalogue, each a product by itself. */
export function deleteStyle(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const style = storedRow('styles', id)
    if (style) await together((writes) => deleteWithTrail(writes, 'styles', style))
  })
}
