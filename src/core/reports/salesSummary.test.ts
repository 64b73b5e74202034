/*
 * Checks the report figures on small sets of documents, expenses and supplier entries whose
 * results can be worked out by hand. The sales documents at the top serve the summary, the series
 * and the top lists alike, so a changed price or date moves expectations in several tests. The
 * supplier tests bring their own entries and purchases, but the first and last of them settle
 * these with the shared expenses, and ages are counted back from a fixed day.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import { holdIndex } from '@/core/projects/contract/holds'
import { aClaim, aRelease } from '@/core/projects/testing/fixtures'
import { withDues } from '@/core/sales/dues'
import { deriveAll } from '@/core/sales/paymentState'
import { anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase } from '@/core/stock/testing/fixtures'
import { addDays } from '@/core/values/days'
import { agePayables, payablesAgingFor, payableTotals } from './aging'
import { cashOut, shownProfit, sumCollected, summarise } from './salesSummary'
import { bucketedSeries, bucketFor, dailySeries } from './series'
import { billsAsExpense, expensesByCategory } from './spending'
import { lowStock, negativeStock, stockValue } from './stockFigures'
import { topCustomers, topProducts, topSuppliers } from './topLists'

const rice = anInvoiceLine({ productId: 'rice', name: 'أرز', unitPrice: 1_000, costAtSale: 600 })
/**
 * Has no cost: the booked profit takes its 5,000 whole, while the known profit leaves it out.
 */
const oil = anInvoiceLine({ productId: 'oil', name: 'زيت', unitPrice: 5_000 })

/**
 * With 10% tax the sale comes to (3 × 1,000 + 5,000) × 1.1 = 8,800 and the return to 1,100. The
 * quote must not count in any figure.
 */
const documents = [
  anInvoice({ id: 'sale', date: '2024-05-02', items: [{ ...rice, qty: 3 }, oil], taxRate: 10 }),
  anInvoice({ id: 'return', date: '2024-05-04', type: 'return', items: [rice], taxRate: 10 }),
  anInvoice({ id: 'quote', date: '2024-05-02', type: 'quote' }),
]

/**
 * Only the 100 and the 300 are costs. The 20 buys stock, and the 1,200 settles what a supplier is
 * owed.
 */
const expenses = [
  anExpense({ amount: 100 }),
  anExpense({ amount: 300, categoryId: 'rent' }),
  anExpense({ amount: 20, stockPurchase: true }),
  anExpense({ amount: 1_200, supplierId: 'supplier-1' }),
]

describe('summarise', () => {
  it('nets returns off, and tells costs from other spending', () => {
    const summary = summarise(documents, expenses)
    // Tax is 800 − 100 = 700 and the cost of goods 1,800 − 600 = 1,200, so the booked profit is
    // 8,800 − 1,100 − 700 − 1,200 = 5,800. Taking off the 400 of costs leaves 5,400.
    expect(summary).toMatchObject({
      sales: 8_800,
      returns: 1_100,
      net: 7_700,
      tax: 700,
      profit: 5_800,
      expenses: 400,
      netProfit: 5_400,
      saleCount: 1,
    })
    // Two units of rice stay sold, each earning 1,000 − 600.
    expect(shownProfit(summary)).toBe(800)
    // 400 of costs + 20 of stock + 1,200 to the supplier + the 5 passed as extra.
    expect(cashOut(summary, 5)).toBe(1_625)
  })

  // 5% off 1,000 leaves 950, and the cost of 400 leaves 550. Both ways of reckoning profit must
  // agree when every line has a cost.
  it.each([0, 2, 3])('earns the same where %d decimals are shown', (decimals) => {
    const items = [anInvoiceLine({ unitPrice: 1_000, costAtSale: 400 })]
    const sale = anInvoice({ items, discount: { mode: 'percent', value: 5 } })
    const { profit, coverage } = summarise([sale], [], decimals)
    expect([profit, coverage.profit]).toEqual([550, 550])
  })

  // The retention is added back to the claim's total, so the release of the same 500 has to be
  // skipped or it would count twice.
  it('counts a claim with its retention, and the release not at all', () => {
    const claims = [aClaim(10_000, 500), aRelease(500)]
    expect(summarise(claims, [], 3, holdIndex(claims, []))).toMatchObject({ sales: 10_000, saleCount: 1 })
  })
})

// Only the 300 counts: the 500 was credit already held, one payment belongs to a return, and
// `gone` has no known type. The payment's late date does not matter, because the function looks at
// no dates.
it('collects only money that came in on sales', () => {
  const payments = [
    aPayment({ invoiceId: 'sale', amount: 300, date: '2025-01-01' }),
    aPayment({ invoiceId: 'sale', amount: 500, fromBalance: true }),
    aPayment({ invoiceId: 'return' }),
    aPayment({ invoiceId: 'gone' }),
  ]
  expect(sumCollected(payments, new Map(documents.map(({ id, type }) => [id, type])))).toBe(300)
})

// An expense without a category yields a row with no `categoryId` at all, not an empty one.
it('sorts the costs of a window by category', () => {
  expect(expensesByCategory(expenses, undefined, '2024-05-07')).toEqual([
    { categoryId: 'rent', amount: 300 },
    { amount: 100 },
  ])
  expect(expensesByCategory(expenses, '2024-05-08')).toEqual([])
})

describe('series', () => {
  // The profit of 1,200 is that of three units of rice; the oil adds to `net` alone. A span that
  // ends before it starts gives no points.
  it('has a point for every day, sold on or not', () => {
    expect(dailySeries(documents, '2024-05-01', '2024-05-03')).toEqual([
      { date: '2024-05-01', net: 0, profit: 0 },
      { date: '2024-05-02', net: 8_800, profit: 1_200 },
      { date: '2024-05-03', net: 0, profit: 0 },
    ])
    expect(dailySeries(documents, '2024-05-03', '2024-05-01')).toEqual([])
  })

  // Weeks start on Saturday, so the return of 4 May opens a new one. The documents are not cut to
  // the span: the month of May takes in that return although `to` is 2 May, hence 7,700.
  it.each([
    {
      bucket: 'week',
      from: '2024-05-01',
      to: '2024-05-04',
      nets: { '2024-04-27': 8_800, '2024-05-04': -1_100 },
    },
    {
      bucket: 'month',
      from: '2024-03-15',
      to: '2024-05-02',
      nets: { '2024-03-01': 0, '2024-04-01': 0, '2024-05-01': 7_700 },
    },
  ] as const)('gathers by $bucket', ({ bucket, from, to, nets }) => {
    const points = bucketedSeries(documents, from, to, bucket, 3)
    expect(points.map(({ date, net }) => [date, net])).toEqual(Object.entries(nets))
  })

  // Both end days count, so a span of `days` ends `days - 1` after its start. The pairs 92/93 and
  // 366/367 sit on either side of the two limits.
  it('widens the bucket with the span', () => {
    const buckets = [1, 92, 93, 366, 367].map((days) =>
      bucketFor('2024-01-01', addDays('2024-01-01', days - 1)),
    )
    expect(buckets).toEqual(['day', 'day', 'week', 'week', 'month'])
  })
})

describe('what suppliers are owed', () => {
  const TODAY = '2024-06-30'
  const entries = [
    aPartyEntry({ party: 'supplier', kind: 'bill', amount: 1_000, date: addDays(TODAY, -60) }),
    aPartyEntry({ party: 'supplier', partyId: 'prepaid', amount: -70 }),
    aPartyEntry({ party: 'customer', kind: 'opening', amount: 9_000 }),
  ]
  const purchases = [
    aPurchase({ supplierId: 'supplier-1', goodsTotal: 600, paid: 100, date: addDays(TODAY, -10) }),
  ]

  // The payment of 1,200 clears the bill of 1,000 first and takes 200 off the 500 still open on
  // the purchase. The 300 left is therefore ten days old. The prepaid 70 is reported apart and
  // must not lower what is owed to others.
  it('is paid off oldest first, each supplier by himself', () => {
    const empty = { current: 0, d30: 0, d60: 0, d90: 0, over90: 0 }
    expect(agePayables(entries, expenses, purchases, TODAY)).toEqual({ ...empty, d30: 300 })
    expect(payablesAgingFor('prepaid', entries, expenses, purchases, TODAY)).toEqual(empty)
    expect(payableTotals(entries, expenses, purchases)).toEqual({ owed: 300, prepaid: 70 })
    expect(billsAsExpense(entries)).toBe(1_000)
  })

  // The 360 paid today belongs to today's purchase. Were it set against the oldest debt, 340 would
  // remain in `d60` and 360 would show as current.
  it('keeps its day where other goods were paid for on the spot', () => {
    const old = { ...aPartyEntry({ party: 'supplier', kind: 'opening', amount: 700 }), partyId: 'old' }
    const cash = aPurchase({ supplierId: 'old', goodsTotal: 360, paid: 360, date: TODAY })
    const ages = agePayables([{ ...old, date: addDays(TODAY, -40) }], [], [cash], TODAY)
    expect(ages).toMatchObject({ current: 0, d60: 700 })
  })

  // Half the bill was booked at 2,500 but cost 3,000 to pay, so the `fx` entry adds the 500 lost.
  // That leaves 5,000 + 500 − 3,000 = 2,500, all as old as the bill; aged by its own date, the
  // loss would show 500 as current.
  it('is no younger for what a payment lost by the exchange', () => {
    const date = addDays(TODAY, -60)
    const shared = { party: 'supplier', partyId: 'abroad', currency: 'USD' } as const
    const bill = aPartyEntry({ ...shared, kind: 'bill', amount: 5_000, amountForeign: 1_000, date })
    const dollars = { currency: 'USD', amountForeign: 500, amount: 3_000 }
    const paid = anExpense({ id: 'paid', supplierId: 'abroad', date: TODAY, ...dollars })
    const lost = { ...bill, id: 'lost', kind: 'fx' as const, amount: 500, batchId: 'paid', date: TODAY }
    const ages = payablesAgingFor('abroad', [bill, lost], [paid], [], TODAY)
    expect(ages).toMatchObject({ current: 0, d60: 2_500 })
  })

  // The bill of 1 May lies before the window, so only the purchase counts as billed, at its full
  // 600. The 300 owed still reflects everything. The prepaid supplier has no bill but stays listed
  // for his balance.
  it('ranks them by the bills of the window', () => {
    expect(
      topSuppliers(
        entries,
        expenses,
        new Map([['supplier-1', 'الواحة']]),
        '2024-06-01',
        TODAY,
        10,
        purchases,
      ),
    ).toEqual([
      { key: 'supplier-1', name: 'الواحة', bills: 1, total: 600, owed: 300 },
      { key: 'prepaid', name: 'بدون اسم', bills: 0, total: 0, owed: -70 },
    ])
  })
})

// Revenue here is before tax, while the customer's total includes it: 8,800 − 1,100 = 7,700, less
// the 700 paid leaves 7,000. The return lowers that total without counting as an invoice.
it('ranks products and customers net of returns', () => {
  expect(topProducts(documents)).toEqual([
    { key: 'oil', name: 'زيت', qty: 1, revenue: 5_000, profit: 0, uncosted: 5_000 },
    { key: 'rice', name: 'أرز', qty: 2, revenue: 2_000, profit: 800, uncosted: 0 },
  ])
  expect(
    topCustomers(withDues(deriveAll(documents, [aPayment({ invoiceId: 'sale', amount: 700 })]))),
  ).toEqual([{ key: 'customer-1', name: 'سالم', invoices: 1, total: 7_700, outstanding: 7_000 }])
})

// `plenty` is just above its limit of 9, so it is not low. The oversold 1.5 units cost 3,000 and
// pull the value of the other stock down from 20,000 to 17,000.
it('values and watches only the stock that is tracked', () => {
  const products = [
    aProduct({ id: 'plenty', stock: 10, lowStockAt: 9 }),
    aProduct({ id: 'none', stock: 0 }),
    aProduct({ id: 'oversold', stock: -1.5 }),
    aProduct({ id: 'service', stock: -3, trackStock: false }),
  ]
  expect(lowStock(products).map(({ id }) => id)).toEqual(['oversold', 'none'])
  expect(stockValue(products)).toBe(17_000)
  expect(negativeStock(products)).toMatchObject({ items: [{ id: 'oversold' }], value: 3_000 })
})
