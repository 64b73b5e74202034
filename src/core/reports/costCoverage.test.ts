/*
 * Runs the cost figures from single lines up to whole sets of documents, mostly on sales built
 * with `line` and `sale`. The first groups pin how a discount is shared and when a line is costed,
 * missing or typed. The next add those lines up into coverage and check what the notes say of it.
 * The last group follows a cost typed later: what is asked for, how far it would reach, what is
 * written, and the coverage of the written lines.
 */
import fc from 'fast-check'
import { holdIndex } from '@/core/projects/contract/holds'
import { aClaim, aRelease } from '@/core/projects/testing/fixtures'
import { invoiceImportMarker } from '@/core/records/marks'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { backfillCounts, planCostBackfill, uncostedProducts } from './costBackfill'
import {
  costCoverage,
  costScopeOf,
  flatReason,
  lineCost,
  lineRevenues,
  PAST_SALES_NOTE,
} from './costCoverage'
import { bookedNote, coverageNote, flatNote, sharePercent, typedNote } from './profitNotes'

/**
 * `fields` is spread last, so an explicit `productId: undefined` turns the line into one without a
 * product. Without a `costAtSale` the line has no cost.
 */
const line = (fields: Partial<InvoiceLine> = {}) =>
  anInvoiceLine({ productId: 'rice', unitPrice: 1_000, ...fields })
const sale = (items: InvoiceLine[], fields: Partial<InvoiceRecord> = {}) => anInvoice({ items, ...fields })

describe('lineRevenues', () => {
  // A third of 1,000 rounds to 333, so two lines keep 667. The last bears the remaining 334 and
  // keeps 666.
  it('gives the last line what rounding leaves of the discount', () => {
    const discounted = sale([line(), line(), line()], { discount: { mode: 'amount', value: 1_000 } })
    expect(lineRevenues(discounted)).toEqual([667, 667, 666])
  })

  it('adds up to the subtotal less the discount', () => {
    // At least one price is needed, because `reduce` without a start value throws on an empty
    // list. Prices of 0 are drawn too, where there is nothing to share the discount by.
    fc.assert(
      fc.property(fc.array(fc.nat(99_999), { minLength: 1 }), fc.nat(100), (prices, percent) => {
        const items = prices.map((unitPrice) => line({ unitPrice }))
        const document = sale(items, { discount: { mode: 'percent', value: percent } })
        expect(lineRevenues(document).reduce((sum, revenue) => sum + revenue)).toBe(document.total)
      }),
    )
  })
})

// A shop expects a cost even for the unstocked "advice", an office only for stocked products. A
// line without a product is typed in a shop and costed in an office.
it.each([
  { why: 'has its cost', trade: 'retail', fields: { costAtSale: 400 }, is: 'costed' },
  { why: 'is free', trade: 'retail', fields: { unitPrice: 0 }, is: 'costed' },
  { why: 'sells goods without a cost', trade: 'retail', fields: { productId: 'advice' }, is: 'missing' },
  { why: 'is typed in a shop', trade: 'retail', fields: { productId: undefined }, is: 'typed' },
  { why: 'is typed in an office', trade: 'services', fields: { productId: undefined }, is: 'costed' },
  { why: 'sells a service', trade: 'services', fields: { productId: 'advice' }, is: 'costed' },
  { why: "sells an office's stock", trade: 'services', fields: {}, is: 'missing' },
])('a line that $why is $is', ({ trade, fields, is }) => {
  const catalog = [aProduct({ id: 'rice' }), aProduct({ id: 'advice', trackStock: false })]
  expect(lineCost(line(fields), costScopeOf({ businessType: trade }, catalog))).toBe(is)
})

// With a cost above 0 the line is judged by what `goodsToCost` still asks for, with 0 by its
// ingredients. An empty recipe falls back to the dish itself, which is not free and therefore
// missing.
it.each([
  { what: 'sauce without a cost', ids: ['rice', 'sauce'], costAtSale: 400, is: 'missing' },
  { what: 'water that is said to cost nothing', ids: ['rice', 'water'], costAtSale: 400, is: 'costed' },
  { what: 'nothing but such water', ids: ['water'], costAtSale: 0, is: 'costed' },
  { what: 'nothing that is known', ids: [], costAtSale: 0, is: 'missing' },
])('a dish of $what is $is', ({ ids, costAtSale, is }) => {
  // Sauce and kabsa are not in the catalogue, so nothing marks them as free, and a cafe expects
  // their cost.
  const catalog = [aProduct({ id: 'water', trackStock: false, costPrice: 0, costsNothing: true })]
  const uses = ids.map((productId) => ({ productId, qty: 1, cost: productId === 'rice' ? 400 : 0 }))
  const dish = line({ productId: 'kabsa', costAtSale, recipe: { uses, absorbed: 0 } })
  expect(lineCost(dish, costScopeOf({ businessType: 'cafe' }, catalog))).toBe(is)
})

describe('costCoverage', () => {
  // The first sale gives 3,000 - 1,000 missing - 400 cost = 1,600 profit. The imported one adds
  // its full 1,500 as typed and flat. The return takes 500 off `missing` and leaves profit alone,
  // and the quote is skipped, so profit is 3,100.
  it('claims profit only on what is known, before tax', () => {
    const documents = [
      sale([line({ costAtSale: 400 }), line(), line({ productId: undefined })], { taxRate: 10 }),
      sale([line({ unitPrice: 1_500 })], { notes: invoiceImportMarker('7') }),
      sale([line({ unitPrice: 500 })], { type: 'return' }),
      sale([line()], { type: 'quote' }),
    ]
    expect(costCoverage(documents)).toEqual({
      costed: 1_000,
      missing: 500,
      typed: 2_500,
      flat: 1_500,
      profit: 3_100,
      share: 3_500 / 4_000,
    })
  })

  // The 500 held back is added to the claim's net to make 10,000. Counting the release as well
  // would take the revenue above that. With `goods: false` and no stocked products, no line is
  // asked for a cost.
  it('counts retention with its claim, and not again when it is released', () => {
    const documents = [aClaim(10_000, 500), aRelease(500)]
    const coverage = costCoverage(documents, 3, { goods: false }, holdIndex(documents, []))
    expect(coverage).toMatchObject({ costed: 10_000, profit: 10_000, share: 1 })
  })

  // The note matches both reasons, so this holds only while `flatReason` looks for past sales
  // before the import prefix.
  it('takes past sales for what they are, imported or not', () => {
    expect(flatReason(sale([line()], { notes: invoiceImportMarker('7') + PAST_SALES_NOTE }))).toBe(
      'past_sales',
    )
  })
})

describe('the notes on a profit', () => {
  const none = costCoverage([])

  // 0.004 and 0.996 would round to 0 and 100, which would claim that nothing or everything is
  // covered. NaN reads as 0.
  it('never rounds a share to nothing or to all', () => {
    expect([Number.NaN, 0.004, 0.5, 0.996, 1].map(sharePercent)).toEqual([
      '0٪',
      'أقل من 1٪',
      '50٪',
      'أكثر من 99٪',
      '100٪',
    ])
  })

  // The figures are laid over those of empty books, and `String` stands in for the money format,
  // hence the bare "(9)". `typedNote` leaves the flat part to `flatNote`: 60 typed less 10 flat is
  // 50.
  it.each([
    {
      note: coverageNote,
      figures: { missing: 9, share: 0 },
      says: 'لا تكلفة مسجّلة لأي صنف بيع في هذه الفترة (9)',
    },
    { note: coverageNote, figures: { missing: 9, share: 0.75 }, says: 'على 75٪ من المبيعات. 25٪ منها (9)' },
    { note: bookedNote, figures: { missing: 9, share: 0.75 }, says: '25٪ من المبيعات (9)' },
    { note: typedNote, figures: { costed: 940, typed: 60, flat: 10 }, says: '5٪ من المبيعات (50)' },
    { note: flatNote, figures: { costed: 990, typed: 10, flat: 10 }, says: '1٪ من المبيعات (10)' },
  ])('says "$says", and nothing of empty books', ({ note, figures, says }) => {
    expect(note({ ...none, ...figures }, String)).toContain(says)
    expect(note(none, String)).toBeUndefined()
  })

  // 49 of 1,000 is just under the 5% at which the table above expects the note.
  it('passes over a few typed lines', () => {
    expect(typedNote({ ...none, costed: 951, typed: 49 }, String)).toBeUndefined()
  })
})

describe('a cost typed later', () => {
  // The closing day itself is closed: the sale dated on it below counts as locked.
  const CLOSED = '2024-04-30'
  const open = sale([line(), line({ name: 'أرز جديد' }), line({ costAtSale: 300 })], { id: 'open' })
  const documents = [
    open,
    sale([line({ name: 'أرز قديم' })], { id: 'locked', date: CLOSED }),
    sale([line()], { id: 'flat', notes: PAST_SALES_NOTE }),
  ]

  // Two lines of the open sale and one of the locked make 3. The closed period does not matter
  // here, but the flat document is left out. The name follows the date and not the place in the
  // list, since the older sale comes later.
  it('is asked for under the latest name of the product', () => {
    expect(uncostedProducts(documents)).toEqual([
      { productId: 'rice', name: 'أرز جديد', qty: 3, revenue: 3_000, documents: 2, lastSold: open.date },
    ])
  })

  // The line that already cost 300 stays in the written items, because a write carries the whole
  // document.
  it('reaches only open lines without a cost, as the counts promised', () => {
    const plan = planCostBackfill(documents, 'rice', 450, CLOSED)
    expect(plan).toMatchObject({ lines: 2, locked: 1, writes: [{ invoiceId: 'open' }] })
    expect(plan.writes[0]?.items.map(({ costAtSale }) => costAtSale)).toEqual([450, 450, 300])
    expect(backfillCounts(documents, CLOSED).get('rice')).toEqual({ documents: 1, lines: 2, locked: 1 })
  })

  // The return itself is dated in the open period. It is locked through `sourceId`, which leads to
  // the closed sale, so `locked` goes from 1 to 2.
  it('leaves out what comes back of a closed sale, which has cost nothing', () => {
    const back = sale([line({ sourceId: 'locked' })], { id: 'back', type: 'return' })
    const plan = planCostBackfill([...documents, back], 'rice', 450, CLOSED)
    expect(plan).toMatchObject({ locked: 2, writes: [{ invoiceId: 'open' }] })
    expect(backfillCounts([...documents, back], CLOSED).get('rice')?.locked).toBe(2)
  })

  // Three dishes with 2 rice each and one sold alone make 7.
  it('is that of an ingredient, too: for each dish as much as it has taken', () => {
    const [rice, oil] = [
      { productId: 'rice', qty: 2, cost: 0 },
      { productId: 'oil', qty: 1, cost: 100 },
    ]
    const dish = { productId: 'kabsa', qty: 3, costAtSale: 150, recipe: { uses: [rice, oil], absorbed: 50 } }
    const mixed = [sale([line(dish), line()])]
    // The dish's known cost of 3 × 150 leaves together with its missing revenue. If it stayed,
    // profit would be -450 instead of 0.
    expect(costCoverage(mixed)).toMatchObject({ costed: 0, missing: 4_000, profit: 0 })
    expect(uncostedProducts(mixed)).toMatchObject([
      { productId: 'rice', qty: 7, revenue: 4_000, documents: 1, isInDishes: true },
    ])
    expect(backfillCounts(mixed).get('rice')).toEqual({ documents: 1, lines: 2, locked: 0 })
    const [written] = planCostBackfill(mixed, 'rice', 450).writes
    // Rice adds 2 × 450 to the 150 that the dish already had, for oil and what was absorbed.
    expect(written?.items.map(({ costAtSale }) => costAtSale)).toEqual([1_050, 450])
    const costed = [sale([...(written?.items ?? [])])]
    expect(costCoverage(costed)).toMatchObject({ costed: 4_000, missing: 0, profit: 4_000 - 3 * 1_050 - 450 })
  })
})
