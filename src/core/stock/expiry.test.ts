/*
 * Runs one set of batches through the expiry list and its totals, then checks the day that
 * products take from their batches and the warnings from products' own days. Today is passed in as
 * a fixed day, so the results don't depend on the clock.
 */
import { aBatch, aProduct } from '@/core/stock/testing/fixtures'
import { type ExpirySettings, expiryWindowOf } from '@/core/trade/expiryWindow'
import { batchLeft } from './batches'
import { expiringBatches, expiringProducts, expiryPatches, expiryState, expirySummary } from './expiry'

const TODAY = '2024-05-01'

describe('expiringBatches', () => {
  // Out of order on purpose, since the list must come back soonest first. The last four must stay
  // out whatever the window: one holds nothing, one has no day, one has no product in the catalog,
  // and one is of goods that aren't counted.
  const batches = [
    aBatch({ id: 'in 31 days', expiresAt: '2024-06-01', opening: 1 }),
    aBatch({ id: 'in 30 days', expiresAt: '2024-05-31', opening: 2 }),
    aBatch({ id: 'today', expiresAt: TODAY, opening: 1 }),
    aBatch({ id: 'a year ago', expiresAt: '2023-05-01', opening: 3 }),
    aBatch({ id: 'empty', expiresAt: TODAY }),
    aBatch({ id: 'undated', opening: 1 }),
    aBatch({ id: 'orphan', productId: 'deleted', expiresAt: TODAY, opening: 1 }),
    aBatch({ id: 'not counted', productId: 'uncounted', expiresAt: TODAY, opening: 1 }),
  ]
  const catalog = [aProduct(), aProduct({ id: 'uncounted', trackStock: false })]
  const listed = (settings: ExpirySettings = { businessType: 'grocery' }) =>
    expiringBatches(catalog, batches, [], TODAY, expiryWindowOf(settings))

  // A negative number of days gives the same 30-day window as the grocery's, while 0 is kept and
  // still lists what expires today.
  it.each<{ settings: ExpirySettings; ids: string[] }>([
    { settings: { businessType: 'grocery' }, ids: ['a year ago', 'today', 'in 30 days'] },
    { settings: { modules: ['batches'], expiryWarnDays: -5 }, ids: ['a year ago', 'today', 'in 30 days'] },
    { settings: { modules: ['batches'], expiryWarnDays: 0 }, ids: ['a year ago', 'today'] },
    { settings: { modules: [], expiryWarnDays: 30 }, ids: [] },
  ])('with $settings', ({ settings, ids }) => {
    expect(listed(settings).map(({ batch }) => batch.id)).toEqual(ids)
  })

  it('counts a product once on each side', () => {
    // 3 expired pieces are worth 6,000, and so are the 1 + 2 that expire today or in 30 days.
    // Those two batches are of one product, hence one soon.
    expect(expirySummary(listed())).toEqual({ expired: 1, expiredValue: 6_000, soon: 1, soonValue: 6_000 })
  })
})

it.each([
  { when: 'nothing changed', stock: 10, patches: [] },
  {
    when: 'the first batch is sold out',
    stock: 5,
    patches: [{ productId: 'product', expiresAt: '2024-06-30' }],
  },
  { when: 'the last is too', stock: 0, patches: [{ productId: 'product', expiresAt: undefined }] },
])("patches a product's expiry when $when, never one typed by hand", ({ stock, patches }) => {
  const catalog = ['product', 'by hand'].map((id) => aProduct({ id, stock, expiresAt: '2024-05-31' }))
  const batches = ['2024-06-30', '2024-05-31'].map((expiresAt) =>
    aBatch({ id: expiresAt, expiresAt, opening: 5 }),
  )
  // Without moves, the product's stock alone tells what was sold: at 5 of 10, the batch of 31 May
  // has gone first, though it is listed last.
  const left = batchLeft(batches, [], catalog)
  expect(expiryPatches(['product', 'by hand'], catalog, batches, left)).toStrictEqual(patches)
})

it('takes the day of their batches from goods that nobody counts any longer', () => {
  const catalog = [aProduct({ trackStock: false, expiresAt: TODAY })]
  const batches = [aBatch({ expiresAt: TODAY, opening: 5 })]
  expect(expiryPatches(['product'], catalog, batches, batchLeft(batches, [], catalog))).toStrictEqual([
    { productId: 'product', expiresAt: undefined },
  ])
})

it('warns of products by their own expiry days', () => {
  // Against the default 30 days, 2025-01-01 is too far off and a missing day gives no state.
  const catalog = [TODAY, '2025-01-01', undefined, '2024-04-30'].map((expiresAt) => aProduct({ expiresAt }))
  expect(expiringProducts(catalog, TODAY).map((row) => row.daysLeft)).toEqual([-1, 0])
  expect(catalog.map((product) => expiryState(product, TODAY)?.tone)).toEqual([
    'warn',
    undefined,
    undefined,
    'debt',
  ])
})
