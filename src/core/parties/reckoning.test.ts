/*
 * Checks what a closing may gather, what that comes to, and how the goods of several documents are
 * merged into one list. Documents and entries are first narrowed to the open ones and then summed,
 * with returns counting against sales. The consolidation cases hold two things together: lines a
 * customer can read, in sensible units and prices, and a billed sum that equals the documents' own
 * totals even where rounding makes quantity times price differ.
 */
import { packLine } from '@/core/catalogue/packs'
import { deriveAll } from '@/core/sales/paymentState'
import { aClosing, anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { computeTotals } from '@/core/sales/totals'
import { sumOf } from '@/core/values/numbers'
import { consolidate } from './consolidation'
import { openDocuments, openEntries, reckon, reckonEntries } from './reckoning'

it.each([
  { of: 'the whole account', projectId: undefined, ids: ['loose', 'villa'] },
  { of: 'one project', projectId: 'villa', ids: ['villa'] },
])('offers of $of neither quotes nor what a closing gathers', ({ projectId, ids }) => {
  const rows = [
    anInvoice({ id: 'loose' }),
    anInvoice({ id: 'villa', projectId: 'villa' }),
    anInvoice({ id: 'quote', projectId: 'villa', type: 'quote' }),
    anInvoice({ id: 'closed', projectId: 'villa' }),
  ]
  // Without a project the filter lets every project through, and also the document that has none.
  const open = openDocuments(rows, [aClosing({ invoiceIds: ['closed'] })], projectId)
  expect(open.map(({ id }) => id)).toEqual(ids)
})

it('takes a refund off what was paid, and passes over quotes and the payments of other documents', () => {
  const payments = [
    aPayment({ id: 'paid', invoiceId: 'sale', amount: 70 }),
    aPayment({ id: 'refunded', invoiceId: 'return', amount: 5 }),
    aPayment({ invoiceId: 'quote', amount: 1 }),
    aPayment({ invoiceId: 'other', amount: 2 }),
  ]
  const documents = [
    anInvoice({ id: 'sale', total: 100 }),
    anInvoice({ id: 'return', type: 'return', total: 20 }),
    anInvoice({ id: 'quote', type: 'quote', total: 900 }),
  ]
  // Paid is 70 - 5. The balance comes from the documents' own figures instead, 100 - 70 for the
  // sale less 20 - 5 for the return, and the two ways must agree: 100 - 20 - 65 = 15.
  expect(reckon(deriveAll(documents, payments), payments)).toEqual({
    totalSales: 100,
    totalReturns: 20,
    totalPaid: 65,
    paymentIds: ['paid', 'refunded'],
    fxDifference: 0,
    balance: 15,
  })
})

it("keeps exchange differences apart among a supplier's open entries", () => {
  const entries = [
    aPartyEntry({ id: 'closed', amount: 999 }),
    aPartyEntry({ amount: 100 }),
    aPartyEntry({ amount: -60 }),
    aPartyEntry({ kind: 'fx', amount: -3 }),
  ]
  // The difference of -3 moves the balance, 100 - 60 - 3, but must not swell what was paid to 63.
  expect(reckonEntries(openEntries(entries, [aClosing({ entryIds: ['closed'] })]))).toEqual({
    totalSales: 100,
    totalReturns: 0,
    totalPaid: 60,
    fxDifference: -3,
    balance: 37,
  })
})

it('consolidates by name and price, and bills what the documents come to', () => {
  const line = (name: string, qty: number, unitPrice = 10_000) => anInvoiceLine({ name, qty, unitPrice })
  const terms = { discount: { mode: 'percent', value: 10 }, taxRate: 5 } as const
  const sale = anInvoice({ ...terms, items: [line('سكر', 3), line('سكر', 1, 12_000), line('شاي', 1)] })
  const back = anInvoice({
    ...terms,
    type: 'return',
    date: '2024-05-09',
    items: [line(' سكر ', 1), line('شاي', 1), line('زيت', 2)],
  })

  // The return is passed first and the quote last, to show that neither the order given nor a
  // quote's later date affects the period and the count.
  const { lines, ...figures } = consolidate([back, sale, anInvoice({ type: 'quote', date: '2024-06-01' })])
  // Sugar at 10,000 is 3 - 1, its name matched without the spaces. Tea nets to nothing and is left
  // out, while oil that was only returned stays, below zero.
  expect(lines.map(({ key, qty, total }) => [key, qty, total])).toEqual([
    ['سكر@10000', 2, 20_000],
    ['سكر@12000', 1, 12_000],
    ['زيت@10000', -2, -20_000],
  ])
  // Goods are 52,000 - 40,000. The discount takes 10% of that, and the tax is 5% of the 10,800
  // left, so the bill is 11,340.
  expect(figures).toEqual({
    goods: 12_000,
    discount: 1_200,
    tax: 540,
    billed: sale.total - back.total,
    returns: back.total,
    count: 2,
    from: '2024-05-07',
    to: '2024-05-09',
  })
})

it('counts cans by the can, beside the cartons that they were sold out of', () => {
  const cans = { ...packLine({ unit: 'حبة', per: 1 / 24 }, 5, 20_000), name: 'كولا' }
  const items = [anInvoiceLine(cans), anInvoiceLine({ name: 'كولا', qty: 2, unitPrice: 480_000 })]
  const sale = anInvoice({ id: 'sale', items })
  // A can stored as 0.041665 of a carton, a little short of 1/24, must still count as one whole
  // can.
  const oldCan = { ...cans, qty: 0.041665, packQty: 1, sourceId: 'sale', sourceLine: 0 }
  const back = anInvoice({ type: 'return', items: [anInvoiceLine(oldCan)] })
  const { lines, billed } = consolidate([sale, back])
  // At 480,000 a carton that can comes to 19,999, so 100,000 - 19,999 leaves 80,001. The line
  // keeps this instead of 4 × 20,000, or it would not add up to the bill.
  expect(lines.map(({ qty, unitPrice, total }) => [qty, unitPrice, total])).toEqual([
    [2, 480_000, 960_000],
    [4, 20_000, 80_001],
  ])
  expect([billed, consolidate([sale]).billed]).toEqual([sale.total - back.total, sale.total])
})

// A box is 1.44 metres, and 1.44 × 42,000 = 60,480. Half a box still counts in boxes, but one
// loose metre turns the whole line into metres: 28 × 1.44 + 1 - 2 × 1.44 = 38.44.
it.each([
  { also: 'another box', sold: { boxes: 1 }, told: [27, 'صندوق', 60_480] },
  { also: 'half a box', sold: { boxes: 0.5 }, told: [26.5, 'صندوق', 60_480] },
  { also: 'a loose metre', sold: { metres: 1 }, told: [38.44, 'متر', 42_000] },
  { also: 'a box that lost a metre', sold: { boxes: 1 }, back: { metres: 1 }, told: [37.88, 'متر', 42_000] },
])(
  'tells tiles in the boxes that they were sold in, unless one was opened: $also',
  ({ sold, back, told }) => {
    const tiles = ({ boxes, metres = 0 }: { boxes?: number; metres?: number }) => {
      const counted = boxes ? packLine({ unit: 'صندوق', per: 1.44 }, boxes, 60_480) : { qty: metres }
      return anInvoiceLine({ name: 'بلاط', unit: 'متر', unitPrice: 42_000, ...counted })
    }
    const sale = anInvoice({ id: 'sale', items: [tiles({ boxes: 28 }), tiles(sold)] })
    const items = [tiles({ boxes: 2 }), ...(back ? [tiles(back)] : [])]
    // The index doubles as the source line: the two boxes come off the 28, and the single metre
    // off the box sold on the second line.
    const returned = items.map((item, sourceLine) => ({ ...item, sourceId: 'sale', sourceLine }))
    const [only] = consolidate([sale, anInvoice({ type: 'return', items: returned })]).lines
    expect([only?.asSold.qty, only?.asSold.unit, only?.asSold.unitPrice]).toEqual(told)
  },
)

it('bills what was weighed at what it came to', () => {
  // The weight times the price rounds to 5,000. Billing the shown 0.294 would give 4,998.
  const sale = anInvoice({ items: [anInvoiceLine({ qty: 0.294118, unitPrice: 17_000 })] })
  expect(consolidate([sale])).toMatchObject({ billed: 5_000, lines: [{ qty: 0.294 }] })
})

it.each([
  { written: 0, shown: 3 },
  { written: 0, shown: 0 },
  { written: 3, shown: 0 },
])('bills what documents of $written decimals came to, where $shown are shown', ({ written, shown }) => {
  const saleOf = (id: string, quantities: number[]) => {
    const items = quantities.map((qty) => anInvoiceLine({ qty, unitPrice: 1_375 }))
    return anInvoice({ id, items, ...computeTotals(items, undefined, written) })
  }
  const sales = [saleOf('one', [3, 0.5]), saleOf('two', [3]), saleOf('three', [0.5])]
  // At 0 decimals the piece comes back at 1,000 although it was sold at 1,375, and it must still
  // come off the line of its sale.
  const piece = { sourceId: 'one', sourceLine: 0, qty: 1, unitPrice: written === 0 ? 1_000 : 1_375 }
  const back = anInvoice({ type: 'return', items: [anInvoiceLine(piece)] })
  const { lines, billed } = consolidate([...sales, back], shown)
  expect(billed).toBe(sumOf(sales, ({ total }) => total) - back.total)
  // Six are left of 3 + 0.5 + 3 + 0.5 - 1. Their total is what the documents come to, which need
  // not be 6 × 1,375.
  expect(lines).toMatchObject([{ qty: 6, unitPrice: 1_375, total: billed }])
})

it('lists no goods that have all come back, where the last piece came back at another price', () => {
  const sale = anInvoice({ id: 'sale', items: [anInvoiceLine({ unitPrice: 3_335, qty: 1 })] })
  const piece = (id: string, unitPrice: number) => {
    // The link to the sale's line is what lets the half at 3,334 cancel goods sold at 3,335.
    // Matched by price alone, half a piece would stay on one line and minus half on another.
    const item = anInvoiceLine({ unitPrice, qty: 0.5, sourceId: 'sale', sourceLine: 0 })
    return anInvoice({ id, type: 'return', items: [item] })
  }
  expect(consolidate([sale, piece('first', 3_335), piece('second', 3_334)]).lines).toEqual([])
})
