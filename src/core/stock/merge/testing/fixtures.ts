/** A complete record of a merge, for tests that state only the fields they are about. */
import type { MergeRecord } from '@/core/stock/merge/mergeRecord'

export function aMergeRecord(fields: Partial<MergeRecord> = {}): MergeRecord {
  return {
    into: 'kept',
    intoName: 'سكر',
    mergedOn: '2024-05-07',
    mergedAt: '2024-05-07T10:00:00.000Z',
    mergeId: 'merge',
    keepBefore: {},
    keepSet: {},
    keepAnchor: { qty: 0, cost: 0 },
    dropAnchor: { qty: 0, cost: 0 },
    moves: [],
    resetMoves: [],
    invoices: [],
    purchases: [],
    recurring: [],
    recipes: [],
    ...fields,
  }
}
