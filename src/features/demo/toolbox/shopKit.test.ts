/*
 * Checks the kit of a demo shop from the outside: each test tells a few purchases and sales, calls
 * `finish`, and compares the books that come out. All of them start from `kitWith`, a shop with
 * one supplier, one customer and one product, so the expected figures can be worked out by hand.
 * Days are counted from today, and the last test runs through scripts that must throw.
 */
import { addDays, isoDay } from '@/core/values/days'
import { d } from './amounts'
import { shopKit } from './shopKit'
import type { NewProduct, PurchaseSpec, SaleSpec } from './shopRecords'

const PACK = { unit: 'كرتونة', per: 12, price: d(30) }

/**
 * Numbers start at 7, to show that the first number is respected. The product can be changed by
 * the argument, which is laid over the defaults.
 */
function kitWith(product: Partial<NewProduct> = {}) {
  const kit = shopKit({ firstNumber: 7 })
  kit.suppliers.push({ id: 'supplier', name: 'المورّد' })
  kit.customers.push({ id: 'customer', name: 'سالم', paymentTermsDays: 10 })
  kit.addProduct({ id: 'tea', name: 'شاي', salePrice: d(3), costPrice: d(2), packs: [PACK], ...product })

  // The id holds the day, so a test should buy only once on any day: day -9 gives `buy-9`, and its
  // batch `buy-9-b1`.
  const buy = (day: number, qty: number, more: Partial<PurchaseSpec['lines'][number]> = {}, hour?: number) =>
    kit.purchase({
      id: `buy${day}`,
      date: kit.day(day),
      hour,
      supplierId: 'supplier',
      lines: [{ productId: 'tea', qty, unitCost: 2, ...more }],
      paid: 'all',
    })
  // What is in `more` replaces whole fields. A test that gives its own `lines` makes `qty`
  // meaningless, which is why one passes 0.
  const sell = (id: string, day: number, qty: number, more: Partial<SaleSpec> = {}) =>
    kit.sale({
      id,
      date: kit.day(day),
      lines: [{ productId: 'tea', qty }],
      paid: [{ amount: 'all', method: 'cash' }],
      ...more,
    })
  return { kit, buy, sell }
}

it('replays the steps in the order of time, and numbers them so', () => {
  const { kit, buy, sell } = kitWith()
  sell('late', -1, 2)
  sell('early', -3, 1)
  kit.walkIns(
    -2,
    -2,
    () => 1,
    () => [{ productId: 'tea', qty: 1 }],
    5,
  )
  // Told last but played first. In the order of telling, the first sale would find an empty shelf.
  buy(-4, 10)
  const { invoices, catalog, payments, nextNumber } = kit.finish()
  expect(invoices.map(({ id, number }) => [id, number])).toEqual([
    ['early', '7'],
    [`t-${addDays(isoDay(), -2)}-1`, '8'],
    ['late', '9'],
  ])
  expect([payments.map(({ receiptNumber }) => receiptNumber), nextNumber]).toEqual([[1, 2, 3], 10])
  // 10 bought less 2, 1 and 1 sold leaves 6, after three sales.
  expect(catalog).toMatchObject([{ stock: 6, usageCount: 3 }])
})

// Of the 5 bought, 4 are ordered for later, so only the first of four walk-ins gets one. The
// others leave no invoice and use up no number.
it('leaves to walk-ins only what no later step needs', () => {
  const { kit, buy, sell } = kitWith({ lowStockAt: 1 })
  buy(-4, 5)
  sell('ordered', -1, 4)
  kit.walkIns(
    -3,
    -3,
    () => 4,
    () => [{ productId: 'tea', qty: 1 }],
    5,
  )
  expect(kit.finish().invoices.map(({ id, number }) => [id, number])).toEqual([
    [`t-${addDays(isoDay(), -3)}-1`, '7'],
    ['ordered', '8'],
  ])
})

it('sells by the pack, from the batch that expires first, on its last day too', () => {
  const { kit, buy, sell } = kitWith()
  // This batch expires on the very day of the sale and must still be sold, before the one that
  // lasts a day longer.
  buy(-9, 10, { expiresAt: kit.day(-3) })
  buy(-8, 60, { expiresAt: kit.day(-2) })
  sell('packs', -3, 0, { lines: [{ productId: 'tea', qty: 3, pack: 'كرتونة' }] })
  const { invoices, batches, stockMoves, catalog } = kit.finish()
  // 3 cartons of 12 are 36: all 10 of the first batch and 26 of the second. The carton's 30 dinars
  // make 2500 for each piece.
  expect(invoices[0]?.items).toMatchObject([
    {
      qty: 36,
      unitPrice: 2500,
      packUnit: 'كرتونة',
      packQty: 3,
      batches: [
        { batchId: 'buy-9-b1', qty: 10 },
        { batchId: 'buy-8-b1', qty: 26 },
      ],
    },
  ])
  // The first two moves are those of the purchases; the sale adds one for each batch it draws on.
  expect([batches.length, stockMoves.map(({ id }) => id).slice(2)]).toEqual([
    2,
    ['sm-packs-1-1', 'sm-packs-1-2'],
  ])
  // 70 less 36 leaves 34, all in the second batch, so the product takes over that batch's day.
  expect(catalog[0]).toMatchObject({ stock: 34, expiresAt: kit.day(-2) })
})

it('keeps the account of a customer who pays later', () => {
  const { kit, buy, sell } = kitWith()
  buy(-9, 10)
  // 2 at 3 dinars are 6, of which 1 is paid, so 5 stay owed. The customer's 10 days from day -8
  // end on day 2.
  sell('first', -8, 2, { customerId: 'customer', paid: [{ amount: d(1), method: 'cash' }] })
  sell('second', -5, 1, { customerId: 'customer' })
  kit.collect('first', 'rest', kit.day(-2))
  const { invoices, payments } = kit.finish()
  expect(invoices).toMatchObject([
    { paymentType: 'credit', dueDate: kit.day(2), priorBalance: 0 },
    { paymentType: 'cash', priorBalance: d(5) },
  ])
  // The second payment on `first`, but the third receipt of the shop, since `second` was paid in
  // between.
  expect(payments.at(-1)).toMatchObject({ id: 'pay-first-2', amount: d(5), groupId: 'rg-3' })
})

type Script = (kit: ReturnType<typeof kitWith>) => void

// Each text is only a part of the expected message, which is enough for `toThrow`.
it.each<[error: string, script: Script]>([
  ['شاي would go below zero', ({ sell }) => sell('sale', -5, 1)],
  [
    'only expired or no stock left',
    ({ kit, buy, sell }) => {
      // Expired one day before the sale, so there is stock but none that may be sold.
      buy(-9, 5, { expiresAt: kit.day(-6) })
      sell('sale', -5, 1)
    },
  ],
  [
    'nobody to owe it',
    ({ buy, sell }) => {
      buy(-9, 5)
      sell('sale', -5, 1, { paid: [] })
    },
  ],
  [
    'is paid more than its total',
    ({ buy, sell }) => {
      buy(-9, 5)
      sell('sale', -5, 1, { paid: [{ amount: d(4), method: 'cash' }] })
    },
  ],
  [
    'sale is owed 0, not 0',
    ({ kit, buy, sell }) => {
      // Paid in full at the till, so 'rest' comes to 0, and collecting nothing is refused.
      buy(-9, 5)
      sell('sale', -5, 1)
      kit.collect('sale', 'rest', kit.day(-4))
    },
  ],
  ['no invoice missing', ({ kit }) => kit.collect('missing', 1, kit.day(-4))],
  ['شاي has no صندوق', ({ buy }) => buy(-9, 1, { pack: 'صندوق' })],
  [
    'شاي holds less than 6',
    ({ kit, buy }) => {
      buy(-9, 5)
      const lines = [{ productId: 'tea', qty: 6 }]
      kit.returnToSupplier({ id: 'back', date: kit.day(-2), supplierId: 'supplier', lines })
    },
  ],
  [
    'unit su-2 is not on the shelf',
    ({ buy, sell }) => {
      // A single unit comes in, so there is no second one to sell.
      buy(-9, 1, { units: [['1']] })
      sell('sale', -5, 1, { lines: [{ productId: 'tea', qty: 1, units: ['su-2'] }] })
    },
  ],
])('stops at a script that does not add up: %s', (error, script) => {
  // Telling and replaying both stand inside the function, as some errors appear only when `finish`
  // plays the steps.
  const scripted = kitWith()
  expect(() => {
    script(scripted)
    scripted.kit.finish()
  }).toThrow(error)
})
