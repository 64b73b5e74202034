/** The board as one long list: for each group that has anybody in it, its head and then its people. */
import { groupBy } from '@/core/records/lists'
import type { BoardRow } from '@/core/staff/attendance/board'
import { BUCKETS } from '@/core/staff/attendance/words'

type Bucket = (typeof BUCKETS)[number]

export type BoardItem =
  | { readonly kind: 'head'; readonly bucket: Bucket; readonly count: number }
  | { readonly kind: 'row'; readonly bucket: Bucket; readonly row: BoardRow; readonly isLast: boolean }

export function boardItems(rows: readonly BoardRow[]): BoardItem[] {
  const byBucket = groupBy(rows, ({ bucket }) => bucket)
  return BUCKETS.flatMap((bucket): BoardItem[] => {
    const inBucket = byBucket.get(bucket.key) ?? []
    if (inBucket.length === 0) return []
    return [
      { kind: 'head', bucket, count: inBucket.length },
      ...inBucket.map((row): BoardItem => ({ kind: 'row', bucket, row, isLast: row === inBucket.at(-1) })),
    ]
  })
}
