/*
 * Checks the numbers and words that go with a merge: the sums over its previews, the notes that
 * two products may be counted in different units, and the message once it is done. The cases start
 * from `previewOf` and replace the side or the figure they are about. Most notes on boxes are
 * tried with either product as the one that stays, since the doubt is the same both ways round.
 */
import type { MergePreview } from '@/core/stock/merge/mergePlan'
import { aProduct } from '@/core/stock/testing/fixtures'
import { mergedText, mergeFigures, unitsNote } from './mergeFigures'

/**
 * Has no stock of its own, so in `previewOf` the stock after the merge is simply what the dropped
 * product brings.
 */
const keep = aProduct({ id: 'kept', stock: 0 })

const previewOf = (stock: number, trackStock = true): MergePreview => ({
  keep,
  drop: aProduct({ stock, trackStock }),
  stockAfter: stock,
  costAfter: 2_000,
  trackStock: true,
  unitAfter: 'حبة',
  counts: { moves: 2, invoices: 1, purchases: 1, recurring: 1, others: 5 },
})

// In floating point 1.1 + 2.2 gives 3.3000000000000003, so the sum has to be rounded to equal 3.3.
// In the last row the 7 stays out because that product's stock is not tracked, while its moves and
// documents still count. Each preview has 3 documents: an invoice, a purchase and a recurring one,
// without the 5 others.
it.each([
  { previews: [previewOf(1.1)], figures: { stock: 1.1, unitCost: 2_000, moves: 2, documents: 3 } },
  { previews: [previewOf(1.1), previewOf(2.2)], figures: { stock: 3.3, moves: 4, documents: 6 } },
  { previews: [previewOf(1.1), previewOf(7, false)], figures: { stock: 1.1, moves: 4, documents: 6 } },
])('sums up $previews.length merges as $figures', ({ previews, figures }) => {
  // `toEqual` passes over undefined properties, so the rows with several merges allow a `unitCost`
  // that is undefined but none that has a value.
  expect(mergeFigures(previews)).toEqual(figures)
})

// Two different named units are noted even at equal prices. Where one side names no unit, a carton
// at twelve times the price is noted, but a metre or a piece at the same price is not. Without
// tracked stock nothing is added up, so there is nothing to note.
it.each([
  { units: ['كرتونة', 'حبة'], isNoted: true },
  { units: ['متر', undefined], isNoted: false },
  { units: ['كرتونة', undefined], prices: [24_000, 2_000], isNoted: true },
  { units: ['قطعة', undefined], isNoted: false },
  { units: ['كرتونة', 'حبة'], trackStock: false, isNoted: false },
])(
  'notes that stock in $units is added as it is: $isNoted',
  ({ units, prices, trackStock = true, isNoted }) => {
    const [kept, dropped] = units.map((unit, at) => aProduct({ unit, salePrice: prices?.[at] ?? 2_000 }))
    const preview = { ...previewOf(48), trackStock, keep: kept ?? keep, drop: dropped ?? keep }
    expect(unitsNote(preview) !== '').toBe(isNoted)
  },
)

/**
 * A box costs 40 × 1,000 = 40,000 but sells for 60,000, less than the 80,000 of its pieces. A
 * double in boxes is thus recognised by the price of the pack, not by 40 times the price of a
 * piece.
 */
const boxed = { salePrice: 2_000, costPrice: 1_000, packs: [{ unit: 'علبة', per: 40, price: 60_000 }] }

// The price need not match exactly, as 65,000 passes for 60,000 when no cost is given, and a unit
// that says piece does not prevent the note. A high cost beside the price of a single piece is not
// enough.
it.each([
  { double: { salePrice: 60_000, costPrice: 40_000 }, isNoted: true },
  { double: { salePrice: 65_000, costPrice: 0 }, isNoted: true },
  { double: { salePrice: 60_000, costPrice: 40_000, unit: 'حبة' }, isNoted: true },
  { double: { salePrice: 3_500, costPrice: 2_000 }, isNoted: false },
  // Pieces, of which one figure was typed for the box.
  { double: { salePrice: 2_000, costPrice: 40_000 }, isNoted: false },
  { double: { salePrice: 0, costPrice: 0 }, isNoted: false },
])('notes that a double with $double is counted in boxes: $isNoted', ({ double, isNoted }) => {
  const [pieces, other] = [aProduct({ id: 'pieces', ...boxed }), aProduct({ id: 'double', ...double })]
  const sides = [
    { keep: pieces, drop: other },
    { keep: other, drop: pieces },
  ]
  const notes = sides.map((pair) => unitsNote({ ...previewOf(48), ...pair }))
  expect(notes.map((note) => note.includes('محسوب بوحدة «علبة»'))).toEqual([isNoted, isNoted])
})

// A carton of 1.44 comes to 64,800 in price and 43,200 in cost, and the second row is only rounded
// from that. So small a factor could also be a plain rise in price, so both figures must fit: a
// cost of 36,000 is 1.2 times, and a missing cost settles nothing.
it.each([
  { double: { salePrice: 64_800, costPrice: 43_200 }, isNoted: true },
  { double: { salePrice: 65_000, costPrice: 43_000 }, isNoted: true },
  { double: { salePrice: 45_000, costPrice: 30_000 }, isNoted: false },
  { double: { salePrice: 64_800, costPrice: 36_000 }, isNoted: false },
  { double: { salePrice: 64_800, costPrice: 0 }, isNoted: false },
])('notes that tiles with $double are counted in cartons of 1.44: $isNoted', ({ double, isNoted }) => {
  const packs = [{ unit: 'كرتونة', per: 1.44 }]
  const tiles = aProduct({ id: 'tiles', unit: 'متر مربع', salePrice: 45_000, costPrice: 30_000, packs })
  const preview = { ...previewOf(20), keep: tiles, drop: aProduct({ id: 'double', ...double }) }
  expect(unitsNote(preview).includes('محسوب بوحدة «كرتونة»')).toBe(isNoted)
})

// No size of pack is known here, so a large gap in price or cost has to do: 24,000 is 48 times
// 500, while 900 is less than twice. Once the dearer product names its own carton, there is
// nothing left to ask.
it.each([
  { what: 'a carton without a unit', dearer: { salePrice: 24_000, costPrice: 16_000 }, isNoted: true },
  { what: 'one that has no cost', dearer: { salePrice: 24_000, costPrice: 0 }, isNoted: true },
  { what: 'one that sells by the piece', dearer: { salePrice: 500, costPrice: 16_000 }, isNoted: true },
  { what: 'a double that got dearer', dearer: { salePrice: 900, costPrice: 600 }, isNoted: false },
  { what: 'a double without a cost', dearer: { salePrice: 500, costPrice: 0 }, isNoted: false },
  {
    what: 'one that has named its cartons',
    dearer: { salePrice: 500, costPrice: 16_000, packs: [{ unit: 'كرتونة', per: 48 }] },
    isNoted: false,
  },
])('notes that $what may be counted in packs: $isNoted', ({ dearer, isNoted }) => {
  const [piece, other] = [
    aProduct({ id: 'piece', costPrice: 300, salePrice: 500 }),
    aProduct({ id: 'other', ...dearer }),
  ]
  const sides = [
    { keep: piece, drop: other },
    { keep: other, drop: piece },
  ]
  const notes = sides.map((pair) => unitsNote({ ...previewOf(54), ...pair }))
  expect(notes.map((note) => note.includes('إن كان محسوبًا بعبوات'))).toEqual([isNoted, isNoted])
})

// A cost nine times as high raises no doubt when both sides name the same unit.
it('asks nothing of two that are counted in cartons, whatever they cost', () => {
  const [keep, drop] = [1_000, 9_000].map((costPrice) => aProduct({ unit: 'كرتونة', costPrice }))
  expect(keep && drop && unitsNote({ ...previewOf(5), keep, drop })).toBe('')
})

// A single product is told without a figure, several with their number.
it('tells one merge from several', () => {
  expect([1, 2].map((count) => mergedText(count, 'سكر'))).toEqual([
    'دُمج صنف في «سكر»',
    'دُمج 2 أصناف في «سكر»',
  ])
})
