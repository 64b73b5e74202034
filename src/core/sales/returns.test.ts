/*
 * Checks how goods brought back are counted against their sale lines, and what money goes back
 * with them. Sales and returns are built from fixtures and turned into the lines with something
 * left, which go on into grouping, allocating, capping or the terms of a return. Ids and line
 * positions tie the documents together, so the helpers share the id `sale`.
 */
import { packLine } from '@/core/catalogue/packs'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import type { InvoiceLine, InvoiceRecord } from './invoice'
import {
  allocateReturn,
  capAllocations,
  derivedReturnOfId,
  discountShare,
  groupReturnable,
  resolveAllocations,
  returnableLines,
  returnTerms,
} from './returns'

const saleOf = (quantities: number[], fields: Partial<InvoiceRecord> = {}) =>
  anInvoice({ id: 'sale', items: quantities.map((qty) => anInvoiceLine({ qty })), ...fields })

const returnOf = (lines: Partial<InvoiceLine>[], returnOfId?: string) =>
  anInvoice({ id: 'return', type: 'return', items: lines.map(anInvoiceLine), returnOfId })

const linked = (qty: number) => ({ qty, sourceId: 'sale', sourceLine: 0 })

const fromFirstLine = (qty: number) => ({ invoiceId: 'sale', lineIndex: 0, qty })

describe('returnableLines', () => {
  // Links to a line are counted before returns of a whole sale, whatever their order. With 2
  // linked to the first line, a whole-sale return of 2 puts 1 there and 1 on the second, which
  // leaves 2. A return with a linked line counts by its links alone, so the unlinked 2 beside a
  // linked 3 take nothing away.
  it.each([
    {
      after: 'a return of the first line',
      returns: [returnOf([linked(2)])],
      left: [
        [0, 1],
        [1, 3],
      ],
    },
    { after: 'one against the whole sale', returns: [returnOf([{ qty: 4 }], 'sale')], left: [[1, 2]] },
    {
      after: 'one that is partly linked',
      returns: [returnOf([linked(3), { qty: 2 }], 'sale')],
      left: [[1, 3]],
    },
    {
      after: 'a whole-sale return, counted behind a later linked one',
      returns: [returnOf([{ qty: 2 }], 'sale'), returnOf([linked(2)])],
      left: [[1, 2]],
    },
    {
      after: 'weighed returns that add up to the line',
      returns: [returnOf([linked(0.3), linked(2.4), linked(0.3)])],
      left: [[1, 3]],
    },
  ])('of two lines of 3, after $after', ({ returns, left }) => {
    const lines = returnableLines([saleOf([3, 3]), ...returns], 'customer-1')
    expect(lines.map((line) => [line.lineIndex, line.remaining])).toEqual(left)
  })

  // An absent id stands for the walk-in customer by itself, while an empty one needs `walkIn` as
  // well, or nothing is listed.
  it.each([
    { customerId: 'customer-1', walkIn: true, sales: ['his'] },
    { customerId: '', walkIn: true, sales: ['walk-in'] },
    { customerId: undefined, walkIn: false, sales: ['walk-in'] },
    { customerId: '', walkIn: false, sales: [] },
  ])('lists $sales for the id $customerId, walk-in $walkIn', ({ customerId, walkIn, sales }) => {
    const documents = [
      saleOf([1], { id: 'his' }),
      saleOf([1], { id: 'quote', type: 'quote' }),
      saleOf([1], { id: 'walk-in', customerId: undefined }),
    ]
    expect(returnableLines(documents, customerId, { walkIn }).map((line) => line.invoiceId)).toEqual(sales)
  })

  it('finds what is left of the sales that are named, as if a return that is written anew were not there', () => {
    const documents = [saleOf([3]), saleOf([1], { id: 'other' }), returnOf([linked(2)])]
    // `gone` matches no document and adds nothing. With `writtenId` the return's own 2 are left
    // out of the count, so the line has all 3 again instead of 1.
    const left = (writtenId?: string) =>
      returnableLines(documents, 'customer-1', { saleIds: ['sale', 'gone'], writtenId }).map(
        ({ invoiceId, remaining }) => [invoiceId, remaining],
      )
    expect([left(), left('return')]).toEqual([[['sale', 1]], [['sale', 3]]])
    expect(returnableLines(documents, '', { walkIn: true, saleIds: ['sale'] })).toEqual([])
  })
})

// Asking for 10 where the group has 6 takes all 6, and a negative quantity ends the loop before
// anything is taken.
it.each([
  { qty: 3, taken: ['new 2', 'old 1'] },
  { qty: 10, taken: ['new 2', 'old 4'] },
  { qty: -1, taken: [] },
])('takes $qty from the newest sales at one price and tax rate', ({ qty, taken }) => {
  const sales = [
    saleOf([4], { id: 'old', date: '2024-05-01' }),
    saleOf([2], { id: 'new', date: '2024-05-02' }),
    saleOf([9], { id: 'taxed', date: '2024-04-30', taxRate: 5 }),
  ]
  // The other tax rate makes a second group. Under equal names the group with the newest sale
  // comes first, so the taxed sale, the oldest, stays out of this one.
  const [group] = groupReturnable(returnableLines(sales, 'customer-1'))
  expect(group && allocateReturn(group, qty).map((part) => `${part.invoiceId} ${part.qty}`)).toEqual(taken)
})

it.each([
  { sold: ['كرتونة', 'كرتون'], unit: 'كرتونة' },
  { sold: ['كرتونة', 'حبة'], unit: undefined },
])('names the unit of goods that were all sold in one: $sold', ({ sold, unit }) => {
  const sale = anInvoice({ items: sold.map((each) => anInvoiceLine({ unit: each })) })
  expect(groupReturnable(returnableLines([sale], 'customer-1'))).toMatchObject([{ unit, remaining: 2 }])
})

it('offers whole boxes also where a single piece was sold beside them', () => {
  const box = { unit: 'علبة', per: 24 }
  // The 3 boxes of 24 at 12,000 become 72 pieces at 500, the price of the single piece, so both
  // lines fall into one group of 73.
  const items = [anInvoiceLine({ unitPrice: 500 }), anInvoiceLine(packLine(box, 3, 12_000))]
  expect(groupReturnable(returnableLines([anInvoice({ items })], 'customer-1'))).toMatchObject([
    { remaining: 73, pack: box },
  ])
})

it('keeps cans apart from the cartons that cost as much', () => {
  const [carton, can] = [{ unit: 'كرتونة' }, { unit: 'حبة', per: 1 / 24 }]
  // The 30 cans of 1/24 make 1.25 cartons at 24,000 each. Product, price and tax rate then match
  // the carton's, and only the can's unit in the group key parts them.
  const items = [anInvoiceLine({ ...carton, unitPrice: 24_000 }), anInvoiceLine(packLine(can, 30, 1_000))]
  expect(groupReturnable(returnableLines([anInvoice({ items })], 'customer-1'))).toMatchObject([
    { unitPrice: 24_000, remaining: 1, pack: undefined },
    { unitPrice: 24_000, remaining: 1.25, pack: can },
  ])
})

describe('capAllocations', () => {
  // The line's 3 are dealt out in order: 2 to the first, 1 of 2 to the second, none to the third.
  // What is cut off is refused.
  it.each([
    { asked: [2, 2, 1], sold: 3, ok: [2, 1], refused: [1, 1] },
    { asked: [0.2, 0.1], sold: 0.3, ok: [0.2, 0.1], refused: [] },
  ])('lets $asked share a line of $sold', ({ asked, sold, ok, refused }) => {
    expect(capAllocations(asked.map(fromFirstLine), returnableLines([saleOf([sold])], 'customer-1'))).toEqual(
      {
        ok: ok.map(fromFirstLine),
        refused: refused.map(fromFirstLine),
      },
    )
  })
})

it('resolves only allocations of something from a returnable line', () => {
  const lines = returnableLines([saleOf([3])], 'customer-1')
  const allocations = [fromFirstLine(0), fromFirstLine(2), { ...fromFirstLine(1), lineIndex: 1 }]
  expect(resolveAllocations(allocations, lines)).toEqual([{ line: lines[0], qty: 2 }])
})

describe('a return of work of which the client holds a part back', () => {
  const claim = anInvoice({
    id: 'sale',
    items: [
      anInvoiceLine({ name: 'حفر', qty: 3, unitPrice: 1_000 }),
      anInvoiceLine({ name: 'محجوز', unitPrice: -100, hold: 'retention' }),
    ],
    discount: { mode: 'amount', value: 50 },
  })

  it('offers the work and never the held money', () => {
    const [group, ...others] = groupReturnable(returnableLines([claim], 'customer-1'))
    expect([group?.name, others]).toEqual(['حفر', []])
  })

  // Each share is the rounded total so far less what was given before. Of 100 held, the totals are
  // 33, 67 and 100, hence 33, 34 and 33; of the discount of 50 they are 17, 33 and 50, hence 17,
  // 16 and 17.
  it('gives back the held money and the discount in proportion, and in the end all of both', () => {
    const documents = [claim]
    const back = [1, 1, 1].map((qty, at) => {
      const [line] = returnableLines(documents, 'customer-1')
      if (!line) throw new Error('Nothing is left to return.')
      const terms = returnTerms([{ line, qty }], [...documents], 3)
      // The held line keeps its `hold`, so it does not count as goods returned. The link on the
      // work line lets the next round count this return and deduct the discount it gave.
      const items = [anInvoiceLine({ qty, unitPrice: 1_000, sourceId: 'sale', sourceLine: 0 }), ...terms.held]
      const discount = { mode: 'amount', value: terms.discount } as const
      documents.push(anInvoice({ id: `back ${at}`, type: 'return', items, discount }))
      return [terms.held[0]?.unitPrice, terms.discount]
    })
    expect(back).toEqual([
      [-33, 17],
      [-34, 16],
      [-33, 17],
    ])
  })
})

it.each([
  { decimals: 3, discount: 704 },
  { decimals: 2, discount: 700 },
])('gives back the discount as the sale had it, at $decimals decimals', ({ decimals, discount }) => {
  // 7% of 10,050 is 703.5, which becomes 704 at three decimals and 700 at two. All 3 pieces come
  // back, so the share is the whole discount.
  const items = [anInvoiceLine({ qty: 3, unitPrice: 3_350 })]
  const total = 10_050 - discount
  const sale = anInvoice({ id: 'sale', items, total, discount: { mode: 'percent', value: 7 } })
  const goods = returnableLines([sale], 'customer-1').map((line) => ({ line, qty: line.remaining }))
  expect(returnTerms(goods, [sale], decimals).discount).toBe(discount)
})

// A whole unit is 1,000 here. Of 10,000 the totals so far are 3,000, 7,000 and 10,000. Of 2,500
// they are 1,000, 2,000 and at the end the unrounded 2,500, so the last piece brings 500.
it.each([
  { discount: 10_000, shares: [3_000, 4_000, 3_000] },
  { discount: 2_500, shares: [1_000, 1_000, 500] },
])('gives back a discount of $discount piece by piece in whole units where there are no decimals', (sold) => {
  const items = [anInvoiceLine({ qty: 3, unitPrice: 10_000 })]
  const sale = anInvoice({ id: 'sale', items, discount: { mode: 'amount', value: sold.discount } })
  const shares = [0, 1, 2].map((back) =>
    discountShare(sale, [{ lineIndex: 0, qty: 1 }], new Map([['sale#0', back]]), 0),
  )
  expect(shares).toEqual(sold.shares)
})

it.each([
  { discount: { mode: 'percent', value: 10 }, share: 250 },
  { discount: { mode: 'amount', value: 3_000 }, share: 750 },
  { discount: { mode: 'amount', value: 99_000 }, share: 2_500 },
  { discount: undefined, share: 0 },
] as const)('gives back $share of the discount with a quarter of the goods', ({ discount, share }) => {
  expect(discountShare(saleOf([1], { discount }), [fromFirstLine(0.25), { lineIndex: 7, qty: 1 }])).toBe(
    share,
  )
})

// Lines without a source are passed over, and the stored sale counts only where no line names one.
// Two different sources give no sale, even with one stored.
it.each([
  { sources: ['a', 'a', undefined], is: 'a' },
  { sources: [undefined], is: 'stored' },
  { sources: ['a', 'b'], is: undefined },
])('names $is as the sale of a return from $sources', ({ sources, is }) => {
  const document = returnOf(sources.map((sourceId) => ({ sourceId })))
  expect(derivedReturnOfId(document, { returnOfId: 'stored' })).toBe(is)
})
