/** Complete items of the trash, for tests that state only the fields they are about. */
import { anInvoice } from '@/core/sales/testing/fixtures'
import type { DeleteKind, DeleteTarget } from '@/core/trash/targets'
import { type TrashItem, trashId } from '@/core/trash/trashItem'

/** Its kind follows its payload. */
export function aTrashItem(fields: Partial<TrashItem> = {}): TrashItem {
  const { payload = { kind: 'invoice', invoice: anInvoice(), payments: [], moves: [], entries: [] } } = fields
  const { docId = `${payload.kind}-1` } = fields
  return {
    id: trashId(payload.kind, docId),
    kind: payload.kind,
    docId,
    label: 'فاتورة #1',
    groupId: 'group-1',
    groupLabel: 'فاتورة #1',
    deletedAt: '2024-05-07T10:00:00.000Z',
    source: 'client',
    payload,
    ...fields,
  }
}

/** Targets from ids that begin with their kind, as those of the makers do: "invoice-1". */
export function targetsFor(...ids: string[]): DeleteTarget[] {
  return ids.map((id) => ({ kind: id.split('-')[0] as DeleteKind, id }))
}
