/*
 * Checks the order and the grouping of the page's items, each shortened to a line of text so that
 * a case reads like the page itself.
 */
import type { ExpiringBatch } from '@/core/stock/expiry'
import { aBatch, aProduct } from '@/core/stock/testing/fixtures'
import { type ExpiryItem, expiryItems } from './expiryItems'

const aRow = (id: string, daysLeft: number): ExpiringBatch => ({
  batch: aBatch({ id }),
  product: aProduct(),
  left: 1,
  daysLeft,
  value: 0,
})

const outline = (item: ExpiryItem) => {
  if (item.kind === 'head') return `${item.group} (${item.count})`
  if (item.kind === 'writeOffAll') return `write off ${item.rows.length}`
  return item.row.batch.id + (item.isLast ? ' last' : '')
}

// A batch with 0 days left belongs to the later group. The row `old` is not marked last, because
// the write-off item closes its panel.
it.each([
  {
    what: 'both panels',
    rows: [aRow('old', -2), aRow('today', 0), aRow('later', 9)],
    items: ['expired (1)', 'old', 'write off 1', 'soon (2)', 'today', 'later last'],
  },
  { what: 'nothing', rows: [], items: [] },
])('lists $what', ({ rows, items }) => {
  expect(expiryItems(rows).map(outline)).toEqual(items)
})
