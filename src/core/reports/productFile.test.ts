/*
 * Checks the file of one product: its sales, buyers, months, purchases and stock moves, as worked
 * out from the books on a fixed day. `fileOf` passes the invoices and whatever other books a test
 * needs, and each test reads only the figures it is about.
 */
import { newestFirst } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { anInvoice, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aStockMove } from '@/core/stock/testing/fixtures'
import { productFile } from './productFile'

/**
 * The twelve months are counted back from this day, so they cross a new year.
 */
const TODAY = '2025-01-15'

const line = (qty: number, costAtSale?: number) => ({
  productId: 'product',
  name: 'أرز',
  qty,
  unitPrice: 3_000,
  costAtSale,
})

const fileOf = (invoices: readonly InvoiceRecord[], rest = {}) =>
  productFile('product', { invoices, ...rest }, TODAY)

// 5 + 1 + 1 sold less 2 returned leaves 5, and the cost is (5 - 2) × 2,000. The return does not
// count in `invoiceCount` or move `lastSold`, yet it does count among the buyer's documents and
// sets their last day. The buyer goes by the later spelling of the name.
it('takes what came back off quantities and amounts, and off nothing else', () => {
  const file = fileOf([
    anInvoice({
      id: '1',
      number: '9',
      date: '2025-01-01',
      customerId: 'c',
      customerName: 'سالم',
      items: [line(5, 2_000)],
    }),
    anInvoice({
      id: '2',
      number: '10',
      date: '2025-01-01',
      customerId: 'c',
      customerName: 'سالم علي',
      items: [line(1), line(1)],
    }),
    anInvoice({
      id: '3',
      number: 'R-1',
      type: 'return',
      date: '2025-01-09',
      customerId: 'c',
      customerName: 'سالم علي',
      items: [line(2, 2_000)],
    }),
    anInvoice({ id: '4', type: 'quote', date: '2025-01-09', items: [line(99)] }),
    anInvoice({ id: '5', date: '2025-01-09', items: [{ ...line(99), productId: 'other' }] }),
  ])
  expect(file).toMatchObject({
    qtySold: 5,
    qtyReturned: 2,
    revenue: 15_000,
    cost: 6_000,
    profit: 9_000,
    noCostLines: 2,
    avgPrice: 3_000,
    invoiceCount: 2,
    firstSold: '2025-01-01',
    lastSold: '2025-01-01',
    buyers: [{ key: 'c', name: 'سالم علي', qty: 5, total: 15_000, invoices: 3, last: '2025-01-09' }],
  })
  // The list has an entry per line and not per document, so 10 stands twice.
  expect(file.sales.map(({ number }) => number)).toEqual(['R-1', '10', '10', '9'])
})

// The dish has a cost of 500, but all of it is absorbed and its rice has none, so it counts. The
// costed line and the one given away at 0 do not.
it('counts sales of a dish as without a cost while an ingredient has none, but no gifts', () => {
  const uses = [{ productId: 'rice', qty: 1, cost: 0 }]
  const dish = { ...line(1, 500), recipe: { uses, absorbed: 500 } }
  expect(fileOf([anInvoice({ items: [dish, line(1, 500), { ...line(1), unitPrice: 0 }] })]).noCostLines).toBe(
    1,
  )
})

// A blank name and an empty one both fall back to the walk-in label, which then serves as the key.
it('leaves out a buyer who brought everything back, and joins walk-in sales by their name', () => {
  const his = { customerId: 'c', items: [line(1)] }
  const { buyers, avgPrice } = fileOf([
    anInvoice({ id: '1', ...his }),
    anInvoice({ id: '2', ...his, type: 'return' }),
    anInvoice({ id: '3', customerId: undefined, customerName: ' ', items: [line(1)] }),
    anInvoice({ id: '4', customerId: undefined, customerName: '', items: [line(1)] }),
  ])
  expect(buyers).toMatchObject([{ key: 'name:زبون نقدي', qty: 2 }])
  expect(avgPrice).toBe(3_000)
  // With only a return, quantity and amount are both negative. Dividing them would give a
  // believable 3,000, so no average is expected.
  expect(fileOf([anInvoice({ ...his, type: 'return' })]).avgPrice).toBeUndefined()
})

// January 2024 ends one day before the window of twelve months opens. Its 3,000 is in `revenue`
// but in no month, and a month without sales is still listed with zeros.
it('tells the last twelve months across the new year, and older sales in the totals alone', () => {
  const { months, revenue } = fileOf([
    anInvoice({ id: '1', date: '2024-02-01', items: [line(1)] }),
    anInvoice({ id: '2', date: '2024-01-31', items: [line(1)] }),
  ])
  expect(months).toHaveLength(12)
  expect([months[0], months[11]]).toEqual([
    { month: '2024-02', qty: 1, total: 3_000 },
    { month: '2025-01', qty: 0, total: 0 },
  ])
  expect(revenue).toBe(6_000)
})

// Two bills share a day, so the hour they were created decides which is newest. That one has a
// landed cost of 0, which gives way to its unit cost of 1,000. Blank supplier names are looked up
// by id, or replaced by a general word.
it('reads the landed cost of the newest purchase, and the newest 30 moves', () => {
  const bill = (id: string, date: string, landedUnitCost: number, hour = '07') =>
    aPurchase({
      id,
      date,
      createdAt: `${date}T${hour}:00:00.000Z`,
      supplierId: id,
      supplierName: ' ',
      items: [aPurchaseItem({ qty: 4, unitCost: 1_000, landedUnitCost })],
    })
  // The dates run through nine months again and again, so the moves arrive unsorted and the file
  // has to order them before it cuts at 30.
  const stockMoves = Array.from({ length: 45 }, (_, at) =>
    aStockMove({ id: `m${at}`, date: `2024-0${1 + (at % 9)}-01` }),
  )
  const file = fileOf([], {
    purchases: [
      bill('morning', '2024-04-01', 1_300),
      bill('old', '2024-03-01', 1_200),
      bill('new', '2024-04-01', 0, '19'),
    ],
    suppliers: [aSupplier({ id: 'new', name: 'النور' })],
    stockMoves,
  })
  expect(file).toMatchObject({ qtyBought: 12, lastCost: 1_000, lastBought: '2024-04-01' })
  expect(file.purchases).toMatchObject([
    { supplierName: 'النور', unitCost: 1_000 },
    { supplierName: 'مورّد', unitCost: 1_300 },
    { supplierName: 'مورّد', unitCost: 1_200 },
  ])
  expect(file.moves).toEqual([...stockMoves].sort(newestFirst).slice(0, 30))
})

// The closing line agrees with the stock: 34 now and 26 sold make 60. It takes the day of an
// earlier sale so that it still comes last. With 29 more moves the list already holds 30 and has
// no room for it.
it.each([
  { what: 'the quantity it was created with', first: ['2024-05-01', 60] },
  { what: 'that, before a sale of an earlier day', sold: '2024-04-30', first: ['2024-04-30', 60] },
  { what: 'no such line where it was created without any', product: { costAnchor: { qty: 0, cost: 0 } } },
  { what: 'no such line where nobody follows its stock', product: { trackStock: false } },
  { what: 'no such line where newer ones fill the list', more: 29 },
])('ends the moves of a product with $what', ({ sold = '2024-06-01', product, more = 0, first }) => {
  const stockMoves = [
    aStockMove({ date: sold, qty: -26 }),
    ...Array.from({ length: more }, (_, at) => aStockMove({ id: `${at}` })),
  ]
  const catalog = [aProduct({ stock: 34, costAnchor: { qty: 60, cost: 0 }, ...product })]
  const { moves } = fileOf([], { catalog, stockMoves })
  // Skips the real moves, so what remains is the closing line or nothing.
  expect(moves.slice(more + 1).map(({ date, qty }) => [date, qty])).toEqual(first ? [first] : [])
})
