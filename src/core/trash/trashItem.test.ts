/*
 * Checks how trash items are built, when they expire and how the bin groups them. Items are built
 * by buildTrashItem from small books and a payload, while the dates and groups are tested on
 * hand-made items.
 */
import { aClosing, anInvoice } from '@/core/sales/testing/fixtures'
import { aMergeRecord } from '@/core/stock/merge/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aTrashItem } from '@/core/trash/testing/fixtures'
import { buildTrashItem, purgeDate, trashGroups } from './trashItem'

describe('buildTrashItem', () => {
  // Leaves out groupLabel, so each item's own label has to fill it.
  const circumstances = {
    groupId: 'group-1',
    deletedAt: '2024-06-01T10:00:00.000Z',
    source: 'client',
  } as const

  it('names a closing, lets the name stand for its group, and stores no empty field', () => {
    const closing = aClosing({ serial: 4 })
    const payload = { kind: 'closing', closing } as const
    const item = buildTrashItem(
      { closings: [closing] },
      { kind: 'closing', id: closing.id },
      payload,
      circumstances,
    )

    // toStrictEqual tells an absent key from one that is undefined, so this fails if `amount`,
    // `by` or `reason` is stored empty.
    expect(item).toStrictEqual({
      ...circumstances,
      id: 'closing-closing-1',
      kind: 'closing',
      docId: 'closing-1',
      label: 'فاتورة نهائية #4 · سالم',
      groupLabel: 'فاتورة نهائية #4 · سالم',
      date: '2024-05-07',
      payload,
    })
  })

  it.each([
    { type: 'sale', amount: 10_000 },
    { type: 'quote', amount: undefined },
  ] as const)('gives a $type the amount $amount', ({ type, amount }) => {
    // Both types get the same total, so only the type can make the quote's amount 0, which is then
    // dropped.
    const invoice = anInvoice({ type, total: 10_000 })
    const payload = { kind: 'invoice', invoice, payments: [], moves: [], entries: [] } as const
    const item = buildTrashItem(
      { invoices: [invoice] },
      { kind: 'invoice', id: invoice.id },
      payload,
      circumstances,
    )
    expect(item.amount).toBe(amount)
  })

  it('names and dates a merge by the merge', () => {
    const merge = aMergeRecord({ mergedOn: '2024-05-30' })
    const payload = { kind: 'product', product: aProduct({ name: 'سكّر' }), merge } as const
    // Empty books suffice, as both names come from the payload.
    expect(buildTrashItem({}, { kind: 'product', id: 'dropped' }, payload, circumstances)).toMatchObject({
      label: 'دمج «سكّر» في «سكر»',
      date: '2024-05-30',
    })
  })
})

// The default of 15 days takes 7 May to 22 May, at the same hour. A `purgeAt` on the item wins
// over any count of days.
it.each([
  { what: 'fifteen days on by default', date: '2024-05-22T10:00:00.000Z' },
  { what: 'after the given days', days: 1, date: '2024-05-08T10:00:00.000Z' },
  {
    what: 'when the item itself says',
    purgeAt: '2024-05-09T00:00:00.000Z',
    date: '2024-05-09T00:00:00.000Z',
  },
])('purges $what', ({ purgeAt, days, date }) => {
  expect(purgeDate({ deletedAt: '2024-05-07T10:00:00.000Z', purgeAt }, days)).toBe(date)
})

it('gathers the bin by deletions, the latest first, each named by its first item', () => {
  // Group "old" holds the latest item, of 3 May, but is dated by its first, of 1 May. So "new", of
  // 2 May, leads. The label of item "c" is ignored for the same reason.
  const groups = trashGroups([
    aTrashItem({
      docId: 'a',
      groupId: 'old',
      groupLabel: 'حذف مستندين',
      deletedAt: '2024-05-01T10:00:00.000Z',
    }),
    aTrashItem({ docId: 'b', groupId: 'new', groupLabel: 'دفعة', deletedAt: '2024-05-02T10:00:00.000Z' }),
    aTrashItem({ docId: 'c', groupId: 'old', deletedAt: '2024-05-03T10:00:00.000Z' }),
  ])
  expect(groups.map(({ label, items }) => [label, items.map(({ docId }) => docId)])).toEqual([
    ['دفعة', ['b']],
    ['حذف مستندين', ['a', 'c']],
  ])
})
