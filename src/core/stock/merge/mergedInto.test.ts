/*
 * Checks, on a trail of three deletions, that goods lost between two successive merges are
 * reported only when the second merge's note proves it.
 */
import type { TrailEntry } from '@/core/records/trail'
import { deletedUnseen } from './mergedInto'

const deletion = (docId: string, more: Partial<TrailEntry> = {}): TrailEntry => ({
  id: `${docId} is gone`,
  at: '2024-05-07T10:00:00.000Z',
  by: 'owner',
  action: 'delete',
  coll: 'catalog',
  docId,
  label: docId,
  ...more,
})

// An empty `mergedIds` says that nothing was taken along; an absent one leaves it unknown, so
// nothing is reported.
it.each([
  { taken: { mergedIds: ['first'] }, unseen: [] },
  { taken: {}, unseen: [], phone: 'an older version' },
  { taken: { mergedIds: [] }, unseen: ['first'] },
])(
  'of two merges in a row, after which the last product was deleted, leaves out $unseen where the second took $taken along',
  ({ taken, unseen }) => {
    // That `third` lists `first` doesn't count: for `first`, only the deletion of `second` is
    // consulted.
    const trail = [
      deletion('first', { mergedInto: 'second' }),
      deletion('second', { mergedInto: 'third', ...taken }),
      deletion('third', { mergedIds: ['second', 'first'] }),
    ]
    expect(deletedUnseen(trail, [])).toEqual(unseen)
  },
)
